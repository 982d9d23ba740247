#include "tree/Spider.h"

#include "tree/EntryType.h"
#include "tree/Panes.h"
#include "util/Guards.h"
#include "util/Strings.h"

int detail::NextMessageKind() {
    static int last = -1;
    return ++last;
}

namespace {

void VisitChildren(CTreeEntry& entry, const detail::SpiderCall& call);

void Visit(CTreeEntry& entry, const detail::SpiderCall& call) {
    if (call.Evaluates && !entry.IsEvaluated()) return;
    auto& type = entry.GetType();
    if (auto handler = type.FindAnswer(MessageWay::Down, call.Kind); handler && !(*handler)(entry, call.Message))
        return;
    VisitChildren(entry, call);
}

void VisitChildren(CTreeEntry& entry, const detail::SpiderCall& call) {
    for (auto& list : entry.GetType().GetLists()) {
        auto& children = list.In(entry);
        // The count is read again at each step: an answer may append entries.
        for (size_t i = 0; i < children.GetAll().size(); ++i) {
            auto& child = *children.GetAll()[i];
            try {
                Visit(child, call);
            } catch (const CUserException&) {
                throw;
            } catch (const std::exception& error) {
                call.Base->LeftOut.push_back(child.GetCaption() + ": " + error.what());
            }
        }
    }
}

// Walks, and tells the user once, at the end, what was left out.
void RunWalk(decltype(Visit)& visit, CTreeEntry& entry, const detail::SpiderCall& call) {
    static thread_local const CSpider* walking = nullptr;
    // An answer that hands the message on by itself is part of the same walk.
    if (walking == call.Base) return visit(entry, call);
    const ScopedValue<const CSpider*> current(walking, call.Base);
    const auto& leftOut = call.Base->LeftOut;
    const CScopeGuard tell([&leftOut, first = leftOut.size()] {
        const size_t count = leftOut.size() - first;
        if (count == 0) return;
        const char* text = count == 1 ? "An entry was left out, so what follows is not complete: %2"
                                      : "%1 entries were left out, so what follows is not complete. The first: %2";
        Panes::Current().ShowError(FormatStr(text, {CString(std::to_string(count)), leftOut[first]}));
    });
    visit(entry, call);
}

}  // namespace

void detail::Spider(CTreeEntry& entry, const SpiderCall& call) { RunWalk(Visit, entry, call); }
void detail::SpiderChildren(CTreeEntry& entry, const SpiderCall& call) { RunWalk(VisitChildren, entry, call); }

bool detail::ToTop(CTreeEntry& start, int kind, void* message) {
    for (auto entry = &start; entry; entry = entry->GetParent())
        if (auto handler = entry->GetType().FindAnswer(MessageWay::Up, kind); handler && (*handler)(*entry, message))
            return true;
    return false;
}

void detail::Walk(CTreeEntry& entry, const std::function<bool(CTreeEntry&)>& visit) {
    for (auto& list : entry.GetType().GetLists()) {
        // A list that is in no file is no content: its entries get no identity, and are neither counted nor searched.
        if (!list.Stored) continue;
        auto& children = list.In(entry);
        for (size_t i = 0; i < children.GetAll().size(); ++i)
            if (visit(*children.GetAll()[i])) Walk(*children.GetAll()[i], visit);
    }
}
