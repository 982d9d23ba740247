#include "platform/UserInterface.h"

#include <iostream>
#include <utility>

#include "platform/Exceptions.h"

namespace {

using Answer = UserInterface::Answer;
using Buttons = UserInterface::Buttons;

class SilentProgress : public Progress {
    void SetRange(int) override {}
    void SetText(const CString&) override {}
    void StepIt() override {}
    bool IsCancelled() const override { return false; }
};

Answer Refusal(Buttons buttons) {
    return buttons == Buttons::YesNo || buttons == Buttons::NoYes ? Answer::No : Answer::Cancel;
}

class Terminal : public UserInterface {
    void ShowMessage(const CString& text, const CString&) override { std::cerr << ToUtf8(text) << std::endl; }
    Answer Ask(const CString& text, Buttons buttons, const CString& caption) override {
        ShowMessage(text, caption);
        return Refusal(buttons);
    }
    std::optional<CString> ChooseFile(const FileQuestion&) override { return {}; }
    std::optional<CString> ChooseFolder(const CString&, const CString&) override { return {}; }
    std::unique_ptr<Progress> ShowProgress(const CString&) override { return std::make_unique<SilentProgress>(); }
    bool OpenWithDesktop(const CString&) override { return false; }
};

UserInterface* g_installed = nullptr;

template <class T>
T TakeFirst(std::vector<T>& list, T missing) {
    if (list.empty()) return missing;
    T first = std::move(list.front());
    list.erase(list.begin());
    return first;
}

}  // namespace

UserInterface& UserInterface::Current() {
    static Terminal terminal;
    return g_installed ? *g_installed : terminal;
}

void UserInterface::Install(UserInterface* userInterface) { g_installed = userInterface; }

bool AskYesNo(const CString& text, const CString& caption) {
    return UserInterface::Current().Ask(text, Buttons::YesNo, caption) == Answer::Yes;
}

void ShowException(const std::exception& exception) {
    if (dynamic_cast<const CUserException*>(&exception)) return;
    const auto* own = dynamic_cast<const CException*>(&exception);
    ShowErrorWindow(own ? own->GetErrorMessage() : FromUtf8(exception.what()), {}, false);
}

void ScriptedUser::ShowMessage(const CString& text, const CString&) { Said.push_back(text); }

Answer ScriptedUser::Ask(const CString& text, Buttons buttons, const CString&) {
    Said.push_back(text);
    return TakeFirst(Answers, Refusal(buttons));
}

std::optional<CString> ScriptedUser::ChooseFile(const FileQuestion& question) {
    Said.push_back(question.Title);
    return TakeFirst(Files, {});
}

std::optional<CString> ScriptedUser::ChooseFolder(const CString& title, const CString&) {
    Said.push_back(title);
    return TakeFirst(Files, {});
}

std::unique_ptr<Progress> ScriptedUser::ShowProgress(const CString&) {
    struct Watched : SilentProgress {
        explicit Watched(ScriptedUser& user) : User(user) {}
        void SetRange(int steps) override { User.Range = steps; }
        void StepIt() override { ++User.Steps; }
        bool IsCancelled() const override { return User.Patience && User.Steps >= *User.Patience; }
        ScriptedUser& User;
    };
    Steps = 0;
    return std::make_unique<Watched>(*this);
}

bool ScriptedUser::OpenWithDesktop(const CString& path) {
    Opened.push_back(path);
    return true;
}
