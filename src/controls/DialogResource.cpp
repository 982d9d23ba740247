#include "controls/DialogResource.h"

#include <cstdio>
#include <stdexcept>

#include "platform/ModuleTexts.h"
#include "platform/ResourceNames.h"

namespace {

// "Konto" for Dlg::Konto::Dialog.
CString GetName(DialogId id) {
    constexpr std::string_view Before = "Dlg::", Behind = "::Dialog";
    for (const auto& [name, number] : GetResourceNames())
        if (DialogId{number} == id && name.starts_with(Before) && name.ends_with(Behind))
            return CString(name.substr(Before.size(), name.size() - Before.size() - Behind.size()));
    throw std::logic_error("The resources have no dialog " + std::to_string(static_cast<int>(id)));
}

StringId ToStringId(const CString& name) { return StringId{GetResourceNumber("Str::" + name)}; }

[[noreturn]] void RefuseWord(const CString& word) { throw std::logic_error("Unknown word " + word); }

QRect TakeRect(CString& line) {
    int x, y, width, height, length = 0;
    std::sscanf(line.c_str(), "%d,%d %dx%d%n", &x, &y, &width, &height, &length);
    if (!length) throw std::logic_error("No place and size");
    line.erase(0, length);
    return {x, y, width, height};
}

void ReadOption(const CString& word, const CString& dialog, ControlSpec& spec) {
    const CString value = word.Mid(word.Find('=') + 1);
    if (word == "wide")
        spec.Place.Wide = true;
    else if (word == "tall")
        spec.Place.Tall = true;
    else if (word == "readonly")
        spec.ReadOnly = spec.MouseOnly = true;
    else if (word == "mouse")
        spec.MouseOnly = true;
    else if (word == "last")
        spec.Last = true;
    else if (word.starts_with("tip="))
        spec.Tip = ToStringId(value);
    else if (word.starts_with("item="))
        spec.Items.push_back(ToStringId(value));
    else if (word.starts_with("picture="))
        spec.Picture = GetResourceNumber("Img::" + value);
    else if (word.starts_with("if=") || word.starts_with("unless="))
        spec.EnabledBy.push_back({GetResourceNumber("Dlg::" + dialog + "::" + value), word.starts_with("if=")});
    else
        RefuseWord(word);
}

ControlSpec ReadControl(int id, CString line, const CString& dialog) {
    ControlSpec spec{.Id = id};
    line.TrimRight(" ");
    if (const size_t quote = line.find('"'); quote < line.size() - 1 && line.ends_with('"')) {
        spec.Text = line.substr(quote + 1, line.size() - quote - 2);
        line.erase(quote);
    }
    spec.Kind = TakeWord(line);
    if (const CString field = TakeWord(line); field != "-") spec.Field = field;
    spec.Place.Rect = TakeRect(line);
    for (CString word; !(word = TakeWord(line)).empty();) ReadOption(word, dialog, spec);
    return spec;
}

void ReadLine(CString line, DialogResource& dialog) {
    const CString first = TakeWord(line);
    if (first == "dialog") {
        TakeWord(line);
        if (line.starts_with("title="))
            dialog.Title = ToStringId(line.Mid(6));
        else if (!line.empty())
            RefuseWord(line);
    } else if (first == "page") {
        dialog.Pages.push_back({ToStringId(line), {}});
    } else if (const int id = std::atoi(first.c_str())) {
        auto& controls = dialog.Pages.empty() ? dialog.Controls : dialog.Pages.back().Controls;
        controls.push_back(ReadControl(id, line, dialog.Name));
        if (CString& text = controls.back().Text; !text.empty())
            ReplaceByModule("dialog " + dialog.Name, std::to_string(id), text);
    } else if (first != "reserve") {
        RefuseWord(first);
    }
}

}  // namespace

DialogResource LoadDialog(DialogId id) {
    DialogResource dialog;
    if (id == EmptyDialog) return dialog;
    dialog.Name = GetName(id);
    const CString file = "dialogs/" + dialog.Name + ".txt";
    for (const CString& line : ReadResourceLines(file)) {
        try {
            ReadLine(line, dialog);
        } catch (const std::logic_error& error) {
            throw std::logic_error(CString(error.what()) + " in " + file + ": " + line);
        }
    }
    return dialog;
}
