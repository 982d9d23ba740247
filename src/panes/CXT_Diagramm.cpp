// The chart: the accounts that are marked for it, and the one that was selected last.
#include <QVBoxLayout>

#include "accounts/CKonto.h"
#include "charts/CKontoDiagramm.h"
#include "charts/Diagramm_Window.h"
#include "panes/DockPanes.h"
#include "resources/panes.h"
#include "tree/Observers.h"
#include "tree/Session.h"

namespace {

class CXT_Diagramm : public PaneContents {
public:
    CXT_Diagramm() {
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins({});
        layout->addWidget(&m_window);
        m_documentClosed = g_DocumentClosed.Subscribe([this](CTreeDocument& document) {
            if (m_account && m_account->GetDocument() == &document) m_account = {};
            if (m_shown == &document) Show(nullptr, nullptr);
        });
    }

    void ShowEntry(CTreeEntry& entry) override {
        if (CKonto* account = entry.As<CKonto>()) m_account = account;
        Renew();
    }

private:
    void Refill() override {
        CTreeDocument* document = g_Session.ActiveDocument;
        Show(document, document && m_account && m_account->GetDocument() == document ? m_account.get() : nullptr);
    }
    void Show(CTreeDocument* document, const CKonto* account) {
        m_shown = document;
        m_chart.Fill(document, account);
        m_window.Redraw();
    }

    CKontoDiagramm m_chart;
    DiagrammWindow m_window{m_chart};
    WeakEntry<CKonto> m_account;
    const CTreeDocument* m_shown = nullptr;
    Notice<CTreeDocument>::Subscription m_documentClosed;
};

const RegisterPane g_pane(Pane::XT_Diagramm, [] { return new CXT_Diagramm; });

}  // namespace
