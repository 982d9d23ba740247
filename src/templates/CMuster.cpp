#include "templates/CMuster.h"

#include "bookings/Hauptbuch.h"
#include "expr/Betragsformel.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "resources/menus.h"
#include "resources/strings/templates.h"
#include "tree/Panes.h"
#include "util/Numbers.h"

namespace {

// The first versions have room for a number alone.
void WriteOldAmount(const CMuster& m, CArchive& archive) {
    const double value = m.Formel ? m.GetFormelBetrag() : 0;
    archive << (value != 0 ? value : m.Betrag_als_Zahl);
}

void AfterRead(CMuster& m, int version) {
    if (version >= 5 && version <= 12) KostenstelleAlsKlassifizierung(m.Kostenstelle, m.Klassifizierungen);
}

// No booking lies above or below a template.
class Musterkontext : public Formelkontext {
public:
    explicit Musterkontext(const CMuster& muster) : m_muster(muster) {}
    double GetWert(const CString& property) override {
        return property == "Betrag als Zahl" ? m_muster.Betrag_als_Zahl : 0;
    }
    double GetSaldo(const CString& account, bool carriedIn) override {
        return GetFormelsaldo(m_muster, account, carriedIn);
    }

private:
    const CMuster& m_muster;
};

}  // namespace

// clang-format off
const EntryType CMuster::Type = Describe<CMuster>("Muster")
    .field("Kostenstelle", &CMuster::Kostenstelle)
    .field("KostenstelleId", &CMuster::KostenstelleId).recordOnly()
    .field("Bezeichnung", &CMuster::Bezeichnung)
    .field("Kommentar", &CMuster::Kommentar)
    .field("Buchungstext übernehmen", &CMuster::Buchungstext_ubernehmen)
    .field("Datum übernehmen", &CMuster::Datum_ubernehmen)
    .field("Buchungsklassifizierung", &CMuster::Klassifizierungen)
    .field("Buchungstext", &CMuster::Buchungstext)
    .field("Belegnummer", &CMuster::Belegnummer)
    .field("Belegnummer übernehmen", &CMuster::Belegnummer_ubernehmen)
    .field("Betrag_als_Zahl", &CMuster::Betrag_als_Zahl).amount()
    .field("Betrag aus Kontosaldo bestimmen", &CMuster::Betrag_aus_Kontosaldo_bestimmen)
    .fieldAt("Kontensaldo", [](CMuster& m) -> auto& { return m.Kontensaldo.Ref; })
        .onlyWith("Betrag aus Kontosaldo bestimmen")
    .fieldAt("KontensaldoId", [](CMuster& m) -> auto& { return m.Kontensaldo.Id; }).recordOnly()
    .field("negativ", &CMuster::negativ).onlyWith("Betrag aus Kontosaldo bestimmen")
    .field("Formel", &CMuster::Formel)
    .field("SBetrag", &CMuster::SBetrag).onlyWith("Formel")
    .fieldAt("Soll", [](CMuster& m) -> auto& { return m.Konten[Soll].Ref; })
    .fieldAt("SollId", [](CMuster& m) -> auto& { return m.Konten[Soll].Id; }).recordOnly()
    .fieldAt("Haben", [](CMuster& m) -> auto& { return m.Konten[Haben].Ref; })
    .fieldAt("HabenId", [](CMuster& m) -> auto& { return m.Konten[Haben].Id; }).recordOnly()
    .fieldAt("Soll Split", [](CMuster& m) -> auto& { return m.Split[Soll]; }).exactInXml()
    .fieldAt("SollSplit", [](CMuster& m) -> auto& { return m.Konten[SollSplit].Ref; })
    .fieldAt("SollSplitId", [](CMuster& m) -> auto& { return m.Konten[SollSplit].Id; }).recordOnly()
    .fieldAt("Haben Split", [](CMuster& m) -> auto& { return m.Split[Haben]; }).exactInXml()
    .fieldAt("HabenSplit", [](CMuster& m) -> auto& { return m.Konten[HabenSplit].Ref; })
    .fieldAt("HabenSplitId", [](CMuster& m) -> auto& { return m.Konten[HabenSplit].Id; }).recordOnly()
    .field("ist offener Posten", &CMuster::ist_offener_Posten)
    .field("Belegnummer vergeben", &CMuster::Belegnummer_vergeben).notInTexts()
    .field("folgende Buchungen sind untergeordnete Buchungen",
           &CMuster::folgende_Buchungen_sind_untergeordnete_Buchungen)
    .children("abhängige Buchung", &CMuster::AbhaengigeBuchungen).takes<CUmbuchung__prozentual_>()
    .children("Muster", &CMuster::Untermuster)
    .oldItem("amount", WriteOldAmount, [](CMuster& m, CArchive& archive) { archive >> m.Betrag_als_Zahl; })
    .record(1, "Bezeichnung, Buchungstext, Belegnummer, amount, Soll, Haben, int=0, int=0")
    .record(2).like(1).insertBehind("Haben", "Soll_Split, SollSplit, Haben_Split, HabenSplit")
    .record(3, "Bezeichnung, Buchungstext, Belegnummer, amount, Soll, SollId, Haben, HabenId, "
               "Soll_Split, SollSplit, SollSplitId, Haben_Split, HabenSplit, HabenSplitId")
    .record(4).like(3).add("abhangige_Buchung")
    .record(5).like(4).insertBehind("HabenSplitId", "Kostenstelle, KostenstelleId, ist_offener_Posten")
    .record(6).like(5).insertBehind("Bezeichnung", "Kommentar")
    .record(7).like(6).insertBehind("ist_offener_Posten", "Belegnummer_vergeben")
    .record(8).like(7).add("Muster")
    .record(9).like(8).replace("amount", "SBetrag")
    .record(10).like(8).replace("amount", "Betrag_als_Zahl, Formel, SBetrag")
    .record(11).like(10).insertBehind("Belegnummer_vergeben", "folgende_Buchungen_sind_untergeordnete_Buchungen")
    .record(12).like(11).remove("Kostenstelle").remove("KostenstelleId")
        .replace("Bezeichnung", "Buchungsklassifizierung, Kostenstelle, KostenstelleId, Bezeichnung")
    .record(13).like(12).remove("Buchungsklassifizierung").insertBehind("Kommentar", "Buchungsklassifizierung")
    .record(14).like(13)
        .insertBehind("Betrag_als_Zahl", "Betrag_aus_Kontosaldo_bestimmen, Kontensaldo, KontensaldoId, negativ")
    .record(15).like(14).insertBehind("Kommentar", "Datum_ubernehmen")
        .insertBehind("Belegnummer", "Belegnummer_ubernehmen")
    .record(16).like(15).insertBehind("Kommentar", "Buchungstext_ubernehmen")
    .afterRead(AfterRead)
    // Renames accounts in the formula whatever "Formel" says: a record of version 9 brings a formula without that flag.
    .onSpider([](CMuster& m, CspUmbenannt& renamed) { BenenneFormelkontenUm(m, m.SBetrag, renamed); })
    .onSpider([](CMuster& m, CspKlassifizierungBezeichnungGeaendert& c) { BenenneWerteUm(m, m.Klassifizierungen, c); })
    .onSpider([](CMuster& m, CspKlasseBezeichnungChanged& c) { BenenneWerteUm(m, m.Klassifizierungen, c); })
    .menu(Menu::Muster).named();
// clang-format on

double CMuster::GetFormelBetrag() const {
    FollowRenames();
    Musterkontext context(*this);
    const auto value = BerechneFormel(SBetrag, context);
    return value && context.Vollstandig ? *value : 0;
}

void CMuster::CheckEntry() {
    auto& panes = Panes::Current();
    if (!panes.AreMeldungenShown()) return;
    auto check = [&](const char* code, StringId text, bool holds) {
        panes.RemoveMeldung(code, this);
        if (holds) panes.AddMeldung(code, LoadStr(text), this);
    };
    auto isUnknown = [&](Kontorolle role) { return !Konten[role].Ref.GetText().Trimmed().empty() && !GetKonto(role); };
    // The newest message stands on top, so the gravest comes last.
    check("21", Str::TemplateDebitSplitAccountInvalid, isUnknown(SollSplit));
    check("22", Str::TemplateCreditSplitAccountInvalid, isUnknown(HabenSplit));
    check("20", Str::TemplateDebitAccountInvalid, GetKonto(Haben) && !GetKonto(Soll));
    check("19", Str::TemplateCreditAccountInvalid, !GetKonto(Haben) && GetKonto(Soll));
}
