// The project of Webserver.xpek: a server with the user "kasse", whose password is "geheim", and a session.
#pragma once

#include <crypt.h>

#include "Testprojekt.h"
#include "web/CSessionServer.h"

struct Webprojekt : Testprojekt {
    Webprojekt() : Testprojekt("web/Webserver.xpek") {}

    static bool HasPassword(const CWebUser& user, const std::string& utf8) {
        return user.Passwort.starts_with("$y$") && user.Passwort == crypt(utf8.c_str(), user.Passwort.c_str());
    }

    CSessionServer& Server = Get<CSessionServer>();
    CWebUsers& Users = Get<CWebUsers>();
    CWebUser& Kasse = Get<CWebUser>();
    CWebSessions& Sessions = Get<CWebSessions>();
    CWebSession& Session = Get<CWebSession>();
};
