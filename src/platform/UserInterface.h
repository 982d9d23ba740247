// Asking the user, without knowing how: the windows implement it, tests answer by script.
#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <vector>

#include "platform/CString.h"

// A window that shows how far long work has come. Hidden until it is shown or stepped.
class Progress {
public:
    virtual ~Progress() = default;
    virtual void SetRange(int steps) = 0;  // 0 where nobody knows how long it takes
    virtual void SetText(const CString& text) = 0;
    virtual void StepIt() = 0;
    virtual bool IsCancelled() const = 0;
};

class UserInterface {
public:
    // NoYes: a key that was meant for something else says No.
    enum class Buttons { YesNo, NoYes, YesNoCancel, OkCancel };
    enum class Answer { Yes, No, Cancel };  // Ok is Yes

    struct FileQuestion {
        bool Save = false;
        CString Title;
        CString Folder, Name;          // to start with
        CString Extension;             // given to a name without one
        std::vector<CString> Filters;  // each "Project (*.pek)"
    };

    virtual ~UserInterface() = default;
    virtual void ShowMessage(const CString& text, const CString& caption = {}) = 0;
    // What stopped an operation. With a countdown the window closes by itself after some seconds.
    virtual void ShowError(const CString& text, const CString& title, bool /*countdown*/) { ShowMessage(text, title); }
    virtual Answer Ask(const CString& text, Buttons buttons = Buttons::YesNo, const CString& caption = {}) = 0;
    // The path, or nothing when the user cancelled.
    virtual std::optional<CString> ChooseFile(const FileQuestion& question) = 0;
    virtual std::optional<CString> ChooseFolder(const CString& title, const CString& start) = 0;
    virtual std::unique_ptr<Progress> ShowProgress(const CString& title) = 0;
    // Lets the windows draw and react; returns soon.
    virtual void PumpMessages() {}
    // Opens a file, a folder or an http, https or mailto address with the program the desktop has for it.
    virtual bool OpenWithDesktop(const CString& path) = 0;
    // Opens the folder that the file lies in, with the file selected where the desktop can do that.
    virtual void ShowInFolder(const CString& path) { OpenWithDesktop(path.substr(0, path.find_last_of("\\/") + 1)); }

    // Without an installed user interface, messages go to the terminal and every question is answered "Cancel" (or
    // "No").
    static UserInterface& Current();
    static void Install(UserInterface* userInterface);
};

// While an Unasked lives, messages and questions come without the user's doing, perhaps in the midst of typing: their
// windows take no keys until the keyboard has rested for a moment.
class Unasked {
public:
    Unasked() { ++s_depth; }
    ~Unasked() { --s_depth; }
    Unasked(const Unasked&) = delete;
    static bool IsNow() { return s_depth > 0; }

private:
    static inline int s_depth = 0;
};

bool AskYesNo(const CString& text, const CString& caption = {});

// Asks before a file changes entries that are there, which nothing takes back, and shows what it would do to the first
// of them. "No" is proposed. True when there are none.
template <class Cases, class F>
bool AskBeforeChanging(const Cases& cases, CString question, F describe) {
    constexpr size_t shown = 5, longest = 200;
    if (cases.empty()) return true;
    question += "\n";
    for (auto& one : cases | std::views::take(shown)) {
        const CString line = describe(one);
        question += "\n" + line.substr(0, longest) + (line.size() > longest ? "..." : "");
    }
    if (cases.size() > shown) question += "\n...";
    // Reading the file may have taken a while, or the user has not started it.
    const Unasked unasked;
    return UserInterface::Current().Ask(question, UserInterface::Buttons::NoYes) == UserInterface::Answer::Yes;
}

// A question with a dialog of its own is a struct of what the user may change. Its window installs itself here, and
// tests answer in its place; without either it is confirmed as it stands.
template <class Question>
std::function<bool(Question&)>& DialogFor() {
    static std::function<bool(Question&)> show = [](Question&) { return true; };
    return show;
}
// False when the user cancelled.
template <class Question>
bool ShowDialog(Question& question) {
    return DialogFor<Question>()(question);
}

// The description first and the title second; a single text may stand in either place.
inline void ShowErrorWindow(const CString& first, const CString& second = {}, bool countdown = true) {
    UserInterface::Current().ShowError(first.IsEmpty() ? second : first, first.IsEmpty() ? CString() : second,
                                       countdown);
}

// Tells what went wrong, unless the user was told already (CUserException).
void ShowException(const std::exception& exception);

// Answers from a list and keeps what was said and asked; for tests.
class ScriptedUser : public UserInterface {
public:
    ScriptedUser() { Install(this); }
    ~ScriptedUser() override { Install(nullptr); }

    std::vector<CString> Said;                  // every message and question, in order
    std::vector<Answer> Answers;                // taken from the front; an unexpected question is answered "Cancel"
    std::vector<std::optional<CString>> Files;  // chosen files and folders, taken from the front
    std::vector<CString> Opened;
    std::optional<int> Patience;  // the steps of a progress window until "Cancel" is pressed
    int Range = 0, Steps = 0;     // of the last progress window

    void ShowMessage(const CString& text, const CString& caption) override;
    Answer Ask(const CString& text, Buttons buttons, const CString& caption) override;
    std::optional<CString> ChooseFile(const FileQuestion& question) override;
    std::optional<CString> ChooseFolder(const CString& title, const CString& start) override;
    std::unique_ptr<Progress> ShowProgress(const CString& title) override;
    bool OpenWithDesktop(const CString& path) override;
};
