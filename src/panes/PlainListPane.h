// A pane that is a list and nothing else.
#pragma once

#include <QVBoxLayout>

#include "controls/CTreeEntryListctrl.h"
#include "panes/DockPanes.h"

class PlainListPane : public PaneContents {
protected:
    explicit PlainListPane(std::vector<CTreeEntryListctrl::Column> columns)
        : m_list(new CTreeEntryListctrl(std::move(columns))) {
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_list);
    }

    CTreeEntryListctrl* const m_list;
};
