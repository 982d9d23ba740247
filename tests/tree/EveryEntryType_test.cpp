// Whatever an entry holds survives both file formats, the clipboard and a copy: for every kind the program has.
#include <gtest/gtest.h>

#include "platform/CArchive.h"
#include "platform/Resources.h"
#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "tree/Paste.h"
#include "tree/ToXml.h"
#include "util/Passwords.h"

namespace {

void Fill(const TypeTable& type, void* object) {
    static const CString text = "Müller & Söhne <\"{1}\"> #5\\n \r\n  zweite Zeile";
    static const CString hash = HashPassword(text);
    for (auto& field : type.GetFields()) {
        switch (field.Kind) {
            case FieldKind::Text:
                field.In<CString>(object) = field.FileName == "Passwort" ? hash : field.Name + text;
                break;
            case FieldKind::Reference:
                field.In<EntryReferenceBase>(object).SetText(field.Name + text);
                break;
            case FieldKind::Flag:
                field.In<bool>(object) ^= true;
                break;
            case FieldKind::Int:
                field.In<int>(object) += 7;
                break;
            case FieldKind::Number:
                field.In<double>(object) += 1234.25;
                break;
            case FieldKind::Date:
                field.In<COleDateTime>(object) = COleDateTime(2024, 2, 29, 13, 14, 15);
                break;
            case FieldKind::Values:
                for (int i = 0; i < 2; ++i) Fill(*field.Values.Type, field.Values.Append(&field.In<char>(object)));
                break;
        }
    }
}

// Fills the entry, and gives each of its lists a child of each kind that the list may hold.
void FillWithChildren(CTreeEntry& entry) {
    Fill(entry.GetType(), &entry);
    for (auto& list : entry.GetType().GetLists()) {
        for (auto type : EntryType::GetAll()) {
            if (type->IsAbstract() || !list.MayHold(*type)) continue;
            auto child = type->Create();
            Fill(*type, child.get());
            list.In(entry).Attach(entry, list.In(entry).GetCount(), std::move(child));
        }
    }
}

std::string Show(const Field& field, const void* object) {
    switch (field.Kind) {
        case FieldKind::Text:
            return field.In<CString>(object);
        case FieldKind::Reference:
            return field.In<EntryReferenceBase>(object).GetText();
        case FieldKind::Flag:
            return std::to_string(field.In<bool>(object));
        case FieldKind::Int:
            return std::to_string(field.In<int>(object));
        case FieldKind::Number:
            return std::to_string(field.In<double>(object));
        case FieldKind::Date:
            return std::to_string(field.In<COleDateTime>(object).GetValue());
        case FieldKind::Values:
            break;
    }
    std::string text;
    const void* list = &field.In<char>(object);
    for (size_t i = 0; i < field.Values.Size(list); ++i)
        for (auto& inner : field.Values.Type->GetFields()) text += Show(inner, field.Values.At(list, i)) + ";";
    return text;
}

enum class Form { Record, Xml, Memory };

// All values of the entry that this form stores.
std::string Show(const CTreeEntry& entry, Form form) {
    auto& type = entry.GetType();
    std::string text = type.Name + "\n";
    for (auto& field : type.GetFields()) {
        if (form == Form::Xml ? field.InXml : form == Form::Memory || field.InRecord)
            text += field.Name + "=" + Show(field, &entry) + "\n";
    }
    for (auto& list : type.GetLists()) {
        if (!list.Stored) continue;
        text += "[" + list.Name + "]\n";
        for (auto& child : list.In(entry).GetAll()) text += Show(*child, form);
    }
    return text;
}

TEST(EveryEntryType, SurvivesFilesClipboardAndCopy) {
    for (auto type : EntryType::GetAll()) {
        if (type->IsAbstract()) continue;
        SCOPED_TRACE(type->Name);

        auto entry = type->Create();
        FillWithChildren(*entry);

        // The file holds the bytes that the clipboard carries.
        auto pasted = CreateFromDataObject(*entry->CreateDataSource(), *type);
        ASSERT_TRUE(pasted);
        EXPECT_EQ(Show(*pasted, Form::Record), Show(*entry, Form::Record));

        tinyxml2::XMLDocument document;
        ASSERT_EQ(document.Parse(ToXml(*entry, "Test").c_str()), tinyxml2::XML_SUCCESS);
        auto read = type->Create();
        read->ReadXML(*document.RootElement());
        EXPECT_EQ(Show(*read, Form::Xml), Show(*entry, Form::Xml));

        EXPECT_EQ(Show(*entry->CloneForPaste(), Form::Memory), Show(*entry, Form::Memory));
        EXPECT_TRUE(entry->Clone()->IsEqual(*entry));
    }
}

// Files name their kinds: under another name, a kind could no longer be read.
TEST(EveryEntryType, KeepsTheNameThatFilesKnow) {
    const CString names =
        "WebUser, WebUsers, WebSessions, WebSession, SessionServer, Konto_Gegenuberstellung, Berichtstext, "
        "Kontoauswertung, Konto_Summe, Bericht_, Buchungsstapel, Ordner_Buchungsstapel, Konto_ausschliesen, "
        "Eingeschrankter_Datumsbereich, Soll__Habenkonto_ubernehmen, Ordner_Regel_Buchungsgruppe, Kostenstelle, "
        "Projekt, Klassifizierung, Ordner_Klassifizierung, Buchung, Dokumentenverweis, Muster, Ordner_Muster, "
        "Ordner_Buchungen, Konto_Journal, Bericht_offene_Posten, Ordner_Kostenstelle, Ordner_Bericht, "
        "Umbuchung__prozentual_, abhangige_Buchung, Markierung, Lesezeichen, Wenn_als_Splitkonto_verwendet, "
        "Wenn_als_Habenkonto_verwendet, Wenn_als_Sollkonto_verwendet, Ordner_Regel, Konto, Ordner_Konten, "
        "Buchungsgruppe, Klassifizierungsverweis, Export_Textaustausch, Bedingung, Export_Feld, Export, "
        "Import_aus_Textdatei, Zusatzspalte, Vorzeichen, Suchtext, Nummernkreis, Importfelderganzung, Import_Feld, "
        "Bericht_Vorschau, Formularlayout, Rahmenelement, Formular_Linie, Formular_Text, Formular_Bitmap, "
        "Formular_Zeichenelementgruppe, Formularbedingung, Layouteinstellungen";
    for (auto& name : SplitNames(names)) {
        const EntryType* type = EntryType::Find(name);
        EXPECT_TRUE(type && !type->IsAbstract()) << name.c_str();
    }
}

void ExpectAnswers(CTreeEntry& entry, const std::vector<MenuItem>& items) {
    for (auto& item : items) {
        ExpectAnswers(entry, item.Items);
        CCmdUI state(item.Command);
        EXPECT_TRUE(!item.Command || entry.OnUpdateCommandUI(state)) << item.Text.c_str();
    }
}

// An item that nobody answers would be grey for good. The tests' own kinds only borrow their menus.
TEST(EveryEntryType, AnswersEachItemOfItsMenu) {
    for (auto type : EntryType::GetAll()) {
        if (!type->Menu || type->Name.starts_with("Test")) continue;
        SCOPED_TRACE(type->Name);
        ExpectAnswers(*type->Create(), LoadMenuResource(type->Menu).Items);
    }
}

TEST(EveryEntryType, HasATableWithoutSlips) {
    auto refuse = [](const std::vector<CString>& slips) {
        for (auto& slip : slips) ADD_FAILURE() << slip.c_str();
    };
    for (auto type : EntryType::GetAll()) refuse(type->Check());
    for (auto type : ValueType::GetAll()) refuse(type->Check());
    refuse(GetSlips());
}

}  // namespace
