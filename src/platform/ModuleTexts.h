// The single texts that a language module replaces: its file "texts.txt", made from one like language/english.txt.
// A heading says where texts stand. Set in below it, each line has the name of one text, a blank, and the new wording.
//
//     strings                   NoAmount …      Str::NoAmount, which may be a dialog's title or a tab
//     prompts                   Save …          the tool tip of Cmd::Save
//     menu Buchung              NewBuchung …    that command's item in Menu::Buchung; without a wording, it is left out
//     menu Main                 >File>New …     a submenu, by the built-in titles without "&" and blanks
//     menus                     NewExport …     that command's item in every menu that has no line of its own for it
//     dialog Buchung            5548 …          the text of that control in dialogs/Buchung.txt
#pragma once

#include <vector>

#include "platform/CString.h"

// Replaces the lines in force. A text that is named twice is a logic_error.
void SetModuleTexts(const std::vector<CString>& lines);

// False when the module has no line for it; the text then stays.
bool ReplaceByModule(const CString& heading, const CString& name, CString& text);

// Heading and name of the lines that have changed no text so far. Once all resources have been loaded, these are the
// ones that name nothing or only repeat what is built in.
std::vector<CString> GetIdleModuleTexts();
