// The templates pane: a template that is taken makes a booking at the selected entry, a bookmark leads elsewhere.
#include <QAction>

#include "controls/QtText.h"
#include "panes/SearchPane.h"
#include "resources/panes.h"
#include "resources/strings/template_forms.h"
#include "templates/COrdner_Muster.h"
#include "templates/Musterbuchung.h"
#include "templates/Musterubersicht.h"
#include "tree/Session.h"
#include "util/Jobs.h"
#include "util/Options.h"

namespace {

const CString UpdateJob = "jbUpdateMuster";

void Take(CTreeEntry& entry) {
    if (auto bookmark = entry.As<CLesezeichen>())
        bookmark->Anspringen();
    else
        MusterEinfuegen(static_cast<CMuster&>(entry), g_Session.SelectedEntry.get());
}

void TakeOrShow(CTreeEntry& entry) {
    if (entry.IsA<CMuster>() && !g_Options.Doppelklick_auf_Muster_erstellt_Buchung)
        CTreeEntryListctrl::GoTo(entry);
    else
        Take(entry);
}

class CMusterUebersicht : public SearchPane {
public:
    CMusterUebersicht() : SearchPane({.Title = {}, .HasPicture = true}) {
        auto& list = GetList();
        list.WhenEmpty = LoadStr(Str::EmptyTemplates);
        list.OnChosen = TakeOrShow;
        list.setContextMenuPolicy(Qt::ActionsContextMenu);
        list.addAction(ToQt(LoadStr(Str::TakeAsBooking)), &list, [&list] { list.Choose(Take); });
        m_entrySelected = g_EntrySelected.Subscribe([this](CTreeEntry& entry) { FollowSelection(entry); });
    }
    ~CMusterUebersicht() override { g_Jobs.RemoveJob(UpdateJob); }

    // Names need little room, and the form beside it much.
    QSize sizeHint() const override { return {220, SearchPane::sizeHint().height()}; }

private:
    std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument& document, const CString& text) override {
        std::vector<CTreeEntryListctrl::Row> rows;
        for (auto& row : Musterubersicht::GetRows(document, g_Session.SelectedEntry.get(), text))
            rows.push_back({{std::move(row.Text)}, row.Entry});
        return rows;
    }

    // The templates of the folder that serves the selection stand first.
    void FollowSelection(const CTreeEntry& selected) {
        COrdner_Muster* serving = Ask<CGetMusterOrdner>(selected).Ordner;
        if (std::exchange(m_serving, serving).get() != serving) g_Jobs.PostJob(UpdateJob, 100, [this] { Renew(); });
    }

    WeakEntry<> m_serving;
    Notice<CTreeEntry>::Subscription m_entrySelected;
};

const RegisterPane g_pane(Pane::Muster, [] { return new CMusterUebersicht; });

}  // namespace
