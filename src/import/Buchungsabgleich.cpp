#include "import/Buchungsabgleich.h"

#include <ranges>

#include "bookings/Buchungsexport.h"
#include "platform/UserInterface.h"
#include "resources/strings/import.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

using Wert = Zeilenwerte::Wert;

constexpr std::string_view Kontonummern[] = {"Soll Kontonummer", "Haben Kontonummer", "Soll Split Kontonummer",
                                             "Haben Split Kontonummer"};

// So many are shown before they are made, each with so much of its text.
constexpr size_t NamedChanges = 5, ShownLength = 200;

std::optional<Kontorolle> GetRolle(const Wert& value) {
    const auto found = std::ranges::find(Kontonummern, std::string_view(value.Property));
    if (found == std::end(Kontonummern)) return {};
    return static_cast<Kontorolle>(found - Kontonummern);
}

bool IsAmountOrAccount(const Wert* value) {
    const auto role = GetRolle(*value);
    return value->Property == "Betrag" || (role && !IsSplit(*role));
}

// What tells bookings apart.
auto CountMarks(const std::vector<const Wert*>& edited) {
    return std::ranges::count_if(edited, [](auto value) {
        return IsAmountOrAccount(value) || value->Property == "Datum" || value->Property == "Buchungstext";
    });
}

// Amount and accounts tell the rows of one booking apart, and only where those agree the other columns do.
auto GetDistance(const std::vector<const Wert*>& edited) {
    return std::pair(std::ranges::count_if(edited, IsAmountOrAccount), edited.size());
}

// Whether an export has written the row for a re-posting or a split part, or for what those leave. What was edited is
// then counted against that.
bool IsPart(CBuchung& booking, int rows, const Zeilenwerte& values, std::vector<const Wert*>& edited) {
    if (edited.empty()) return false;
    auto least = GetDistance(edited);
    const bool otherAmount = std::ranges::any_of(edited, [](auto value) { return value->Property == "Betrag"; });
    const auto all = [](const CBuchung&) { return true; };
    // The filter may have been another one on the day of the export.
    const ScopedValue shown(booking.IstImFilter, true);
    int whole = 0;
    WriteExportzeilen(booking, false, all, [&](const CBuchung&) { ++whole; });
    bool part = false;
    WriteExportzeilen(booking, true, all, [&](const CBuchung& row) {
        if (&row == &booking) return;
        auto ofRow = values.FindEdited(row);
        const auto distance = GetDistance(ofRow);
        // Was it edited in the row of the booking or of what its parts leave? Only the number of rows tells.
        const bool undecided = otherAmount && row.Betrag_als_Zahl != booking.GetBetrag() && !part && rows > whole;
        if (distance > least || (distance == least && !undecided)) return;
        least = distance, edited = std::move(ofRow), part = true;
    });
    return part;
}

// Why the edit would not show, or would lose a value; empty when it can be taken over.
CString GetObstacle(const CBuchung& booking, const Wert& value) {
    const CString& name = value.Property;
    if (name == "Betrag" && booking.HatFormel()) return LoadStr(Str::ImportAmountByFormula);
    if (booking.IstUntergeordnet() &&
        ((name == "Datum" && booking.ubernehmen) || (name == "Buchungstext" && booking.Buchungstext_ubernehmen) ||
         (name == "Belegnummer" && booking.Belegnummer_ubernehmen)))
        return LoadStr(Str::ImportTakenFromAbove);
    // Without a date it would count nowhere.
    return value.IsReadable() ? CString() : LoadStr(Str::ImportValueUnreadable);
}

}  // namespace

void Buchungsabgleich::Add(CBuchung& booking, const Zeilenwerte& values, const Importzeile& row, int line) {
    auto edited = values.FindEdited(booking);
    const std::pair distance(CountMarks(edited), edited.size());
    m_rows.emplace(distance, Zeile{&booking, row, line, std::move(edited)});
    ++m_bookings[&booking].Zeilen;
}

int Buchungsabgleich::Run(Zeilenwerte& values, Importbericht& report) {
    Aenderungen changes;
    for (auto& [distance, row] : m_rows) {
        values.Compute(row.Felder);
        try {
            if (auto change = Judge(row, values, report); !change.Schritte.empty())
                changes.emplace(row.Nummer, std::move(change));
        } catch (const CException& why) {
            report.Ausgelassen.emplace(row.Nummer, why.what());
        }
    }
    if (!changes.empty() && !IsWanted(changes)) {
        report.Abgelehnt = static_cast<int>(changes.size());
        return 0;
    }
    int changed = 0;
    for (auto& [line, change] : changes) {
        // A booking that an earlier row has accepted may lock those below it.
        try {
            changed += ChangeEntry(*change.Buchung, [&] { Write(*change.Buchung, change.Schritte); });
        } catch (const CException& why) {
            report.Ausgelassen.emplace(line, why.what());
        }
    }
    return changed;
}

// Nothing takes it back.
bool Buchungsabgleich::IsWanted(const Aenderungen& changes) {
    CString text = FormatStr(LoadStr(Str::ImportChanges), IntStr(static_cast<int>(changes.size()))) + "\n";
    for (auto& [line, change] : changes | std::views::take(NamedChanges))
        text += "\n" + change.Text.substr(0, ShownLength);
    if (changes.size() > NamedChanges) text += "\n...";
    // Reading may have taken a while.
    const Unasked unasked;
    return UserInterface::Current().Ask(text, UserInterface::Buttons::NoYes) == UserInterface::Answer::Yes;
}

void Buchungsabgleich::Write(CBuchung& booking, const std::vector<Schritt>& steps) {
    const auto before = booking.Klassifizierungen;
    for (auto& step : steps) step(booking);
    // A value that was replaced no longer means the class that it meant.
    bool classified = booking.Klassifizierungen.size() > before.size();
    for (size_t i = 0; i < before.size(); ++i)
        if (auto& value = booking.Klassifizierungen[i]; value.Wert != before[i].Wert) value.ID = 0, classified = true;
    if (classified) booking.ErkenneKlassifizierungen();
}

Buchungsabgleich::Aenderung Buchungsabgleich::Judge(Zeile& row, const Zeilenwerte& values, Importbericht& report) {
    CBuchung& booking = *row.Buchung;
    auto& [rows, hasOwn] = m_bookings[&booking];
    const CString id = IntStr(booking.ID);
    auto& edited = row.Geandert;
    const bool isPart = IsPart(booking, rows, values, edited);
    if (isPart && !edited.empty()) throw CException(FormatStr(LoadStr(Str::ImportPart), id));
    const bool isAgain = isPart || std::exchange(hasOwn, true);
    if (edited.empty()) {
        report.Unverandert += isAgain;
        return {};
    }
    // Somebody has copied a row for a new booking.
    if (isAgain) throw CException(FormatStr(LoadStr(Str::ImportIdAgain), id));
    if (CountMarks(edited) > 2) throw CException(FormatStr(LoadStr(Str::ImportIdElsewhere), id));
    if (!booking.IsEditierbar()) throw CException(FormatStr(LoadStr(Str::ImportBookingLocked), id));
    Aenderung change{
        &booking, {}, id + ", " + DateStr(booking.GetDatum()) + ", " + booking.GetBuchungstextAufgeloest() + ":"};
    for (auto value : edited) {
        if (const CString why = GetObstacle(booking, *value); !why.empty()) {
            report.Wirkungslos.emplace(row.Nummer, FormatStr(why, {id, value->Feld.Importname, *value->Text}));
            continue;
        }
        change.Text +=
            (change.Schritte.empty() ? " " : ", ") +
            FormatStr(LoadStr(Str::ImportChange), {value->Feld.Importname, value->Read(booking), *value->Text});
        change.Schritte.push_back(GetSchritt(booking, *value));
    }
    return change;
}

Buchungsabgleich::Schritt Buchungsabgleich::GetSchritt(const CBuchung& booking, const Wert& value) {
    if (const auto role = GetRolle(value)) {
        const auto meant = FindKonten(booking, value.Text->Trimmed());
        if (meant.size() > 1) throw CException(FormatStr(LoadStr(Str::ImportAccountsAlike), *value.Text));
        if (!meant.empty()) return [role, konto = meant[0]](CBuchung& b) { b.Konten[*role].Link(*konto); };
    }
    return [value = value](CBuchung& b) { value.WriteTo(b); };
}

std::vector<CKonto*> Buchungsabgleich::FindKonten(const CBuchung& booking, const CString& number) {
    if (m_accounts.empty())
        ForEach<CKonto>(booking.GetDocument()->GetRootEntry(), [&](CKonto& konto) {
            if (const CString written = konto.GetExterneIdOderId(); !written.empty())
                m_accounts.emplace(WithoutZeros(written), &konto);
        });
    std::vector<CKonto*> found, alike;
    for (auto [at, end] = m_accounts.equal_range(WithoutZeros(number)); at != end; ++at)
        (at->second->GetExterneIdOderId() == number ? found : alike).push_back(at->second);
    return found.empty() ? alike : found;
}
