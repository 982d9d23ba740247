#include "bookings/CBuchung.h"

#include "bookings/Anfragen.h"
#include "bookings/Hauptbuch.h"
#include "classification/COrdner_Klassifizierung.h"
#include "expr/Betragsformel.h"
#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "resources/strings/bookings.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "util/CFilename.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

const COleDateTime MarkerDate = CBuchung::GetMarkerDate();
bool IsMarkerDate(const COleDateTime& date) { return IsSameDay(date, MarkerDate); }

void WriteOldAmount(const CBuchung& b, CArchive& archive) { archive << b.TryGetBetrag().value_or(0); }

// Some old record versions stored the amount as a text, and took a text like this for a formula.
bool IsOldFormula(const CString& text) {
    CString upper = text.Upper();
    return upper.Contains("$") || upper.Contains("SUM");
}

void WriteOldAmountText(const CBuchung& b, CArchive& archive) {
    archive << (b.Formel && IsOldFormula(b.SBetrag) ? b.SBetrag : DoubleStr(".", 2, b.TryGetBetrag().value_or(0)));
}

void ReadOldAmountText(CBuchung& b, CArchive& archive) {
    CString text;
    archive >> text;
    b.Formel = IsOldFormula(text);
    if (b.Formel)
        b.SBetrag = text;
    else
        b.Betrag_als_Zahl = StrToDouble(text);
}

void WriteOldState(const CBuchung& b, CArchive& archive) { archive << int(b.IstAenderbar) << int(b.IstNeu); }

// Records from before there were split percentages hold a kind of tax and a side.
void ReadOldTax(CBuchung& b, CArchive& archive) {
    int32_t kind, side;
    archive >> kind >> side;
    if (side != 1 && side != 2) return;
    auto role = side == 1 ? HabenSplit : SollSplit;
    b.Split[GetSeite(role)] = kind == 1 ? 7 : 16;
    b.SetKonto(role, side == 1 ? "2600 Vorsteuer" : "4800 Umsatzsteuer");
}

// The old record has room for one split, of 7 or 16 percent.
void WriteOldTax(const CBuchung& b, CArchive& archive) {
    auto fits = [&](Kontorolle side) { return b.Split[side] == 7 || b.Split[side] == 16; };
    int32_t kind = 0, side = 0;
    if (fits(Soll) || fits(Haben)) {
        side = fits(Haben) ? 1 : 2;
        kind = b.Split[side == 1 ? Haben : Soll] == 7 ? 1 : 2;
    }
    archive << kind << side;
}

void AfterRead(CBuchung& b, int version) {
    if (version >= 8 && version <= 9 && GetPathType(b.Dokument) > PathMissing)
        b.Dokument = CFilename(b.Dokument).GetName();
    if ((version >= 21 || version == 0) && IsMarkerDate(b.Datum)) InvalidDate(b.Datum);
    if (version >= 6 && version <= 19) KostenstelleAlsKlassifizierung(b.Kostenstelle, b.Klassifizierungen);
    if (version == 0) return;
    if (b.Datum.GetStatus() == COleDateTime::invalid || IsMarkerDate(b.Datum)) b.ubernehmen = true;
    if (b.Belegnummer == "$$") b.Belegnummer_ubernehmen = true;
    if (b.Buchungstext == "$$") b.Buchungstext_ubernehmen = true;
}

// The number under which other programs know the account.
template <Kontorolle Role>
CString GetExterneNummer(const CBuchung& b) {
    auto konto = b.GetKonto(Role);
    return konto ? konto->GetExterneIdOderId() : CString();
}
template <Kontorolle Role>
void SetKontotext(CBuchung& b, const CString& text) {
    b.SetKonto(Role, text);
}
template <Kontorolle Side>
CString GetProzent(const CBuchung& b) {
    return DoubleStr({}, 1, b.Split[Side]);
}
template <Kontorolle Side>
void SetProzent(CBuchung& b, const CString& text) {
    b.Split[Side] = StrToDouble(text);
}

// The identity of the classification that the text names; 0 when there is none.
int FindKlassifizierungsId(CBuchung& b, const CString& klasse, const CString& title) {
    auto project = b.GetRoot().As<CProjekt>();
    if (!project) return 0;
    for (auto& folder : project->Ordner_Klassifizierung)
        if (auto found = folder.Bezeichnung == klasse ? folder.FindKlassifizierung(title) : nullptr)
            return found->GetId();
    return 0;
}

// True for the properties that give way to a classification folder of the same name; all others go before it.
bool YieldsToClassification(const CString& name) {
    static constexpr std::string_view names[] = {"überprüft",      "überprüft am", "angenommen", "angenommen am",
                                                 "Buchungsstapel", "erfasst am",   "Kommentar",  "Info"};
    return std::ranges::find(names, std::string_view(name)) != std::end(names) || name == LoadStr(Str::PropertyComment);
}

}  // namespace

// clang-format off
const EntryType CBuchung::Type = Describe<CBuchung>("Buchung")
    .field("ID", &CBuchung::ID)
    .group("Daten")
    .line("Datum", [](const CBuchung& b) { return b.GetDatum(); })
    .field("Datum", &CBuchung::Datum).alwaysInXml().invalidInXml("$$").notInTexts()
    .field("übernehmen", &CBuchung::ubernehmen)
    .field("Buchungstext", &CBuchung::Buchungstext)
    .field("Buchungstext_ubernehmen", &CBuchung::Buchungstext_ubernehmen)
    .field("Belegnummer", &CBuchung::Belegnummer)
    .field("Belegnummer_ubernehmen", &CBuchung::Belegnummer_ubernehmen)
    .field("Betrag als Zahl", &CBuchung::Betrag_als_Zahl).amount()
    .field("Formel", &CBuchung::Formel)
    .field("SBetrag", &CBuchung::SBetrag).onlyWith("Formel")
    .fieldAt("Soll", [](CBuchung& b) -> auto& { return b.Konten[Soll].Ref; })
    .fieldAt("SollId", [](CBuchung& b) -> auto& { return b.Konten[Soll].Id; }).recordOnly()
    .fieldAt("Haben", [](CBuchung& b) -> auto& { return b.Konten[Haben].Ref; })
    .fieldAt("HabenId", [](CBuchung& b) -> auto& { return b.Konten[Haben].Id; }).recordOnly()
    .fieldAt("Soll Split", [](CBuchung& b) -> auto& { return b.Split[Soll]; }).exactInXml()
    .fieldAt("SollSplit", [](CBuchung& b) -> auto& { return b.Konten[SollSplit].Ref; })
    .fieldAt("SollSplitId", [](CBuchung& b) -> auto& { return b.Konten[SollSplit].Id; }).recordOnly()
    .fieldAt("Haben Split", [](CBuchung& b) -> auto& { return b.Split[Haben]; }).exactInXml()
    .fieldAt("HabenSplit", [](CBuchung& b) -> auto& { return b.Konten[HabenSplit].Ref; })
    .fieldAt("HabenSplitId", [](CBuchung& b) -> auto& { return b.Konten[HabenSplit].Id; }).recordOnly()
    .field("ist offener Posten", &CBuchung::ist_offener_Posten)
    .field("Dokument", &CBuchung::Dokument)
    .group("Überprüfung")
    .field("überprüft", &CBuchung::uberpruft)
    .field("überprüft am", &CBuchung::uberpruft_am).withTime().missingIsNow().onlyWith("überprüft")
    .field("angenommen", &CBuchung::angenommen)
    .field("angenommen am", &CBuchung::angenommen_am).withTime().missingIsNow().onlyWith("angenommen")
    .field("Buchungsstapel", &CBuchung::Buchungsstapel)
    .field("erfasst am", &CBuchung::erfasst_am).withTime().missingIsNow()
    .group("Kommentar")
    .field("Kommentar", &CBuchung::Kommentar)
    .group("")
    .field("Buchungsklassifizierung", &CBuchung::Klassifizierungen)
    .field("Kostenstelle", &CBuchung::Kostenstelle).oldField()
    .field("KostenstelleId", &CBuchung::KostenstelleId).oldField()
    .children("Dokumentenverweis", &CBuchung::Dokumentenverweise)
    .line("Kostenstelle", [](const CBuchung& b) { return b.Kostenstelle; })
    .children("abhängige Buchung", &CBuchung::AbhaengigeBuchungen).takes<CUmbuchung__prozentual_>()
    .line("IsSelected", [](const CBuchung& b) { return b.IstImFilter; })
    .line("IsSelectedOld", [](const CBuchung& b) { return b.IstVorDatumsbereich; })
    .line("IsEditable", [](const CBuchung& b) { return b.IstAenderbar; })
    .line("isInserted", [](const CBuchung& b) { return b.IstNeu; })
    .field("Info", &CBuchung::Info)
    .children("Buchung", &CBuchung::Unterbuchungen)
    .children("Markierung", &CBuchung::Markierungen)
    .property("Betrag", [](const CBuchung& b) { return DoubleStr({}, 2, b.GetBetrag()); },
        [](CBuchung& b, const CString& value) { b.Betrag_als_Zahl = ParseBetrag(value).value_or(0); })
        .alias("Betrag", Str::PropertyAmount)
    .property("Soll Kontonummer", GetExterneNummer<Soll>, SetKontotext<Soll>)
        .alias("Soll Kontonummer", Str::PropertyDebitNumber)
    .property("Haben Kontonummer", GetExterneNummer<Haben>, SetKontotext<Haben>)
        .alias("Haben Kontonummer", Str::PropertyCreditNumber)
    .property("Soll Split Kontonummer", GetExterneNummer<SollSplit>, SetKontotext<SollSplit>)
        .alias("Soll Split Kontonummer", Str::PropertyDebitSplitNumber)
    .property("Soll Split Prozent", GetProzent<Soll>, SetProzent<Soll>)
        .alias("Soll Split Prozent", Str::PropertyDebitSplitPercentage)
    .property("Haben Split Kontonummer", GetExterneNummer<HabenSplit>, SetKontotext<HabenSplit>)
        .alias("Haben Split Kontonummer", Str::PropertyCreditSplitNumber)
    .property("Haben Split Prozent", GetProzent<Haben>, SetProzent<Haben>)
        .alias("Haben Split Prozent", Str::PropertyCreditSplitPercentage)
    .property("Soll Haben Kennzeichen", [](const CBuchung& b) { return b.GetBetrag() >= 0 ? "+" : "-"; })
        .alias("Soll Haben Kennzeichen", Str::PropertySide)
    .property("Summe Haben", [](const CBuchung& b) { return BetragStr(b.GetSummeUnterbuchungen(Haben).Betrag); })
    .property("Summe Soll", [](const CBuchung& b) { return BetragStr(b.GetSummeUnterbuchungen(Soll).Betrag); })
    .property("Summe", [](const CBuchung& b) { return BetragStr(b.GetSummeUnterbuchungen().Betrag); })
    .property("Datum Kurzform",
        [](const CBuchung& b) {
            CString key = DateKeyStr(b.GetDatum());
            return key.Right(2) + key.Mid(4, 2) + key.Left(4);
        }).alias("Datum Kurzform", Str::PropertyShortDate)
    .property("DBetrag",
        [](const CBuchung& b) {
            auto above = b.FindParent<CBuchung>();
            return DoubleStr({}, 2, above ? above->GetBetrag() : 0);
        })
    .property("Datumkey", [](const CBuchung& b) { return DateKeyStr(b.GetDatum()) + IntStrPadded(b.ID, 8); })
    .property("Ordner", &CBuchung::GetBuchungsordnerString)
    .property("Status", [](const CBuchung& b) { return CString(b.uberpruft ? "T" : "") + (b.angenommen ? "A" : ""); })
    .property("Waehrung",
        [](const CBuchung& b) {
            auto project = b.GetRoot().As<CProjekt>();
            return project ? project->Wahrung : CString();
        })
    // Cost centres have no entries; their names are values of the classification "Kostenstelle".
    .property("Kostenstelle ID", [](const CBuchung&) { return CString(); })
    .property("Datum", [](const CBuchung& b) { return DateStr(b.GetDatum()); },
        [](CBuchung& b, const CString& value) {
            b.Datum = ParseDateInput(value);
            // Records use this day for "no date of its own", so that it would be lost at the next save.
            if (IsMarkerDate(b.Datum)) InvalidDate(b.Datum);
        })
        .alias("Datum", Str::PropertyDate)
    .property("Buchungstext", &CBuchung::GetBuchungstext,
        [](CBuchung& b, const CString& value) { b.Buchungstext = value; }).alias("Buchungstext", Str::PropertyText)
    .property("Belegnummer", &CBuchung::GetBelegnummer,
        [](CBuchung& b, const CString& value) { b.Belegnummer = value; })
        .alias("Belegnummer", Str::PropertyVoucherNumber)
    .alias("ist offener Posten", Str::PropertyOpenItem)
    .alias("Dokument", Str::PropertyVoucher)
    .alias("Kommentar", Str::PropertyComment)
    .oldItem("amount", WriteOldAmount, [](CBuchung& b, CArchive& archive) { archive >> b.Betrag_als_Zahl; })
    .oldItem("amount text", WriteOldAmountText, ReadOldAmountText)
    .oldItem("tax", WriteOldTax, ReadOldTax)
    .oldItem("state", WriteOldState, [](CBuchung&, CArchive& archive) { archive.ReadBytes(2 * sizeof(int32_t)); })
    .record(1, "ID, Datum, Buchungstext, Belegnummer, amount, Soll, Haben, int=0, int=0, number=0, int=0")
    .record(2, "ID, Datum, Buchungstext, Belegnummer, amount, Soll, Haben, tax, number=0, int=0, Kommentar")
    .record(3).like(1).insertBehind("Haben", "Soll_Split, SollSplit, Haben_Split, HabenSplit").add("Kommentar")
    .record(4).like(3).insertBehind("HabenSplit", "ist_offener_Posten")
    .record(5).like(4).insertBehind("ist_offener_Posten", "Dokument")
    .record(6).like(5)
    .record(7).like(5).add("Dokumentenverweis")
    .record(8).like(7).insertBehind("Soll", "SollId").insertBehind("Haben", "HabenId")
        .insertBehind("SollSplit", "SollSplitId").insertBehind("HabenSplit", "HabenSplitId")
    .record(9).like(8)
    .record(10).like(8).remove("int=0").remove("int=0").remove("number=0").remove("int=0")
    .record(11).like(10).insertBehind("HabenSplitId", "Kostenstelle, KostenstelleId")
    .record(12).like(11).add("abhangige_Buchung")
    .record(13).like(12).insertBehind("Dokument", "uberpruft, uberpruft_am, angenommen, angenommen_am")
    .record(14).like(13).replace("amount", "amount text").add("Buchung")
    .record(15).like(14).replace("amount text", "Betrag_als_Zahl, Formel, SBetrag")
    .record(16).like(15).add("Markierung")
    .record(17).like(16).insertBehind("Kommentar", "[]")
    .record(18).like(17).insertBehind("Kommentar", "Buchungsklassifizierung")
    .record(19).like(18).remove("[]")
    .record(20).like(19).remove("Kostenstelle").remove("KostenstelleId")
    .record(21).like(20).insertBehind("Datum", "ubernehmen")
    .record(22).like(21).insertBehind("Dokumentenverweis", "Info")
    .record(23).like(21).insertBehind("Buchungstext", "Buchungstext_ubernehmen")
        .insertBehind("Belegnummer", "Belegnummer_ubernehmen").insertBehind("abhangige_Buchung", "Info")
    .record(24).like(23).insertBehind("Dokumentenverweis", "state")
    .record(25).like(23).insertBehind("angenommen_am", "Buchungsstapel, erfasst_am")
    .afterRead(AfterRead)
    .command(Cmd::BookingReverse, &CBuchung::Stornieren, &CBuchung::CanChange)
    .command(Cmd::BookingShowVoucherInFolder, &CBuchung::ShowDokumentInExplorer,
        [](const CBuchung& b) { return GetPathType(b.GetBelegpfad()) > PathMissing; })
    .onSpider([](CBuchung& b, CspUmbenannt& renamed) {
        if (b.Formel) BenenneFormelkontenUm(b, b.SBetrag, renamed);
    })
    .menu(Menu::Buchung);
// clang-format on

CBuchung::CBuchung()
    : Datum(g_Session.g_Buchungsdatum),
      uberpruft_am(GetCurrentTime()),
      angenommen_am(uberpruft_am),
      erfasst_am(uberpruft_am) {}

// The nearest booking with a value of its own answers, this one first. The topmost booking keeps its value whatever its
// flags say.
COleDateTime CBuchung::GetDatum() const {
    if (!ubernehmen && Datum.IsValid()) return Datum;
    if (auto above = FindParent<CBuchung>()) return above->GetDatum();
    return Datum.IsValid() || !GetParent() ? Datum : COleDateTime::Invalid();
}

static CString GetOwnOrFromAbove(const CBuchung& b, CString CBuchung::*value, bool CBuchung::*takesOver) {
    if (!(b.*takesOver)) return b.*value;
    if (auto above = b.FindParent<CBuchung>()) return GetOwnOrFromAbove(*above, value, takesOver);
    // "$$" stands for the value from above, and here is none.
    return b.*value == "$$" ? CString() : b.*value;
}

CString CBuchung::GetBelegnummer() const {
    return GetOwnOrFromAbove(*this, &CBuchung::Belegnummer, &CBuchung::Belegnummer_ubernehmen);
}

CString CBuchung::GetBuchungstext() const { return GetBuchungstextAufgeloest(); }

CString CBuchung::GetBuchungstextAufgeloest(const CString& lineBreak) const {
    auto fromAbove = [&] {
        auto above = FindParent<CBuchung>();
        return above ? GetOwnOrFromAbove(*above, &CBuchung::Buchungstext, &CBuchung::Buchungstext_ubernehmen)
                     : CString();
    };
    if (Buchungstext_ubernehmen && IstUntergeordnet()) return fromAbove();
    CString text = Buchungstext;
    if (text.Contains("$$")) text.Replace("$$", fromAbove());
    text.Replace("\n", lineBreak);
    text.Remove('\r');
    return text;
}

CString CBuchung::GetAusgeschriebenenText() const {
    if (!Buchungstext_ubernehmen && !Buchungstext.Contains("$$")) return Buchungstext;
    CString text = GetBuchungstextAufgeloest("\n");
    text.Remove('\r');
    text.Replace("\n", "\r\n");
    return text;
}

CString CBuchung::GetBuchungsordnerString() const { return Ask<CttBuchungsordnerString>(*this).Text; }

const CBuchungsklassifizierung* CBuchung::FindKlassenwert(const CString& klasse) const {
    for (auto& value : Klassifizierungen)
        if (value.Klasse == klasse) return &value;
    return nullptr;
}

PropertyReader CBuchung::GetPropertyReader(const CString& name) const {
    auto own = CTreeEntry::GetPropertyReader(name);
    if (GetType().HasProperty(name) && !YieldsToClassification(name)) return own;
    return [name, own](const CTreeEntry& entry) {
        auto value = static_cast<const CBuchung&>(entry).FindKlassenwert(name);
        return value ? value->Wert : own(entry);
    };
}

bool CBuchung::SetProperty(const CString& name, const CString& value) {
    if (CTreeEntry::SetProperty(name, value)) return true;
    if (name.empty() || GetType().HasProperty(name)) return false;
    // Any other name is that of a classification folder.
    if (auto own = const_cast<CBuchungsklassifizierung*>(FindKlassenwert(name)))
        own->Wert = value;
    else
        Klassifizierungen.push_back({name, value, FindKlassifizierungsId(*this, name, value)});
    return false;
}

void CBuchung::ReplaceFields(CString& text) const {
    CTreeEntry::ReplaceFields(text);
    if (!text.Replace("[KlassifizierungsDialogelemente]", "")) return;
    for (auto& value : Klassifizierungen) text.Replace("[" + value.Klasse + "]", value.Wert);
}

const CBuchung& CBuchung::GetOriginal() const {
    auto document = GetDocument();
    auto entry = document ? document->FindEntryById(GetId()) : nullptr;
    auto original = entry ? entry->As<CBuchung>() : nullptr;
    return original ? *original : *this;
}

CBuchung::Summe CBuchung::GetSummeUnterbuchungen(std::optional<Kontorolle> side) const {
    Summe sum;
    auto konto = side ? GetKonto(*side) : nullptr;
    if (side && !konto) return sum;
    int64_t cents = 0;
    ForEach<CBuchung>(const_cast<CBuchung&>(GetOriginal()), [&](const CBuchung& below) {
        if (!below.NenntKonto()) return;
        int sign = 1;
        if (side) sign = (below.GetKonto(*side) == konto) - (below.GetKonto(GetGegenseite(*side)) == konto);
        if (sign == 0) return;
        auto amount = below.BerechneBetrag();
        if (amount.Vollstandig)
            cents += sign * ToCents(amount.Betrag);
        else
            sum.Vollstandig = false;
    });
    sum.Betrag = FromCents(cents);
    return sum;
}

namespace {

// What a booking's formula may ask for.
class Buchungskontext : public Formelkontext {
public:
    explicit Buchungskontext(const CBuchung& booking) : m_booking(booking) {}
    double GetWert(const CString& property) override {
        if (property == "Betrag als Zahl") return m_booking.Betrag_als_Zahl;
        CBuchung::Summe value;
        if (property == "Summe")
            value = m_booking.GetSummeUnterbuchungen();
        else if (property != "DBetrag")
            value = m_booking.GetSummeUnterbuchungen(property == "Summe Soll" ? Soll : Haben);
        else if (LiestObere = true; auto above = m_booking.FindParent<CBuchung>())
            value = above->BerechneBetrag();
        Vollstandig &= value.Vollstandig;
        return value.Betrag;
    }
    double GetSaldo(const CString& account, bool carriedIn) override {
        return GetFormelsaldo(m_booking, account, carriedIn);
    }
    bool LiestObere = false;

private:
    const CBuchung& m_booking;
};

}  // namespace

bool CBuchung::SummiertUnterbuchungen() const {
    struct : Formelkontext {
        bool AsksForSum = false;
        double GetWert(const CString& property) override { return AsksForSum |= StartsWith(property, "Summe"), 1; }
        double GetSaldo(const CString&, bool) override { return 1; }
    } context;
    if (HatFormel()) BerechneFormel(SBetrag, context);
    return context.AsksForSum;
}

CBuchung::Summe CBuchung::BerechneBetrag() const {
    if (!HatFormel()) return IsBetrag(Betrag_als_Zahl) ? Summe{Betrag_als_Zahl} : Unlesbar();
    if (auto document = GetDocument())
        if (auto known = Hauptbuch::Get(*document).GetBetrag(*this)) return *known;
    // Copies outside the tree are not in the ledger. For them too, a formula that leads back to itself counts as
    // nothing.
    static std::vector<const CBuchung*> evaluating;
    if (std::find(evaluating.begin(), evaluating.end(), this) != evaluating.end()) return {};
    evaluating.push_back(this);
    CScopeGuard done([] { evaluating.pop_back(); });
    return WerteFormelAus();
}

bool CBuchung::LiestObereBuchung() const {
    Buchungskontext context(*this);
    return HatFormel() && BerechneFormel(SBetrag, context) && context.LiestObere;
}

CBuchung::Summe CBuchung::WerteFormelAus() const {
    Buchungskontext context(*this);
    auto value = BerechneFormel(SBetrag, context);
    if (!value) return Unlesbar();
    return {RoundBetrag(*value), context.Vollstandig};
}

double CBuchung::GetBetrag() const { return BerechneBetrag().Betrag; }

std::optional<double> CBuchung::TryGetBetrag() const {
    auto amount = BerechneBetrag();
    return amount.Vollstandig ? std::optional(amount.Betrag) : std::nullopt;
}

int64_t CBuchung::SplitCents(int64_t amount, double percentage, Kontorolle role) {
    bool split = percentage != 0 && percentage != -100;
    int64_t main = split ? ToCents(FromCents(amount) / (percentage / 100 + 1)) : amount;
    return IsSplit(role) ? amount - main : main;
}

int64_t CBuchung::GetCents(Kontorolle role) const {
    return SplitCents(ToCents(TryGetBetrag().value_or(0)), Split[GetSeite(role)], role);
}

double CBuchung::GetSortKey() const {
    COleDateTime date = GetDatum();
    // The day is multiplied so that the number can't reach into the next day.
    return (date.IsValid() ? std::floor(date.Linear()) : 0) * 0x1p32 + ID;
}
