#include "panes/SearchPane.h"

#include <QVBoxLayout>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "tree/Session.h"
#include "util/Jobs.h"

SearchPane::SearchPane(const CString& job, std::vector<CTreeEntryListctrl::Column> columns)
    : m_job(job), m_bar(new QHBoxLayout), m_search(new QLineEdit), m_list(new CTreeEntryListctrl(std::move(columns))) {
    m_search->setPlaceholderText(QStringLiteral("Search"));
    m_search->setClearButtonEnabled(true);
    m_search->setMaximumWidth(320);
    m_bar->setContentsMargins(FormSpacing, FormSpacing, FormSpacing, FormSpacing);
    m_bar->setSpacing(FormSpacing);
    m_bar->addWidget(m_search, 1);
    m_bar->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(m_bar);
    layout->addWidget(m_list);

    connect(m_search, &QLineEdit::textEdited, this, [this] { g_Jobs.PostJob(m_job, 2000, [this] { Renew(); }); });
    connect(m_search, &QLineEdit::returnPressed, this, [this] {
        g_Jobs.RemoveJob(m_job);
        Renew();
    });
}

SearchPane::~SearchPane() { g_Jobs.RemoveJob(m_job); }

void SearchPane::StartSearch(const CString& text) {
    m_search->setText(ToQt(text));
    if (text.empty()) m_search->setFocus();
    Renew();
}

void SearchPane::Refill() {
    CTreeDocument* document = g_Session.ActiveDocument;
    m_list->SetRows(document ? Find(*document, FromQt(m_search->text())) : std::vector<CTreeEntryListctrl::Row>());
}
