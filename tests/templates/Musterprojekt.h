// The association's books with a group and a templates folder, and a view that selects as the project window does.
#pragma once

#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "platform/UserInterface.h"
#include "templates/COrdner_Muster.h"
#include "tree/Session.h"
#include "util/Guards.h"

class Musterprojekt : public testing::Test, protected Beispielprojekt, TreeView {
protected:
    Musterprojekt() { Document.AddView(*this); }
    ~Musterprojekt() override { Document.RemoveView(*this); }

    CBuchungsgruppe& AddGruppe(CTreeEntry& parent, const CString& name) {
        auto& group = *InsertNew<CBuchungsgruppe>(parent);
        Change(group, [&] { group.Bezeichnung = name; });
        return group;
    }
    CMuster& AddMuster(CTreeEntry& parent, const CString& name, double amount = 0, const CString& soll = {},
                       const CString& haben = {}) {
        auto muster = std::make_unique<CMuster>();
        muster->Bezeichnung = muster->Buchungstext = name;
        muster->Betrag_als_Zahl = amount;
        muster->Konten[Soll].Ref.SetText(soll), muster->Konten[Haben].Ref.SetText(haben);
        return static_cast<CMuster&>(*InsertChild(parent, std::move(muster), {.Index = -1}));
    }
    template <class T>
    T* GetSelected() const {
        return g_Session.SelectedEntry ? g_Session.SelectedEntry->As<T>() : nullptr;
    }

    ScopedValue<Session> m_session{g_Session, Session()};
    ScriptedUser User;
    std::function<void()> Commit;  // what the open form does
    bool Refuses = false;          // whether the open form refuses its input
    std::vector<CString> Selections;
    CBuchungsgruppe& Kasse = AddGruppe(GetBuchungen(), "Kasse");
    COrdner_Muster& Ordner = *InsertNew<COrdner_Muster>(Projekt);

private:
    bool CommitInput() override {
        if (Commit) Commit();
        return !Refuses;
    }
    void OnUpdate(const Hint& hint) override {
        if (hint.What != Hint::Mark) return;
        Selections.push_back(hint.Entry->GetCaption());
        g_Session.SelectedEntry = hint.Entry;
        hint.Entry->OnSelected();
    }
};
