#include "templates/COrdner_Muster.h"

#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "resources/strings/templates.h"
#include "templates/Musterbuchung.h"
#include "tree/Changes.h"

namespace {

bool AddMuster(COrdner_Muster& folder, CBuchung_als_Muster& request) {
    auto muster = CreateMuster(request.Buchung);
    // The template has its name already, and goes where that name belongs.
    const SortKey key(muster->Bezeichnung);
    auto behind = std::ranges::find_if(folder.Muster, [&](auto& other) { return key < SortKey(other.Bezeichnung); });
    const int index = static_cast<int>(std::distance(folder.Muster.begin(), behind));
    InsertChild(folder, std::move(muster), {.Index = index, .Select = true});
    return false;
}

bool AddLesezeichen(COrdner_Muster& folder, const CTreeEntry& target) {
    auto bookmark = std::make_unique<CLesezeichen>();
    bookmark->Bezeichnung = target.GetCaption();
    if (target.IsA<CKonto>())
        bookmark->KontoAuswaehlen = true, bookmark->Konto.Ref.SetText(target.GetTitle());
    else
        bookmark->BuchungsgruppeAuswaehlen = true, bookmark->Buchungsgruppe.SetText(target.GetTitle());
    InsertChild(folder, std::move(bookmark), {.Select = true});
    return false;
}

void MakeTemplate(CBuchung& booking) {
    CBuchung_als_Muster request{{}, booking};
    if (auto folder = Ask<CGetMusterOrdner>(booking).Ordner)
        folder->Spider(request);
    else
        UserInterface::Current().ShowMessage(LoadStr(Str::CreateTemplatesFolderFirst));
}

// A bookmark leads to its target from anywhere, and so it goes into the project's folder.
template <class Request, class Target>
void MakeBookmark(Target& target) {
    CTreeEntry& root = target.GetRoot();
    auto folder = Ask<CGetMusterOrdner>(root).Ordner;
    if (!folder) folder = InsertNew<COrdner_Muster>(root);
    Request request{{}, target};
    if (folder) folder->Spider(request);
}

template <class Owner>
bool TellFolder(Owner& owner, CGetMusterOrdner& question) {
    question.Ordner = owner.Ordner_Muster.First();
    return question.Ordner != nullptr;
}

// clang-format off
const auto g_project = Extend<CProjekt>()
    .onToTop(TellFolder<CProjekt>);

const auto g_group = Extend<CBuchungsgruppe>()
    .onToTop(TellFolder<CBuchungsgruppe>)
    .command(Cmd::GroupAsBookmark, MakeBookmark<CBuchungsgruppe_als_Lesezeichen, CBuchungsgruppe>);

const auto g_account = Extend<CKonto>()
    .command(Cmd::AccountAsBookmark, MakeBookmark<CKonto_als_Lesezeichen, CKonto>);

const auto g_booking = Extend<CBuchung>()
    .command(Cmd::BookingAsTemplate, MakeTemplate);
// clang-format on

}  // namespace

// clang-format off
const EntryType COrdner_Muster::Type = Describe<COrdner_Muster>("Ordner_Muster")
    .displayName("Ordner Muster")
    // The folder's own menu has other numbers for "New …" than the main menu.
    .children("Lesezeichen", &COrdner_Muster::Lesezeichen).takes<CLesezeichen>(Cmd::TemplatesNewBookmark)
    .children("Muster", &COrdner_Muster::Muster).takes<CMuster>(Cmd::TemplatesNewTemplate)
        .sortedBy([](const CMuster& m) { return m.Bezeichnung; })
    .children("Export", &COrdner_Muster::Exporte).newCommand(Cmd::TemplatesNewExport)
    .record(1, "Muster")
    .record(2, "Lesezeichen, Muster")
    .record(3).like(2).add("Export")
    .onSpider(AddMuster)
    .onSpider([](COrdner_Muster& o, CKonto_als_Lesezeichen& m) { return AddLesezeichen(o, m.Konto); })
    .onSpider([](COrdner_Muster& o, CBuchungsgruppe_als_Lesezeichen& m) { return AddLesezeichen(o, m.Buchungsgruppe); })
    .menu(Menu::Ordner_Muster);
// clang-format on

CString COrdner_Muster::GetCaption() const { return LoadStr(Str::TemplatesFolder); }
