// A small project with entries that have a field of every kind and children of their own kind, for tests of the tree.
#pragma once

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

class CTestprojekt : public ProjectRoot {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    CString Bezeichnung;
    ChildList<CTesteintrag> Eintrage;

    // What the document told it, in order.
    std::vector<CString> Steps;
    void AfterReading() override { Steps.push_back("read"); }
    void AfterOpening() override { Steps.push_back("opened"); }
    void BeforeSaving() override { Steps.push_back("saving"); }
    void AfterSaving() override { Steps.push_back("saved"); }
};
