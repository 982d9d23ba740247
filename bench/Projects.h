// A project with any number of bookings: a chart of 1,000 accounts in three levels, and bookings over ten years in
// groups of a thousand. One booking in ten is split, and one in ten lies below another, from which it takes date and
// amount. On request, one in five has a re-posting.
#pragma once

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Hauptbuch.h"
#include "classification/COrdner_Klassifizierung.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"

template <class T>
T& Append(CTreeEntry& parent, ChildList<T>& list) {
    list.Attach(parent, list.GetCount(), std::make_unique<T>());
    return *list.Last();
}

enum class Umbuchungen { Without, With };

inline std::unique_ptr<CTreeDocument> MakeProject(int64_t bookings, Umbuchungen umbuchungen = Umbuchungen::Without) {
    auto root = std::make_unique<CProjekt>();
    std::vector<CString> accounts;
    auto name = [&](CKonto& konto) {
        konto.ID = std::to_string(1000 + accounts.size());
        konto.Bezeichnung = "Erlöse Nr. " + konto.ID;
        accounts.push_back(konto.GetCaption());
    };
    auto& chart = Append(*root, root->Ordner_Konten);
    for (int i = 0; i < 10; ++i) {
        auto& top = Append(chart, chart.Konten);
        name(top);
        for (int j = 0; j < 9; ++j) {
            auto& middle = Append(top, top.Konten);
            name(middle);
            for (int k = 0; k < 10; ++k) name(Append(middle, middle.Konten));
        }
    }

    auto& region = Append(*root, root->Ordner_Klassifizierung);
    region.Bezeichnung = "Region";
    for (const char* name : {"Nord", "Süd"}) {
        auto& klasse = Append(region, region.Klassifizierungen);
        klasse.ID = std::to_string(region.Klassifizierungen.GetCount()), klasse.Bezeichnung = name;
    }

    auto& folder = Append(*root, root->Ordner_Buchungen);
    for (int i = 0; i < bookings; ++i) {
        if (i % 1000 == 0) Append(folder, folder.Buchungsgruppen).Bezeichnung = "Gruppe " + std::to_string(i / 1000);
        auto& group = *folder.Buchungsgruppen.Last();
        bool below = i % 10 == 1;
        auto& booking = below ? Append(*group.Buchungen.Last(), group.Buchungen.Last()->Unterbuchungen)
                              : Append(group, group.Buchungen);
        booking.ID = i + 1;
        booking.Datum = COleDateTime(2015 + i % 10, 1 + i % 12, 1 + i % 28);
        booking.ubernehmen = below;
        booking.Buchungstext = "Rechnung Nr. " + std::to_string(i) + " vom Händler an der Ecke";
        booking.Belegnummer = std::to_string(i);
        booking.Betrag_als_Zahl = i * 0.01;
        booking.Formel = below;
        if (below) booking.SBetrag = "$*0.5";
        auto account = [&](int n) { return accounts[static_cast<size_t>(n) % accounts.size()]; };
        booking.SetKonto(Soll, account(i * 7));
        booking.SetKonto(Haben, account(i % 5 ? i * 13 : 0));
        if (i % 10 == 2) booking.SetKonto(SollSplit, account(576)), booking.Split[Soll] = 19;
        booking.Klassifizierungen = {{"Region", i % 2 ? "1 Nord" : "2 Süd"}};
        if (umbuchungen == Umbuchungen::Without || i % 5) continue;
        auto tax = std::make_unique<CUmbuchung__prozentual_>();
        tax->Bezeichnung = "Vorsteuer", tax->Prozentsatz = 19;
        tax->Konten[Soll].Ref.SetText(account(576));
        tax->Konten[Haben] = booking.Konten[Soll];
        booking.AbhaengigeBuchungen.Attach(booking, 0, std::move(tax));
    }
    auto project = std::make_unique<CTreeDocument>();
    project->SetRootEntry(std::move(root));
    project->GetRoot<CProjekt>().UpdateFilter();
    return project;
}

// Moves all bookings into the first group.
inline CBuchungsgruppe& GatherBookings(CTreeDocument& document) {
    auto& groups = document.GetRoot<CProjekt>().Ordner_Buchungen.First()->Buchungsgruppen;
    std::vector<CTreeEntry*> bookings;
    for (auto& group : groups)
        for (auto& booking : group.Buchungen) bookings.push_back(&booking);
    MoveEntries(bookings, groups[0], *CBuchungsgruppe::Type.GetListFor(CBuchung::Type), -1);
    return groups[0];
}

inline int64_t AddAllBalances(CTreeDocument& document) {
    int64_t sum = 0;
    auto& ledger = Hauptbuch::Get(document);
    for (auto konto : document.GetNamedEntries(CKonto::Type))
        sum += ledger.GetSalden(*static_cast<CKonto*>(konto)).GetNeu();
    return sum;
}
