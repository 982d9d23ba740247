// A small project with entries that have a field of every kind and children of their own kind, for tests of the tree.
#pragma once

#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "tree/ProjectRoot.h"

class CTesteintrag : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    CString Bezeichnung;
    bool Aktiv = false;
    int Anzahl = 0;
    double Betrag = 0;
    COleDateTime Datum = COleDateTime::Null();
    ChildList<CTesteintrag> Eintrage;
};

struct CTestwert {
    static const ValueType Type;
    CString Klasse, Wert;
    int ID = 0;
};

// A kind that comes in two forms, which lie in one list.
class CTestanhang : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Datei; }
    CString Datei;
};

class CTestbild : public CTestanhang {
public:
    static const EntryType Type;
    int Breite = 100;
};

// Takes two kinds that have no common base.
class CTestmappe : public CTreeEntry {
public:
    static const EntryType Type;
    ChildList<CTreeEntry> Inhalt;
};

// With dates that may be missing, a reference, values and sorted children.
class CTestbuchung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Text; }
    bool CanChange() const override { return !gesperrt; }
    bool CanDelete() override { return !gesperrt; }
    COleDateTime Datum = COleDateTime::Invalid();
    CString Text = "neu";
    EntryReference<CTesteintrag> Soll;
    bool gesperrt = false;
    bool uberpruft = false;
    COleDateTime uberpruft_am{2020, 1, 2};
    double Prozent = 0;
    std::vector<CTestwert> Werte;
    ChildList<CTestbuchung> Unterbuchungen;
    ChildList<CTestanhang> Anhange;
};

// The root of a project with bookings.
class CTestbuchhaltung : public ProjectRoot {
public:
    static const EntryType Type;
    CString GetCaption() const override { return "Buchhaltung"; }
    CString Name;
    ChildList<CTesteintrag> Eintrage;
    ChildList<CTestbuchung> Buchungen;
};

class CTestprojekt : public ProjectRoot {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    CString Bezeichnung;
    ChildList<CTesteintrag> Eintrage;

    std::function<void()> WhenChanged = [] {};
    void OnChanged(const CTreeEntry&) override { WhenChanged(); }

    // What the document told the project, in order.
    std::vector<CString> Steps;
    void AfterReading() override { Steps.push_back("read"); }
    void AfterOpening() override { Steps.push_back("opened"); }
    void BeforeSaving() override { Steps.push_back("saving"); }
    void AfterSaving() override { Steps.push_back("saved"); }
};
