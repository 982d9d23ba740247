// A project from a file that lies beside the tests.
#pragma once

#include <stdexcept>

#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "util/Paths.h"

struct Testprojekt {
    explicit Testprojekt(const CString& file) {
        if (!Document.ReadAsTemplate(GetProgramDirectory() + "tests/" + file)) throw std::logic_error(User.Said.at(0));
    }
    // The first entry of this kind in the tree.
    template <class T>
    T& Get() {
        std::vector<T*> all;
        ForEach<T>(Document.GetRootEntry(), [&](T& entry) { all.push_back(&entry); });
        return *all.at(0);
    }

    ScriptedUser User;
    CTreeDocument Document;
};
