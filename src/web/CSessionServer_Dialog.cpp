// The forms of the web server, its users and its sessions.
#include "controls/CPasswordEdit.h"
#include "controls/CTreeFormView.h"
#include "controls/Exchange.h"
#include "resources/dialogs/SessionServer.h"
#include "resources/dialogs/WebSession.h"
#include "resources/dialogs/WebSessions.h"
#include "resources/dialogs/WebUser.h"
#include "resources/dialogs/WebUsers.h"
#include "tree/CTreeDocument.h"
#include "web/CSessionServer.h"

namespace {

class CWebUser_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        Bind<CWebUser>(
            Dlg::WebUser::Passwort,
            [](const CWebUser& user) { return user.Passwort.empty() ? "" : CPasswordEdit::StandIn; },
            [this](CWebUser& user, const CString& text) {
                // A hash takes too long for the preview that is made at every key.
                if (&user == GetEntry()) user.SetPasswort(text);
            });
        Bind<CWebUser>(
            Dlg::WebUser::Automatisch_ausloggen,
            [](const CWebUser& user) { return ReadTime(user.Automatisch_ausloggen, user.Automatisch_ausloggen); },
            [](CWebUser& user, const CString& text) { user.Automatisch_ausloggen = text; });
    }
};

class CWebSession_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        // Shows the name as it is stored: looked up by its first word, a deleted "anna2 b" would be shown as the user
        // "anna2".
        Bind<CWebSession>(
            Dlg::WebSession::Benutzer, [](const CWebSession& session) { return session.Benutzer.GetText(); },
            [](CWebSession& session, const CString& text) { session.Benutzer.SetText(text); });
        GetSheet().Get<ReferencePicker>(Dlg::WebSession::Benutzer)->SetChoices([this] {
            auto document = GetEntry() ? GetEntry()->GetDocument() : nullptr;
            auto names = document ? document->GetNames(CWebUser::Type) : std::vector<CString>();
            std::ranges::stable_sort(names, {}, [](const CString& name) { return name.Trimmed().Upper(); });
            return names;
        });
    }
};

const RegisterForm<> g_server(CSessionServer::Type, Dlg::SessionServer::Dialog);
const RegisterForm<> g_users(CWebUsers::Type, Dlg::WebUsers::Dialog);
const RegisterForm<CWebUser_Dialog> g_user(CWebUser::Type, Dlg::WebUser::Dialog);
const RegisterForm<> g_sessions(CWebSessions::Type, Dlg::WebSessions::Dialog);
const RegisterForm<CWebSession_Dialog> g_session(CWebSession::Type, Dlg::WebSession::Dialog);

}  // namespace
