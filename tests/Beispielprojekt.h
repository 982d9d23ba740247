// The books of a small association, with balances that can be worked out by hand: 30 accounts in three levels, two
// classification folders, and bookings before, in and after 2024.
#pragma once

#include "bookings/Books.h"

class Beispielprojekt : public Books {
public:
    Beispielprojekt() {
        AddKonten();
        AddKlassen("Bereich", {"Verein", "Jugend"});
        AddKlassen("Kostenstelle", {"Halle", "Platz"});
        Book({2023, 12, 31}, "1000", "1200 Bank", "9000 Eröffnung");
        Book({2023, 12, 31}, "200", "1600", "9000");
        Book({2024, 1, 15}, "240", "1200 Bank", "8010 Erwachsene", "Verein");
        Book({2024, 1, 20}, "60", "1600 Kasse", "8020 Jugend", "Jugend");
        Book({2024, 2, 1}, "350", "4210 Miete", "1200 Bank", "Verein");
        auto& paper = Book({2024, 2, 10}, "119", "4930 Bürobedarf", "1600 Kasse", "Jugend");
        Change(paper, [&] { paper.Split[Soll] = 19, paper.SetKonto(SollSplit, "1576 Vorsteuer"); });
        Book({2024, 3, 1}, "100", "1210 Sparkonto", "1200 Bank");
        Book({2025, 1, 15}, "50", "4910 Porto", "1600 Kasse");
    }

    CBuchung& Book(const COleDateTime& date, const CString& amount, const CString& soll, const CString& haben,
                   const CString& bereich = {}) {
        auto& booking = AddBuchung(GetBuchungen(), date, amount, soll, haben);
        if (!bereich.empty()) Change(booking, [&] { booking.Klassifizierungen = {{"Bereich", bereich}}; });
        return booking;
    }
    void SetDatumsbereich(const COleDateTime& from, const COleDateTime& to) {
        ChangeEntry(Projekt, [&] { Projekt.Datumsbereich = true, Projekt.min__Datum = from, Projekt.max__Datum = to; });
    }
    // Finds the account by its number or, if it has none, by its name.
    CKonto& Konto(const CString& name) { return *GetKonto(name); }

    // "old balance, debit, credit" of an account with all below it, in whole amounts where they are.
    std::string Salden(const CKonto& konto) {
        Projekt.UpdateFilter();
        auto [old, movement] = GetBuch().GetSalden(konto);
        std::string text;
        for (int64_t cents : {old.GetSaldo(), movement.Soll, movement.Haben}) {
            text += (text.empty() ? "" : ", ") + std::to_string(cents / 100);
            if (cents % 100) text += "." + std::to_string(std::abs(cents % 100));
        }
        return text;
    }

private:
    void AddKonten() {
        struct Line {
            int Level;
            const char *ID, *Bezeichnung;
        };
        static constexpr Line lines[] = {
            {0, "", "Bestand"},        {1, "1000", "Geld"},        {2, "1200", "Bank"},
            {2, "1210", "Sparkonto"},  {2, "1600", "Kasse"},       {1, "1400", "Forderungen"},
            {2, "1410", "Mitglieder"}, {2, "1420", "Sonstige"},    {2, "1576", "Vorsteuer"},
            {1, "1700", "Schulden"},   {2, "1710", "Lieferanten"}, {2, "1776", "Umsatzsteuer"},
            {2, "1790", "Darlehen"},   {0, "", "Aufwand"},         {1, "4200", "Räume"},
            {2, "4210", "Miete"},      {2, "4240", "Strom"},       {1, "4900", "Verwaltung"},
            {2, "4910", "Porto"},      {2, "4930", "Bürobedarf"},  {2, "4970", "Bankgebühren"},
            {0, "", "Ertrag"},         {1, "8000", "Beiträge"},    {2, "8010", "Erwachsene"},
            {2, "8020", "Jugend"},     {1, "8100", "Feste"},       {2, "8110", "Eintritt"},
            {2, "8120", "Getränke"},   {0, "9000", "Eröffnung"},   {0, "9100", "Durchlaufend"},
        };
        std::vector<CTreeEntry*> above = {&GetKonten()};
        for (auto& line : lines) {
            above.resize(static_cast<size_t>(line.Level) + 1);
            above.push_back(&AddKonto(*above.back(), line.ID, line.Bezeichnung));
        }
    }
    void AddKlassen(const CString& name, const std::vector<CString>& classes) {
        auto& folder = *InsertNew<COrdner_Klassifizierung>(Projekt, {.Index = -1});
        ChangeEntry(folder, [&] { folder.Bezeichnung = name; });
        for (auto& title : classes) {
            auto& klasse = *InsertNew<CKlassifizierung>(folder, {.Index = -1});
            ChangeEntry(klasse, [&] { klasse.Bezeichnung = title; });
        }
    }
};
