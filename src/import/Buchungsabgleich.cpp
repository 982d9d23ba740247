#include "import/Buchungsabgleich.h"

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

std::optional<Kontorolle> GetRolle(const Wert& value) {
    const auto found = std::ranges::find(Kontonummern, std::string_view(value.Property));
    if (found == std::end(Kontonummern)) return {};
    return static_cast<Kontorolle>(found - Kontonummern);
}

bool IsAmountOrAccount(const Wert* value) {
    const auto role = GetRolle(*value);
    return value->Property == "Betrag" || (role && !IsSplit(*role));
}

// Counts the edits of what tells bookings apart.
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
    const auto canBeDate = [&] {
        CBuchung sample;
        value.WriteTo(sample);
        return value.IsReadableIn(sample);
    };
    // Without a date the booking would count nowhere.
    const bool isReadable = name == "Datum" ? canBeDate() : value.IsReadableIn(booking);
    return isReadable ? CString() : LoadStr(Str::ImportValueUnreadable);
}

}  // namespace

CString GetKurztext(const CBuchung& booking) {
    return IntStr(booking.ID) + ", " + DateStr(booking.GetDatum()) + ", " + booking.GetBuchungstextAufgeloest();
}

void Buchungsabgleich::Add(CBuchung& booking, const Zeilenwerte& values, const Importzeile& row, int line) {
    auto edited = values.FindEdited(booking);
    const std::pair distance(CountMarks(edited), edited.size());
    m_rows.emplace(distance, Zeile{&booking, row, line, std::move(edited)});
    ++m_bookings[&booking].Zeilen;
}

int Buchungsabgleich::Run(Zeilenwerte& values, Importbericht& report) {
    std::map<int, const Zeile*> changes;
    for (auto& [distance, row] : m_rows) {
        if (!row.Geandert.empty()) values.Compute(row.Felder);
        try {
            if (!Judge(row, values, report))
                report.Geblieben.emplace(row.Nummer, GetKurztext(*row.Buchung));
            else if (!row.Geandert.empty())
                changes.emplace(row.Nummer, &row);
        } catch (const CException& why) {
            report.Ausgelassen.emplace(row.Nummer, why.what());
        }
    }
    const auto describe = [&](const auto& change) {
        const Zeile& row = *change.second;
        values.Compute(row.Felder);
        CString text = GetKurztext(*row.Buchung) + ":";
        for (const char* before = " "; auto value : row.Geandert) {
            text += before + FormatStr(LoadStr(Str::ImportChange),
                                       {value->Feld.Importname, value->Read(*row.Buchung), *value->Text});
            before = ", ";
        }
        return text;
    };
    const CString count = IntStr(static_cast<int>(changes.size()));
    if (!AskBeforeChanging(changes, FormatStr(LoadStr(Str::ImportChanges), {report.Datei, count}), describe)) {
        for (auto& [line, row] : changes) report.Ausgelassen.emplace(line, GetKurztext(*row->Buchung));
        return 0;
    }
    int changed = 0;
    for (auto& [line, row] : changes) {
        values.Compute(row->Felder);
        // A booking that an earlier row has accepted may lock those below it.
        try {
            changed += ChangeEntry(*row->Buchung, [&] { Write(*row); });
        } catch (const CException& why) {
            report.Ausgelassen.emplace(line, why.what());
        }
    }
    return changed;
}

void Buchungsabgleich::Write(const Zeile& row) {
    CBuchung& booking = *row.Buchung;
    const auto before = booking.Klassifizierungen;
    for (auto value : row.Geandert) {
        if (const auto meant = FindKonten(booking, *value); !meant.empty())
            booking.Konten[*GetRolle(*value)].Link(*meant[0]);
        else
            value->WriteTo(booking);
    }
    // A value that was replaced no longer means the class that it meant.
    bool classified = booking.Klassifizierungen.size() > before.size();
    for (size_t i = 0; i < before.size(); ++i)
        if (auto& value = booking.Klassifizierungen[i]; value.Wert != before[i].Wert) value.ID = 0, classified = true;
    if (classified) booking.ErkenneKlassifizierungen();
}

bool Buchungsabgleich::Judge(Zeile& row, const Zeilenwerte& values, Importbericht& report) {
    CBuchung& booking = *row.Buchung;
    auto& [rows, hasOwn] = m_bookings[&booking];
    const CString id = IntStr(booking.ID);
    auto& edited = row.Geandert;
    const bool isPart = IsPart(booking, rows, values, edited);
    if (isPart && !edited.empty()) throw CException(FormatStr(LoadStr(Str::ImportPart), id));
    const bool isAgain = isPart || std::exchange(hasOwn, true);
    if (edited.empty()) {
        report.Unverandert += isAgain;
        return true;
    }
    // The ID is that of other books, or somebody has copied a row for a new booking.
    if (isAgain || CountMarks(edited) > 2) return false;
    if (!booking.IsEditierbar()) throw CException(FormatStr(LoadStr(Str::ImportBookingLocked), id));
    std::erase_if(edited, [&](auto value) {
        if (FindKonten(booking, *value).size() > 1)
            throw CException(FormatStr(LoadStr(Str::ImportAccountsAlike), *value->Text));
        const CString why = GetObstacle(booking, *value);
        if (!why.empty())
            report.Wirkungslos.emplace(row.Nummer, FormatStr(why, {id, value->Feld.Importname, *value->Text}));
        return !why.empty();
    });
    return true;
}

std::vector<CKonto*> Buchungsabgleich::FindKonten(const CBuchung& booking, const Wert& value) {
    if (!GetRolle(value)) return {};
    if (m_accounts.empty())
        ForEach<CKonto>(booking.GetDocument()->GetRootEntry(), [&](CKonto& konto) {
            if (const CString written = konto.GetExterneIdOderId(); !written.empty())
                m_accounts.emplace(WithoutZeros(written), &konto);
        });
    const CString number = value.Text->Trimmed();
    std::vector<CKonto*> found, alike;
    for (auto [at, end] = m_accounts.equal_range(WithoutZeros(number)); at != end; ++at)
        (at->second->GetExterneIdOderId() == number ? found : alike).push_back(at->second);
    return found.empty() ? alike : found;
}
