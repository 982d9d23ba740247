// Messages that travel through the tree. A kind of message is a small struct with public fields, derived from CSpider
// (down through an entry and everything below it) or CToTop (up through the parents until one answers). The entry types
// list in their tables which they answer; what nobody answers changes nothing.
#pragma once

#include <functional>
#include <vector>

#include "platform/CString.h"

class CTreeEntry;

struct CSpider {
    // Groups that are not evaluated keep messages out. False in the few kinds that must reach every entry, as renames.
    static constexpr bool Evaluates = true;
    // Where an entry's answer failed: the walk goes on with the next one, and what it collected is not complete.
    std::vector<CString> LeftOut;
};

struct CToTop {};

using SpiderHandler = std::function<bool(CTreeEntry& entry, void* message)>;

namespace detail {
int NextMessageKind();
struct SpiderCall {
    int Kind;
    void* Message;
    CSpider* Base;
    bool Evaluates;
};
void Spider(CTreeEntry& entry, const SpiderCall& call);
void SpiderChildren(CTreeEntry& entry, const SpiderCall& call);
bool ToTop(CTreeEntry& entry, int kind, void* message);
void Walk(CTreeEntry& entry, const std::function<bool(CTreeEntry&)>& visit);
}  // namespace detail

// The number of a kind of message: drawn at first use, and different from run to run.
template <class Message>
int MessageKind() {
    static const int kind = detail::NextMessageKind();
    return kind;
}

// Every entry below the start, each before its children; false leaves out what lies below that entry.
template <class F>
void ForEachTreeEntry(CTreeEntry& start, F visit) {
    detail::Walk(start, [&](CTreeEntry& entry) {
        if constexpr (std::is_void_v<std::invoke_result_t<F, CTreeEntry&>>)
            return visit(entry), true;
        else
            return static_cast<bool>(visit(entry));
    });
}
