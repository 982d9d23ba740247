#include "import/Importziel.h"

#include <set>

#include "accounts/COrdner_Konten.h"
#include "accounts/Kontonummern.h"
#include "bookings/Anfragen.h"
#include "classification/COrdner_Klassifizierung.h"
#include "classification/COrdner_Kostenstelle.h"
#include "export/Standardfelder.h"
#include "groups/CBuchungsgruppe.h"
#include "import/Buchungsabgleich.h"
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

    // A second account with a number would draw the bookings of the first.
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
        const auto again = FindAgain(values);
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
    // Cut to a number, "2025-001" and "2025-002" would be one ID, as would all of a bank's long ones, and each row
    // would overwrite the one before.
    static void SetId(void* booking, const CString& text) {
        const int id = StrToInt(text);
        CString number = text.Trimmed();
        number.TrimLeft("+0");
        if (id != 0 && number != IntStr(id)) throw CException(FormatStr(LoadStr(Str::ImportIdUnusable), text));
        static_cast<CBuchung*>(booking)->ID = id;
    }

    // An export may write the split parts of a booking as rows of their own, behind what they leave of it. A booking
    // that this file has made gets its whole amount back, if the file has the percentage that parts it again.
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

    // An export of all bookings may be read back here. Older books have some IDs twice.
    CBuchung* FindById(int id, const Zeilenwerte& values) {
        if (!std::exchange(m_hasIds, true))
            ForEach<CBuchung>(m_group.GetRoot(), [&](CBuchung& booking) { m_byId.emplace(booking.ID, &booking); });
        const auto [first, last] = m_byId.equal_range(id);
        const auto likest = std::min_element(first, last, [&](auto& a, auto& b) {
            return values.FindEdited(*a.second).size() < values.FindEdited(*b.second).size();
        });
        return likest == last ? nullptr : likest->second;
    }

    // New ones that look like bookings which are there: a statement is read twice, or begins with the last one's days.
    // Two alike in the file are two, unless both are there.
    std::vector<const CBuchung*> FindAgain(const Zeilenwerte& values) const {
        if (m_new.empty()) return {};
        const auto getBooking = [](auto& entry) -> const CBuchung& { return static_cast<const CBuchung&>(*entry); };
        const auto findKonto = [&](const CString& text) {
            return m_group.GetDocument()->FindByName<CKonto>(m_group, text);
        };
        const auto getKonto = [&](const CBuchung& booking, Kontorolle role) -> const CKonto* {
            return booking.GetDocument() ? booking.GetKonto(role) : findKonto(booking.Konten[role].Ref.GetText());
        };
        using Konten = std::unordered_map<const CKonto*, size_t>;
        const auto keepHighest = [](Konten& konten) {
            size_t most = 0;
            for (auto& [konto, number] : konten) most = std::max(most, number);
            std::erase_if(konten, [&](auto& konto) { return konto.second < most; });
        };
        // What all rows of a statement name is the bank's account, and perhaps one for fees or for all else.
        Konten banks;
        for (auto& entry : m_new)
            for (auto role : {Soll, Haben})
                if (auto konto = getKonto(getBooking(entry), role)) ++banks[konto];
        keepHighest(banks);
        std::vector<const CBuchung*> there;
        std::unordered_map<const CKonto*, std::set<const CKonto*>> others;
        ForEach<CBuchung>(m_group.GetRoot(), [&](const CBuchung& booking) {
            there.push_back(&booking);
            for (auto role : {Soll, Haben})
                others[getKonto(booking, role)].insert(getKonto(booking, GetGegenseite(role)));
        });
        // The bank's is entered by a sign rule, and booked against more accounts.
        Konten likely;
        for (auto& text : values.GetDebitsBySign())
            if (const CKonto* konto = findKonto(text); banks.contains(konto)) likely[konto];
        if (likely.empty()) likely = banks;
        for (auto& [konto, number] : likely) number = others[konto].size();
        keepHighest(likely);

        std::vector<const CBuchung*> again(m_new.size());
        // The counter-account may have been corrected since, or the text. Of those that are alike, the oldest is the
        // one that is there: most banks write the newest first.
        const bool newestFirst = getBooking(m_new.front()).Datum >= getBooking(m_new.back()).Datum;
        for (auto& [accounts, withText] : {std::pair(&likely, true), {&banks, false}}) {
            const auto getLooks = [&accounts, &withText, &getKonto](const CBuchung& booking) {
                const auto getBank = [&](Kontorolle role) {
                    const CKonto* konto = getKonto(booking, role);
                    return accounts->contains(konto) ? konto : nullptr;
                };
                CString text = withText ? booking.Buchungstext : CString();
                // Blanks and line ends make no difference: an XML file changes some.
                std::erase_if(text, [](unsigned char character) { return character <= ' '; });
                return std::tuple(getBank(Soll), getBank(Haben), booking.Datum.GetValue(),
                                  ToCents(booking.Betrag_als_Zahl), text);
            };
            std::multimap<decltype(getLooks(CBuchung())), const CBuchung**> before;
            for (auto& booking : there)
                if (booking) before.emplace(getLooks(*booking), &booking);
            for (size_t row = 0; row < m_new.size(); ++row) {
                const size_t i = newestFirst ? m_new.size() - 1 - row : row;
                const auto looks = getLooks(getBooking(m_new[i]));
                if (again[i] || (!withText && !std::get<0>(looks) && !std::get<1>(looks))) continue;
                const auto found = before.find(looks);
                if (found == before.end()) continue;
                again[i] = &getBooking(m_new[i]);
                *found->second = nullptr;
                before.erase(found);
            }
        }
        std::erase(again, nullptr);
        return again;
    }

    // Only now that all numbers are known which rows bring; in the order of the file, wherever they will stand.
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
    std::unordered_map<int, CBuchung*> m_newIds;  // that rows bring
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
