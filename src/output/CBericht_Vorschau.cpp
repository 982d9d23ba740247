#include "output/CBericht_Vorschau.h"

#include "classification/COrdner_Klassifizierung.h"
#include "output/CBericht.h"
#include "output/Printing.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "util/CommandLine.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"

namespace {

void Print(CBericht_Vorschau& preview) { PrintReportOf(preview); }

void SaveAsText(CBericht_Vorschau& preview, CspBerichtAlsTextSpeichern& message) {
    WriteFileSafely(ToNewPath(message.Dateiname), JoinReportLines(*preview.GetBericht(), "\r\n"));
}

bool IsForContent(int command) { return command == Cmd::Delete || command == Cmd::Paste; }

}  // namespace

// clang-format off
const EntryType CBericht_Vorschau::Type = Describe<CBericht_Vorschau>("Bericht_Vorschau")
    .displayName("Bericht Vorschau")
    .line("Titel", [](const CBericht_Vorschau& v) { return v.GetCaption(); })
    .line("Preview", [](const CBericht_Vorschau&) { return CString(); })
    .property("Seite", [](const CBericht_Vorschau& v) { return IntStr(v.m_bericht ? v.m_bericht->GetCurrentPage() : 0); })
    .property("Seiten", [](const CBericht_Vorschau& v) { return IntStr(v.m_bericht ? v.m_bericht->GetMaxPage() : 1); })
    .record(4, "")
    .menu(Menu::Bericht_Vorschau).neverPasted()
    .command(Cmd::Copy, &CBericht_Vorschau::CopyBericht)
    .command(Cmd::PreviewPrint, Print)
    .onToTop(&CBericht_Vorschau::OfferBericht)
    .onSpider([](CBericht_Vorschau& v, CspBerichtdruck&) { Print(v); })
    .onSpider(SaveAsText);
// clang-format on

bool CBericht_Vorschau::OnCommand(int command) { return IsForContent(command) || CTreeEntry::OnCommand(command); }

bool CBericht_Vorschau::OnUpdateCommandUI(CCmdUI& command) {
    if (!IsForContent(command.m_nID)) return CTreeEntry::OnUpdateCommandUI(command);
    command.Enable(false);
    return true;
}

bool CBericht_Vorschau::OfferBericht(CttDruckbericht& question) {
    question.Titel = GetCaption();
    // All journals have the same title.
    if (auto owner = GetParent(); owner && Titel == Str::ReportPreview) question.Titel = owner->GetCaption();
    question.Bericht = [entry = WeakEntry<CBericht_Vorschau>(this)] { return entry ? entry->GetBericht() : nullptr; };
    return true;
}

void CBericht_Vorschau::OnSelected() {
    CTreeEntry::OnSelected();
    if (std::exchange(m_told, true)) return;
    std::vector<CString> meldungen;
    try {
        meldungen = GetBericht()->Meldungen;
    } catch (const std::exception&) {
        return;  // the preview's form has met the same failure, and has told the user
    }
    CString text;
    for (auto meldung = meldungen.begin(); meldung != meldungen.end(); ++meldung)
        if (std::find(meldungen.begin(), meldung, *meldung) == meldung) text += (text.empty() ? "" : "\n") + *meldung;
    if (!text.empty()) ShowErrorWindow(text);
}

void CBericht_Vorschau::OnDeselected() { m_bericht.reset(), m_told = false; }

void CBericht_Vorschau::Ensure(CTreeEntry& owner, ChildArray& list, std::initializer_list<StringId> titles) {
    if (!list.IsEmpty() || HasCommandLineSwitch("OHNEVORGABE")) return;
    for (StringId title : titles) {
        auto preview = std::make_unique<CBericht_Vorschau>();
        preview->Titel = title;
        list.Attach(owner, list.GetCount(), std::move(preview));
    }
}

CBericht_Vorschau::State CBericht_Vorschau::GetState() const {
    auto document = GetDocument();
    // What stands in a report, and can change without a change of any figure.
    CString shown;
    if (auto project = FindParent<CProjekt>()) {
        shown = project->ReplaceProjektPlatzhalter("[Druckdatum]");
        for (auto& folder : project->Ordner_Klassifizierung)
            shown += folder.Filtern ? "\n=" + folder.Auswahl : CString("\n");
    }
    return {document ? document->GetChangeCount() : 0, shown, g_Options.ForContents()};
}

std::shared_ptr<CBericht> CBericht_Vorschau::GetBericht() {
    // The filter of a classification folder is set without a change of the project.
    if (auto project = FindParent<CProjekt>()) project->ApplyFilter();
    if (!m_bericht || m_state != GetState()) {
        m_bericht.reset();
        auto bericht = std::make_shared<CBericht>();
        CSetup_Bericht request{{}, *bericht, Titel};
        ToTop(request);
        m_bericht = std::move(bericht);
        m_state = GetState();
    }
    return m_bericht;
}

void CBericht_Vorschau::CopyBericht() {
    const auto bericht = GetBericht();
    COleDataSource data;
    data.CacheData(COleDataObject::RichText, bericht->WriteRtf());
    if (CString text = JoinReportLines(*bericht, "\n"); !text.empty())
        data.CacheData(COleDataObject::PlainText, std::move(text));
    Clipboard::Current().Set(std::move(data));
}

CString JoinReportLines(const CBericht& bericht, const char* lineEnd) {
    const std::vector<CString> lines = bericht.WriteText();
    size_t size = 0;
    for (const CString& line : lines) size += line.size() + 2;
    CString text;
    text.reserve(size);
    for (const CString& line : lines) text.append(line).append(lineEnd);
    return text;
}
