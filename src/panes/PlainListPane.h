// A pane that is filled by a list.
#pragma once

#include <QVBoxLayout>

#include "controls/CTreeEntryListctrl.h"
#include "panes/DockPanes.h"

class PlainListPane : public PaneContents {
protected:
    explicit PlainListPane(std::vector<CTreeEntryListctrl::Column> columns)
        : m_list(new CTreeEntryListctrl(std::move(columns))) {
        m_layout->setContentsMargins({});
        m_layout->setSpacing(0);
        m_layout->addWidget(m_list);
    }

    CTreeEntryListctrl* const m_list;
    QVBoxLayout* const m_layout = new QVBoxLayout(this);
};
