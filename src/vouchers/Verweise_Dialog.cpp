// The forms of a document reference and of a marking.
#include "bookings/Anfragen.h"
#include "controls/CTreeFormView.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Dokumentenverweis.h"
#include "resources/dialogs/Markierung.h"
#include "resources/strings/document_references.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/CDokumentenverweis.h"
#include "vouchers/CMarkierung.h"

namespace {

using namespace Dlg::Dokumentenverweis;

class CDokumentenverweis_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    CDokumentenverweis& GetReference() const { return static_cast<CDokumentenverweis&>(*GetEntry()); }

    void UpdateControls() override {
        Enable({TakeVoucher, ChooseVoucher, Dokument}, !GetReference().IsOfLockedBooking());
    }

    void OnButton(int id) override {
        auto& reference = GetReference();
        reference.RefuseWhenLocked();
        if (id == TakeVoucher) {
            const CString shown = TakeShownBeleg();
            if (shown.empty()) return;
            GetSheet().SetTextNotify(Dokument, reference.GetBelegname(shown));
            StoreOne(Dokument);
            return ShowBelegDocument(shown, &reference);
        }
        UserInterface::FileQuestion question;
        question.Title = LoadStr(Str::ChooseDocumentTitle);
        question.Folder = Ask<CttBelegunterverzeichnis>(reference).Verzeichnis;
        if (const auto path = UserInterface::Current().ChooseFile(question)) {
            GetSheet().SetTextNotify(Dokument, reference.GetBelegname(*path));
            ShowBelegDocument(*path);
        }
    }
};

const RegisterForm<CDokumentenverweis_Dialog> g_reference(CDokumentenverweis::Type, Dlg::Dokumentenverweis::Dialog);
const RegisterForm<> g_marking(CMarkierung::Type, Dlg::Markierung::Dialog);

}  // namespace
