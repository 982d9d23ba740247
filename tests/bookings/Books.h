// A project with a few accounts, and short ways to put bookings into it.
#pragma once

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Hauptbuch.h"
#include "classification/COrdner_Klassifizierung.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "project/CProjekt.h"
#include "tree/Changes.h"

class Books {
public:
    Books() {
        if (Projekt.Ordner_Konten.IsEmpty()) InsertNew<COrdner_Konten>(Projekt);
        if (Projekt.Ordner_Buchungen.IsEmpty()) InsertNew<COrdner_Buchungen>(Projekt);
    }

    // The frame can take the document over.
    std::unique_ptr<CTreeDocument> Owned = std::make_unique<CTreeDocument>();
    CTreeDocument& Document = *Owned;
    CProjekt& Projekt = Document.GetRoot<CProjekt>();
    COrdner_Konten& GetKonten() { return *Projekt.Ordner_Konten.First(); }
    COrdner_Buchungen& GetBuchungen() { return *Projekt.Ordner_Buchungen.First(); }

    CKonto& AddKonto(CTreeEntry& parent, const CString& id, const CString& name) {
        auto konto = std::make_unique<CKonto>();
        konto->ID = id, konto->Bezeichnung = name;
        return static_cast<CKonto&>(*InsertChild(parent, std::move(konto), {.Index = -1}));
    }
    // The amount is a number or a formula.
    CBuchung& AddBuchung(CTreeEntry& parent, const COleDateTime& date, const CString& amount, const CString& soll,
                         const CString& haben) {
        auto booking = std::make_unique<CBuchung>();
        booking->Datum = date;
        SetBetrag(*booking, amount);
        booking->SetKonto(Soll, soll), booking->SetKonto(Haben, haben);
        return static_cast<CBuchung&>(*InsertChild(parent, std::move(booking), {.Index = -1}));
    }
    static CUmbuchung__prozentual_& AddUmbuchung(CTreeEntry& parent, double percentage, const CString& soll,
                                                 const CString& haben) {
        auto umbuchung = std::make_unique<CUmbuchung__prozentual_>();
        umbuchung->Bezeichnung = "Steuer", umbuchung->Prozentsatz = percentage;
        umbuchung->Konten[Soll].Ref.SetText(soll), umbuchung->Konten[Haben].Ref.SetText(haben);
        return static_cast<CUmbuchung__prozentual_&>(*InsertChild(parent, std::move(umbuchung), {.Index = -1}));
    }
    static void SetBetrag(CBuchung& booking, const CString& amount) {
        booking.Formel = amount.find_first_not_of("0123456789.-") != CString::npos;
        booking.SBetrag = amount;
        booking.Betrag_als_Zahl = booking.Formel ? 0 : std::stod(amount);
    }
    static void Change(CTreeEntry& entry, const std::function<void()>& write) {
        ChangeEntry(entry, write, {.Ask = Asked::Nobody});
    }

    CKonto* GetKonto(const CString& id) { return Document.FindByName<CKonto>(Projekt, id); }
    Hauptbuch& GetBuch() { return Hauptbuch::Get(Document); }
};
