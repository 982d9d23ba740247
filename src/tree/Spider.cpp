#include "tree/Spider.h"

#include "tree/EntryType.h"
#include "tree/Panes.h"

int detail::NextMessageKind() {
    static int last = -1;
    return ++last;
}

void detail::Spider(CTreeEntry& entry, const SpiderCall& call) {
    if (call.Evaluates && !entry.IsEvaluated()) return;
    auto& type = entry.GetType();
    if (auto handler = type.FindSpiderHandler(call.Kind); handler && !(*handler)(entry, call.Message)) return;
    SpiderChildren(entry, call);
    if (auto handler = type.FindSpiderEndHandler(call.Kind)) (*handler)(entry, call.Message);
}

void detail::SpiderChildren(CTreeEntry& entry, const SpiderCall& call) {
    for (auto& list : entry.GetType().GetLists()) {
        if (!list.Exists()) continue;
        auto& children = list.In(entry);
        // The count is read again at each step: an answer may append entries.
        for (size_t i = 0; i < children.GetCount(); ++i) {
            auto& child = children.At(i);
            try {
                Spider(child, call);
            } catch (const CUserException&) {
                throw;
            } catch (const std::exception& error) {
                call.Base->LeftOut.push_back(child.GetCaption() + ": " + error.what());
                if (call.Base->LeftOut.size() == 1)
                    Panes::Current().ShowError("An entry was left out, so what follows is not complete: " +
                                               call.Base->LeftOut[0]);
            }
        }
    }
}

bool detail::ToTop(CTreeEntry& start, int kind, void* message) {
    for (auto entry = &start; entry; entry = entry->GetParent())
        if (auto handler = entry->GetType().FindToTopHandler(kind); handler && (*handler)(*entry, message)) return true;
    return false;
}

void detail::Walk(CTreeEntry& entry, const std::function<bool(CTreeEntry&)>& visit) {
    for (auto& list : entry.GetType().GetLists()) {
        if (!list.Exists()) continue;
        auto& children = list.In(entry);
        for (size_t i = 0; i < children.GetCount(); ++i)
            if (visit(children.At(i))) Walk(children.At(i), visit);
    }
}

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

Panes& Panes::Current() {
    static NoPanes none;
    return g_panes ? *g_panes : none;
}
void Panes::Install(Panes* panes) { g_panes = panes; }
