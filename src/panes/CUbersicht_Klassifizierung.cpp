// The overview of classes: those of all classification folders, or of the one chosen beside the search field.
#include <QComboBox>

#include "classification/Klassenubersicht.h"
#include "controls/QtText.h"
#include "panes/SearchPane.h"
#include "project/CProjekt.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/overviews.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"
#include "util/Strings.h"

namespace {

class CUbersicht_Klassifizierung : public SearchPane {
public:
    CUbersicht_Klassifizierung()
        : SearchPane("jbKlassifizierungSuchen", {{LoadStr(Str::ListId)}, {LoadStr(Str::OverviewName)}}),
          m_box(new QComboBox) {
        m_box->setSizeAdjustPolicy(QComboBox::AdjustToContents);
        m_box->setMaximumWidth(320);
        m_box->addItem(ToQt(LoadStr(Str::OverviewAll)));
        connect(m_box, &QComboBox::activated, this, &PaneContents::Renew);
        GetBar().insertWidget(1, m_box);
        GetList().WhenEmpty = LoadStr(Str::EmptyClasses);
    }

private:
    using Folder = WeakEntry<COrdner_Klassifizierung>;

    void Refill() override {
        FillBox();
        SearchPane::Refill();
    }

    void FillBox() {
        const Folder chosen = GetChosen();
        m_folders.resize(1);
        if (CTreeDocument* document = g_Session.ActiveDocument)
            if (auto* project = document->GetRootEntry().As<CProjekt>())
                for (auto& folder : project->Ordner_Klassifizierung) m_folders.emplace_back(&folder);
        // The items stay where they can: the user may have the box open.
        while (m_box->count() > std::ssize(m_folders)) m_box->removeItem(m_box->count() - 1);
        while (m_box->count() < std::ssize(m_folders)) m_box->addItem({});
        int current = 0;
        for (int i = 1; i < m_box->count(); ++i) {
            m_box->setItemText(i, ToQt(m_folders[i]->Bezeichnung));
            if (m_folders[i] == chosen) current = i;
        }
        if (current != m_box->currentIndex()) m_box->setCurrentIndex(current);
    }

    std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument&, const CString& text) override {
        CspUbersicht_Klassifizierung search;
        search.Suchtext = text;
        if (const Folder chosen = GetChosen()) search.Ordner = chosen->Bezeichnung;
        // The search starts at the folders: from the root it would pass every booking.
        for (const Folder& folder : m_folders)
            if (folder) folder->Spider(search);
        std::vector<CTreeEntryListctrl::Row> rows;
        for (CKlassifizierung* found : search.Klassifizierungen)
            rows.push_back({{found->ID, found->Bezeichnung}, found});
        return rows;
    }

    Folder GetChosen() const { return m_folders[m_box->currentIndex()]; }

    QComboBox* m_box;
    std::vector<Folder> m_folders{Folder()};  // by item; the first stands for all
};

const RegisterPane g_pane(Pane::Ubersicht_Klassifizierung, [] { return new CUbersicht_Klassifizierung; });

}  // namespace
