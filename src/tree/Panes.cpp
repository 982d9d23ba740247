#include "tree/Panes.h"

#include "util/Options.h"

namespace {

class NoPanes : public Panes {
    void AddMeldung(const CString&, const CString&, CTreeEntry*) override {}
    void RemoveMeldung(const CString&, CTreeEntry*) override {}
    bool AreMeldungenShown() const override { return false; }
    void ShowError(const CString&) override {}
    void SetFilterText(const CString&) override {}
    void Refresh() override {}
};

Panes* g_panes = nullptr;

}  // namespace

bool Panes::FollowSelection() const { return g_Options.Informationsfenster_automatisch_aktualisieren; }

Panes& Panes::Current() {
    static NoPanes none;
    return g_panes ? *g_panes : none;
}
void Panes::Install(Panes* panes) { g_panes = panes; }
