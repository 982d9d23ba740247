// A message whose answers take long: it goes through the tree twice, to count the answers and then to work, with a
// window that shows how far it has come and lets the user cancel.
#pragma once

#include "platform/UserInterface.h"
#include "tree/CTreeEntry.h"

struct CProgressWndSpider : CSpider {
    // Each answer calls this before its work. False while the answers are counted, and once the user has cancelled.
    bool StepIt(const CString& text) {
        if (!Window) return ++Count, false;
        Window->SetText(text);
        Window->StepIt();
        return !Window->IsCancelled();
    }

    int Count = 0;
    Progress* Window = nullptr;
};

// False when the user cancelled.
template <std::derived_from<CProgressWndSpider> Message>
bool SpiderWithProgress(CTreeEntry& start, Message& message, const CString& title) {
    start.Spider(message);
    if (message.Count == 0) return true;
    const auto window = UserInterface::Current().ShowProgress(title);
    window->SetRange(message.Count);
    message.Window = window.get();
    start.Spider(message);
    message.Window = nullptr;
    return !window->IsCancelled();
}
