// The project of Brief.xpek: a report and a layout in its reports folder.
#pragma once

#include <stdexcept>

#include "forms/CFormularlayout.h"
#include "forms/Formularelemente.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "util/Paths.h"

struct Briefprojekt {
    Briefprojekt() {
        if (!Document.ReadAsTemplate(GetProgramDirectory() + "tests/forms/Brief.xpek"))
            throw std::logic_error(User.Said.at(0));
    }
    // The first one in the tree.
    template <class T>
    T& Get() {
        std::vector<T*> all;
        ForEach<T>(Document.GetRootEntry(), [&](T& entry) { all.push_back(&entry); });
        return *all.at(0);
    }

    ScriptedUser User;
    CTreeDocument Document;
};
