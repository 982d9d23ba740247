#include "import/Importziel.h"

#include "accounts/COrdner_Konten.h"
#include "accounts/Kontonummern.h"
#include "bookings/Anfragen.h"
#include "classification/COrdner_Klassifizierung.h"
#include "classification/COrdner_Kostenstelle.h"
#include "export/Standardfelder.h"
#include "groups/CBuchungsgruppe.h"
#include "import/Buchungsabgleich.h"
#include "import/Dubletten.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "project/Zaehler.h"
#include "resources/strings/accounts.h"
#include "resources/strings/import.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

void Importziel::Take(std::unique_ptr<CTreeEntry> entry, const Zeilenwerte&, const Importzeile&, int, Importbericht&) {
    m_new.push_back(std::move(entry));
}

void Importziel::Finish(bool atTop, Zeilenwerte&, Importbericht&) { InsertInto(m_owner, atTop); }

std::vector<CTreeEntry*> Importziel::InsertInto(CTreeEntry& parent, bool atTop) {
    if (atTop) std::ranges::reverse(m_new);
    return InsertChildren(parent, *parent.GetType().GetListFor(Kind), std::move(m_new),
                          {Insertion::Imported, atTop ? 0 : -1});
}

namespace {

class Kontenziel : public Importziel {
public:
    explicit Kontenziel(COrdner_Konten& folder)
        : Importziel(folder, CKonto::Type), m_numbers(*folder.GetDocument()), m_names(*folder.GetDocument()) {}

    // A second account with the same number would draw the bookings of the first.
    void Take(std::unique_ptr<CTreeEntry> entry, const Zeilenwerte& values, const Importzeile& row, int line,
              Importbericht& report) override {
        auto& konto = static_cast<CKonto&>(*entry);
        konto.ID.Trim();
        konto.Bezeichnung.Trim();
        if (!konto.ID.empty() && !m_numbers.Take(konto.ID))
            throw CException(FormatStr(LoadStr(Str::ImportAccountTaken), konto.ID));
        if (konto.ID.empty() && m_names.IsTaken(konto.Bezeichnung))
            throw CException(FormatStr(LoadStr(Str::AccountNameTaken), konto.Bezeichnung));
        Importziel::Take(std::move(entry), values, row, line, report);
    }

private:
    Kontonummern m_numbers;
    Kontonamen m_names;
};

class Buchungsziel : public Importziel {
public:
    explicit Buchungsziel(CBuchungsgruppe& group) : Importziel(group, CBuchung::Type), m_group(group) {}

    CString GetRefusal() const override { return m_group.IstFixiert() ? LoadStr(Str::ImportGroupFixed) : CString(); }

    Setter FindSetter(const CString& name) const override { return name == "ID" ? SetId : Kind.FindSetter(name); }

    void Take(std::unique_ptr<CTreeEntry> entry, const Zeilenwerte& values, const Importzeile& row, int line,
              Importbericht& report) override {
        m_hasRows = true;
        auto& booking = static_cast<CBuchung&>(*entry);
        if (auto known = booking.ID == 0 ? nullptr : FindById(booking.ID, values))
            return m_known.Add(*known, values, row, line);
        bool isPart = false;
        if (booking.ID != 0) {
            const auto [first, isNew] = m_newIds.try_emplace(booking.ID, &booking);
            isPart = !isNew && AddSplitPart(*first->second, booking);
            if (!isNew && !isPart) return void(report.Geblieben.emplace(line, GetKurztext(*first->second)));
        }
        for (auto value : values.FindUnreadable(booking))
            report.Wirkungslos.emplace(line, FormatStr(LoadStr(Str::ImportValueUnreadable),
                                                       {IntStr(booking.ID), value->Feld.Importname, value->Zelle}));
        if (!isPart) m_new.push_back(std::move(entry));
    }

    void Finish(bool atTop, Zeilenwerte& values, Importbericht& report) override {
        m_taken = m_known.Run(values, report);
        std::vector<const CBuchung*> rows;
        for (auto& entry : m_new) rows.push_back(static_cast<const CBuchung*>(entry.get()));
        const auto again = FindDubletten(m_group, rows, values.GetAccountsBySign());
        const auto describe = [](const CBuchung* booking) {
            return DateStr(booking->Datum) + ", " + BetragStr(booking->Betrag_als_Zahl) + ", " + booking->Buchungstext;
        };
        const CString question =
            FormatStr(LoadStr(Str::ImportAgain), {report.Datei, IntStr(static_cast<int>(again.size()))});
        if (auto next = again.begin(); !AskBeforeChanging(again, question, describe))
            std::erase_if(m_new,
                          [&](auto& entry) { return next != again.end() && *next == entry.get() && (++next, true); });
        m_taken += static_cast<int>(m_new.size());
        NumberBookings();
        std::vector<CTreeEntry*> bookings;
        if (!m_new.empty())
            bookings = InsertInto(g_Options.Import_erstellt_neue_Buchungsgruppe ? AddGroup() : m_group, atTop);
        if (auto project = m_group.GetRoot().As<CProjekt>()) {
            project->UpdateFilter();
            for (auto booking : bookings)
                report.Ausserhalb += !project->IsInDatumsbereich(static_cast<CBuchung*>(booking)->Datum);
        }
        if (!g_Options.Regeln_automatisch_anwenden) return;
        for (auto booking : bookings) static_cast<CBuchung*>(booking)->ApplyRegeln();
    }

    CString GetMeldung(bool isStartedByUser) const override {
        enum { Never, IfAnyTaken, Always };
        const int when = g_Options.Meldung_nach_Import;
        if (when != Always && !(when == IfAnyTaken && (m_taken > 0 || (isStartedByUser && m_hasRows)))) return {};
        return FormatStr(LoadStr(Str::ImportedBookings), {Ask<CttBuchungsordnerString>(m_group).Text, IntStr(m_taken)},
                         FormatStyle::Printf);
    }

private:
    // Refuses an ID that would be cut: "2025-001" and "2025-002" would become the same number, as would all long IDs of
    // a bank, and only the first of these rows would be taken.
    static void SetId(void* booking, const CString& text) {
        const int id = StrToInt(text);
        CString number = text.Trimmed();
        number.TrimLeft("+0");
        if (id != 0 && number != IntStr(id)) throw CException(FormatStr(LoadStr(Str::ImportIdUnusable), text));
        static_cast<CBuchung*>(booking)->ID = id;
    }

    // An export may write the split parts of a booking as rows of their own, behind the row with the rest. The new
    // booking gets its whole amount back from them, if the file also has the percentage that splits it again.
    static bool AddSplitPart(CBuchung& booking, const CBuchung& part) {
        const auto text = [](const CBuchung& b, Kontorolle role) { return b.Konten[role].Ref.GetText(); };
        const auto isPartOf = [&](Kontorolle side) {
            const Kontorolle other = GetGegenseite(side);
            return booking.Split[side] != 0 && !text(booking, GetSplit(side)).empty() &&
                   text(part, side) == text(booking, GetSplit(side)) && text(part, other) == text(booking, other);
        };
        const bool isPart = part.Split == booking.Split && text(part, SollSplit).empty() &&
                            text(part, HabenSplit).empty() && (isPartOf(Soll) || isPartOf(Haben));
        if (isPart)
            booking.Betrag_als_Zahl = FromCents(ToCents(booking.Betrag_als_Zahl) + ToCents(part.Betrag_als_Zahl));
        return isPart;
    }

    // Looks in the whole project, since an export of all bookings may be read back into any group. Older projects have
    // some IDs twice: then the booking that is most like the row is meant.
    CBuchung* FindById(int id, const Zeilenwerte& values) {
        if (!std::exchange(m_hasIds, true))
            ForEach<CBuchung>(m_group.GetRoot(), [&](CBuchung& booking) { m_byId.emplace(booking.ID, &booking); });
        const auto [first, last] = m_byId.equal_range(id);
        const auto likest = std::min_element(first, last, [&](auto& a, auto& b) {
            return values.FindEdited(*a.second).size() < values.FindEdited(*b.second).size();
        });
        return likest == last ? nullptr : likest->second;
    }

    // Numbers the new bookings once all IDs that rows bring are known, and in the order of the file, wherever they will
    // stand.
    void NumberBookings() {
        if (m_new.empty()) return;
        const auto ids =
            m_new | std::views::transform([](auto& entry) -> int& { return static_cast<CBuchung&>(*entry).ID; });
        Ask<CttIDVergeben>(m_group, {{}, Buchungszaehler, std::ranges::max(ids)});
        for (int& id : ids) {
            if (id != 0) continue;
            do id = Ask<CGetnextID>(m_group, {{}, Buchungszaehler}).ID;
            while (m_newIds.contains(id));
        }
    }

    CBuchungsgruppe& AddGroup() {
        auto group = std::make_unique<CBuchungsgruppe>();
        group->Bezeichnung = LoadStr(Str::ImportGroupName) + " " + DateStr(GetCurrentTime());
        return static_cast<CBuchungsgruppe&>(*InsertChild(m_group, std::move(group), {Insertion::Imported}));
    }

    CBuchungsgruppe& m_group;
    std::unordered_multimap<int, CBuchung*> m_byId;
    std::unordered_map<int, CBuchung*> m_newIds;  // by the IDs that rows bring
    Buchungsabgleich m_known;
    int m_taken = 0;
    bool m_hasRows = false, m_hasIds = false;
};

bool AddBuchungsfelder(CBuchungsgruppe& group, CImport_AddImportfield& m) {
    m.Importnamen = GetBuchungsfelder(group, Richtung::Import);
    return true;
}

template <class Owner>
auto Felder(const char* names) {
    return [names](Owner&, CImport_AddImportfield& m) { return m.Importnamen = SplitNames(names), true; };
}

template <class Owner, class Ziel>
bool BeginWith(Owner& owner, CImport_Begin& m) {
    return m.Ziel = std::make_unique<Ziel>(owner), true;
}

template <class Owner, class Kind>
bool TakeEveryRow(Owner& owner, CImport_Begin& m) {
    return m.Ziel = std::make_unique<Importziel>(owner, Kind::Type), true;
}

// clang-format off
const auto g_group = Extend<CBuchungsgruppe>()
    .onToTop(BeginWith<CBuchungsgruppe, Buchungsziel>)
    .onToTop(AddBuchungsfelder);

const auto g_accounts = Extend<COrdner_Konten>()
    .onToTop(BeginWith<COrdner_Konten, Kontenziel>)
    .onToTop(Felder<COrdner_Konten>(Kontofelder));

const auto g_classifications = Extend<COrdner_Klassifizierung>()
    .onToTop(TakeEveryRow<COrdner_Klassifizierung, CKlassifizierung>)
    .onToTop(Felder<COrdner_Klassifizierung>(Klassenfelder));

const auto g_costCentres = Extend<COrdner_Kostenstelle>()
    .onToTop(TakeEveryRow<COrdner_Kostenstelle, CKostenstelle>)
    .onToTop(Felder<COrdner_Kostenstelle>(Kostenstellenfelder));
// clang-format on

}  // namespace
