#include "groups/CBuchungsgruppe.h"

#include <unordered_set>

#include "bookings/Anfragen.h"
#include "bookings/Nachrichten.h"
#include "groups/CBuchungsuebernahme.h"
#include "groups/CVerzeichnis_erstellen.h"
#include "import/CImport_aus_Textdatei.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/groups.h"
#include "resources/strings/help.h"
#include "resources/strings/templates.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/Belegumzug.h"
#include "vouchers/Belegverwendung.h"

// A fixed group neither gives bookings away nor takes any: tells the user so.
static bool RefuseWhenFixed(const CBuchungsgruppe& group) {
    if (group.IstFixiert()) UserInterface::Current().ShowMessage(LoadStr(Str::GroupIsFixed));
    return group.IstFixiert();
}

// Deleting the topmost booking leaves the group selected, and the user may go on typing.
static void BeginBooking(CBuchungsgruppe& group) {
    const Unasked unasked;
    if (!RefuseWhenFixed(group)) group.OnCommand(Cmd::NewBuchung);
}

// clang-format off
const EntryType CBuchungsgruppe::Type = Describe<CBuchungsgruppe>("Buchungsgruppe")
    .field("Bezeichnung", &CBuchungsgruppe::Bezeichnung)
    .field("auswerten", &CBuchungsgruppe::auswerten)
    .field("Beleg-Unterverzeichnis", &CBuchungsgruppe::Beleg_Unterverzeichnis)
    .field("Belegnummer aus Belegdateinamen übernehmen", &CBuchungsgruppe::Belegnummer_aus_Belegdateinamen_ubernehmen)
    .field("Kommentar", &CBuchungsgruppe::Kommentar)
    .line("Dokument", [](const CBuchungsgruppe& g) { return g.Dokument; })
    .field("Dokument", &CBuchungsgruppe::Dokument).oldField()
    .field("fixiert", &CBuchungsgruppe::fixiert)
    .field("fixiert am", &CBuchungsgruppe::fixiert_am).missingIsNow().placeholder().notInTexts()
    // The clipboard shows the date as a text, with a tab behind the colon.
    .line("fixiert am", [](const CBuchungsgruppe& g) { return DateStr(g.fixiert_am); }).onlyWith("fixiert")
    .children("Buchung", &CBuchungsgruppe::Buchungen).sortedBy([](const CBuchung& b) { return b.GetSortKey(); }, true)
    .children("Buchungsgruppe", &CBuchungsgruppe::Buchungsgruppen).storedSorted()
    .children("Import aus Textdatei", &CBuchungsgruppe::Importe)
    .children("Export", &CBuchungsgruppe::Exporte)
    .children("Ordner Muster", &CBuchungsgruppe::Ordner_Muster).storedSorted()
    .children("Ordner Regel Buchungsgruppe", &CBuchungsgruppe::Ordner_Regel_Buchungsgruppe)
        .newCommand(Cmd::GroupNewRuleFolder)
    .children("Dokumentenverweis", &CBuchungsgruppe::Dokumentenverweise)
    .record(1, "Bezeichnung, auswerten, Kommentar, Buchung, Buchungsgruppe")
    .record(2, "Bezeichnung, auswerten, Dokument, Kommentar, Buchungsgruppe, Buchung")
    .record(3).like(2).insertBehind("Dokument", "Beleg_Unterverzeichnis")
    .record(4).like(3).add("Import_aus_Textdatei")
    .record(5).like(4).add("Export")
    .record(6).like(5).insertBehind("Beleg_Unterverzeichnis", "fixiert, fixiert_am")
    .record(7,
            "Bezeichnung, auswerten, Dokument, Beleg_Unterverzeichnis, Kommentar, fixiert, fixiert_am, Buchung, "
            "Buchungsgruppe, Import_aus_Textdatei, Export, Ordner_Muster")
    .record(8).like(7).insertBehind("Beleg_Unterverzeichnis", "Belegnummer_aus_Belegdateinamen_ubernehmen")
    .record(9).like(8).add("Ordner_Regel_Buchungsgruppe")
    .record(10).like(9).add("Dokumentenverweis")
    .record(11).like(10).remove("Dokument")
    .command(Cmd::GroupTakeOver, [](CBuchungsgruppe& g) { g.UbernimmBuchungen(); }, &CBuchungsgruppe::IstUntergeordnet)
    .command(Cmd::GroupDissolve, &CBuchungsgruppe::Auflosen, &CBuchungsgruppe::IstUntergeordnet)
    .command(Cmd::GroupOpenVoucherFolder, &CBuchungsgruppe::OpenBelegverzeichnis,
             [](const CBuchungsgruppe& g) { return GetPathType(g.GetBelegverzeichnis()) == PathFolder; })
    .command(Cmd::GroupEvaluate, &CBuchungsgruppe::Auswerten)
    .command(Cmd::InsertNextBooking, BeginBooking)
    .menu(Menu::Buchungsgruppe).named();
// clang-format on

CBuchungsgruppe::CBuchungsgruppe() : fixiert_am(GetCurrentTime()) {}

int CBuchungsgruppe::GetImage() const {
    return auswerten ? Img::Buchungsgruppe::Evaluated : Img::Buchungsgruppe::NotEvaluated;
}

CString CBuchungsgruppe::GetTitle() const {
    auto above = FindParent<CBuchungsgruppe>();
    return above ? above->GetTitle() + "\\" + Bezeichnung : Bezeichnung;
}

bool CBuchungsgruppe::IstFixiert() const {
    auto group = this;
    while (group && !group->fixiert) group = group->FindParent<CBuchungsgruppe>();
    return group != nullptr;
}

bool CBuchungsgruppe::CanDelete() { return IstLoeschbar(*this) && CTreeEntry::CanDelete(); }

bool CBuchungsgruppe::CanAcceptChild(const EntryType& type) const {
    bool closed = type.IsKindOf(CBuchung::Type) || type.IsKindOf(Type) || type.IsKindOf(CImport_aus_Textdatei::Type);
    return CTreeEntry::CanAcceptChild(type) && !(closed && IstFixiert());
}

void CBuchungsgruppe::SetDatum(const COleDateTime& date) {
    ChangeEntry(*this, [&] { fixiert_am = TruncatedToDay(date); });
}

// The vouchers

CDirectory CBuchungsgruppe::GetBelegverzeichnis() const { return Ask<CttBelegunterverzeichnis>(*this).Verzeichnis; }

void CBuchungsgruppe::OnSelected() {
    CTreeEntry::OnSelected();
    if (!Dokument.empty()) ShowBelegDocument(BuildFilename(GetBelegverzeichnis(), Dokument));
    Ask<CttZeigeBelegverzeichnis>(*this);
}

CFilename CBuchungsgruppe::GetNextFilename() const {
    auto folder = GetBelegverzeichnis();
    CreateDirectoryPath(folder);
    std::unordered_set<CString> taken;
    for (const CString& name : GetFileNames(folder)) taken.insert(name.Upper());
    // A booking may name a voucher that is missing for now.
    auto isFree = [&](const CString& name) {
        return !taken.contains(name) && Belegverwendung::FindUsers(BuildFilename(folder, name)).empty();
    };
    for (int n = 1;; ++n) {
        const CString name = "B_" + IntStrPadded(n, 4);
        if (isFree(name + ".JPG") && isFree(name + ".TIF")) return BuildFilename(folder, name + ".jpg");
    }
}

void CBuchungsgruppe::OpenBelegverzeichnis() {
    auto& user = UserInterface::Current();
    if (auto folder = GetBelegverzeichnis(); GetPathType(folder) == PathFolder && !user.OpenWithDesktop(folder))
        user.ShowMessage(FormatStr(LoadStr(Str::DesktopCannotOpen), folder));
}

// clang-format off
const ValueType CVerzeichnis_erstellen::Type = DescribeValue<CVerzeichnis_erstellen>("Verzeichnis_erstellen")
    .field("Anzeigetext", &CVerzeichnis_erstellen::Anzeigetext)
    .field("Anlegen", &CVerzeichnis_erstellen::Anlegen)
    .field("Immer nachfragen", &CVerzeichnis_erstellen::Immer_nachfragen);
// clang-format on

// Another folder for the vouchers may have to be made first.
void CBuchungsgruppe::OnChanged(const CTreeEntry& before) {
    if (!g_Options.nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen) return;
    if (Beleg_Unterverzeichnis == static_cast<const CBuchungsgruppe&>(before).Beleg_Unterverzeichnis) return;
    CString folder = GetBelegverzeichnis().TrimRight(" \\/");
    if (folder.empty() || GetPathType(folder) > PathMissing) return;

    CVerzeichnis_erstellen question;
    question.Anzeigetext = FormatStr(LoadStr(Str::AskCreateFolder), folder, FormatStyle::Printf);
    if (!ShowDialog(question)) return;
    g_Options.nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen = question.Immer_nachfragen;
    if (question.Anlegen && !CreateDirectoryPath(folder))
        UserInterface::Current().ShowMessage(LoadStr(Str::CannotCreateFolder));
}

std::function<void()> CBuchungsgruppe::KeepBelow() { return BehalteBelegeAusserhalb(*this, Beleg_Unterverzeichnis); }

// What is done with the group's bookings

namespace {

// Moves bookings with their numbers, batches and acceptance. When the user cancels, none of them moves. Locked bookings
// stay where a move would take them into the balances, or out of these.
void MoveBookings(CBuchungsgruppe& from, CBuchungsgruppe& to, const std::function<bool(const CBuchung&)>& takes) {
    std::vector<std::pair<int, CBuchung*>> candidates;
    for (auto& booking : from.Buchungen) candidates.emplace_back(booking.ID, &booking);
    // Looked at from the highest number down, so that a chain of follow-ups is taken with its last one.
    std::ranges::stable_sort(candidates, std::greater(), [](auto& candidate) { return candidate.first; });

    auto progress = UserInterface::Current().ShowProgress("...");
    progress->SetRange(static_cast<int>(candidates.size()));
    const bool changesBalances = from.IsEvaluatedWithAllAbove() != to.IsEvaluatedWithAllAbove();
    int locked = 0;
    std::vector<CTreeEntry*> taken;
    for (auto [number, booking] : candidates) {
        if (takes(*booking)) {
            if (changesBalances && !IstLoeschbar(*booking))
                ++locked;
            else
                taken.push_back(booking);
        }
        progress->StepIt();
        if (progress->IsCancelled()) return;
    }
    progress.reset();
    if (!taken.empty()) {
        const BulkChange bulk(*from.GetDocument());
        MoveEntries(taken, to, *to.GetType().GetListFor(CBuchung::Type), -1);
        to.SortChildren();
    }
    if (locked) UserInterface::Current().ShowMessage(FormatStr(LoadStr(Str::LockedBookingsStay), IntStr(locked)));
}

}  // namespace

void CBuchungsgruppe::Auflosen() {
    if (!IstUntergeordnet() || RefuseWhenFixed(*this) || !AskYesNo(LoadStr(Str::AskDissolveGroup))) return;
    MoveBookings(*this, static_cast<CBuchungsgruppe&>(*GetParent()), [](const CBuchung&) { return true; });
}

void CBuchungsgruppe::UbernimmBuchungen() {
    if (RefuseWhenFixed(*this)) return;
    CBuchungsuebernahme conditions;
    if (ShowDialog(conditions)) UbernimmBuchungen(conditions);
}

void CBuchungsgruppe::UbernimmBuchungen(const CBuchungsuebernahme& conditions) {
    if (!IstUntergeordnet()) return;
    auto& above = static_cast<CBuchungsgruppe&>(*GetParent());
    std::unordered_set<int64_t> numbers;
    for (auto& booking : Buchungen) numbers.insert(booking.ID);
    MoveBookings(above, *this, [&](const CBuchung& booking) {
        bool follows = conditions.Folgebuchungen_vorhandener_Buchungen && numbers.contains(int64_t{booking.ID} + 1);
        if (!follows && !conditions.Passt(booking)) return false;
        numbers.insert(booking.ID);
        return true;
    });
}

void CBuchungsgruppe::Auswerten() {
    auto evaluate = [](CBuchungsgruppe& group) {
        ChangeEntry(group, [&] { group.auswerten = true; }, {.Ask = Asked::Nobody});
    };
    for (auto group = this; group; group = group->FindParent<CBuchungsgruppe>()) evaluate(*group);
    ForEach<CBuchungsgruppe>(*this, evaluate);
}
