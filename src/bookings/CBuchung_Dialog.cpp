// The form of a booking, with a row for each classification folder of the project.
#include "bookings/Anfragen.h"
#include "bookings/CBuchung.h"
#include "bookings/Kontenwahl_Window.h"
#include "bookings/Nachrichten.h"
#include "classification/ClassRows_Window.h"
#include "controls/Exchange.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "project/Zaehler.h"
#include "resources/dialogs/Buchung.h"
#include "resources/menus.h"
#include "resources/strings/bookings.h"
#include "resources/strings/import.h"
#include "resources/strings/templates.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "vouchers/Beleganzeige.h"

namespace {

using namespace Dlg::Buchung;

constexpr int Percentages[] = {Soll_Split, Haben_Split};                                // by side
constexpr int Accounts[] = {Sollkonto, Habenkonto, Soll_Splitkonto, Haben_Splitkonto};  // by role

const CString FromAbove = "$$";

class CBuchung_Dialog : public FormWithClassRows {
public:
    using FormWithClassRows::FormWithClassRows;

    // The next booking is entered under the same date.
    void OnCommitted() override {
        if (!GetEntry()) return;
        if (auto date = GetBooking().GetDatum(); date.IsValid()) g_Session.g_Buchungsdatum = TruncatedToDay(date);
        m_committed = true;
        ShowNote();
    }

    bool OnCommand(int command) override {
        if (command != Cmd::InsertNextBooking) return false;
        const Unasked unasked;
        if (!Commit()) throw CUserException();
        OnCommitted();
        auto parent = GetBooking().GetParent();
        auto list = GetBooking().GetParentList();
        if (!parent || !list) return true;
        if (LiegtInFixierterGruppe(GetBooking()))
            UserInterface::Current().ShowMessage(LoadStr(Str::GroupIsFixed));
        else if (!parent->IsEditierbar())
            UserInterface::Current().ShowMessage(LoadStr(Str::BookingIsAccepted));
        else
            InsertChild(*parent, *list, std::make_unique<CBuchung>(), {.Select = true});
        return true;
    }
    bool OnUpdateCommandUI(CCmdUI& state) override {
        if (state.m_nID != Cmd::InsertNextBooking) return false;
        state.Enable(GetEntry() && GetBooking().GetParentList());
        return true;
    }

protected:
    CBuchung& GetBooking() const { return static_cast<CBuchung&>(*GetEntry()); }
    bool IsSubordinate() const { return GetEntry() && GetEntry()->FindParent<CBuchung>(); }

    void SetUp() override {
        ShowAccountsWhenPicked(*this, {std::begin(Accounts), std::end(Accounts)});
        for (auto& spec : GetSheet().GetSpecs())
            if (auto edit = GetSheet().GetEdit(spec.Id))
                connect(edit, &QLineEdit::editingFinished, &m_open, [this] { ShowNote(); });
        connect(GetSheet().GetEdit(Dokument), &QLineEdit::editingFinished, &m_open, [this] { ShowTypedVoucher(); });
        Bind<CBuchung>(
            Datum, [](const CBuchung& b) { return b.Datum.IsValid() ? ShowDate(b.Datum) : FromAbove; },
            [](CBuchung& b, const CString& text) {
                b.Datum = text == FromAbove ? COleDateTime::Invalid() : ReadDate(text);
            });
        // A value that is no longer taken over from above starts with what it was until now.
        Bind<CBuchung>(
            ubernehmen, [](const CBuchung& b) { return b.ubernehmen ? "1" : "0"; },
            [](CBuchung& b, const CString& on) {
                const COleDateTime date = b.GetDatum();
                b.ubernehmen = on == "1";
                b.Datum = b.ubernehmen ? COleDateTime::Invalid() : date;
            });
        BindTakeOver(Buchungstext_ubernehmen, &CBuchung::Buchungstext_ubernehmen, &CBuchung::Buchungstext,
                     &CBuchung::GetBuchungstext);
        BindTakeOver(Belegnummer_ubernehmen, &CBuchung::Belegnummer_ubernehmen, &CBuchung::Belegnummer,
                     &CBuchung::GetBelegnummer);
        BindStamp(uberpruft, &CBuchung::uberpruft, uberpruft_am, &CBuchung::uberpruft_am);
        BindStamp(angenommen, &CBuchung::angenommen, angenommen_am, &CBuchung::angenommen_am);
        Bind<CBuchung>(erfasst_am, [](const CBuchung& b) { return ShowDate(b.erfasst_am); });
        AddClassRows(&CBuchung::Klassifizierungen, {.Label = ClassLabel, .Picker = ClassPicker, .Page = 0});
    }

    void BindTakeOver(int box, bool CBuchung::*flag, CString CBuchung::*text, CString (CBuchung::*getText)() const) {
        Bind<CBuchung>(
            box, [flag](const CBuchung& b) { return b.*flag ? "1" : "0"; },
            [=](CBuchung& b, const CString& on) {
                const CString before = (b.*getText)();
                b.*flag = on == "1";
                b.*text = b.*flag ? FromAbove : before;
            });
    }

    void BindStamp(int box, bool CBuchung::*flag, int edit, COleDateTime CBuchung::*date) {
        Bind<CBuchung>(
            box, [flag](const CBuchung& b) { return b.*flag ? "1" : "0"; },
            [flag, date](CBuchung& b, const CString& on) {
                b.*flag = on == "1";
                if (b.*flag) b.*date = GetCurrentTime();
            });
        Bind<CBuchung>(
            edit, [flag, date](const CBuchung& b) { return b.*flag ? ShowDate(b.*date) : CString(); },
            [date](CBuchung& b, const CString& text) { b.*date = ReadDate(text); });
    }

    void UpdateControls() override {
        auto& sheet = GetSheet();
        sheet.Get<CDateEdit>(Datum)->NoDate = IsSubordinate() ? std::optional(FromAbove) : std::nullopt;
        ShowNote();
        ShowFormulaValue();
        sheet.Show({ubernehmen, Buchungstext_ubernehmen, Belegnummer_ubernehmen}, IsSubordinate());
        // Searching changes nothing, so these buttons work in locked bookings too.
        sheet.Enable({FindText, FindNumber, FindAmount}, true);
    }

    // Each of these boxes sets the value of the field beside it, and so replaces what was being typed there.
    void OnEntered(int id) override {
        for (auto [box, edit] : {std::pair<int, int>(ubernehmen, Datum),
                                 {Buchungstext_ubernehmen, Buchungstext},
                                 {Belegnummer_ubernehmen, Belegnummer},
                                 {uberpruft, uberpruft_am},
                                 {angenommen, angenommen_am}}) {
            if (id != box || !GetSheet().IsEntered(edit)) continue;
            GetSheet().SetEntered(edit, false);
            Reload();
        }
    }

    void CheckInput() override {
        auto& sheet = GetSheet();
        if (!sheet.IsChecked(ubernehmen) || !IsSubordinate()) CheckDate();
        auto checkSplit = [&](Kontorolle side, bool account) {
            const bool percentage = GetNumber(Percentages[side]) != 0;
            const bool named = !IsBlank(Accounts[GetSplit(side)]);
            if (account ? percentage && !named : named && !percentage)
                Refuse(Percentages[side], LoadStr(account ? Str::SplitAccountMissing : Str::InvalidSplitPercentage));
        };
        checkSplit(Haben, true);
        checkSplit(Soll, true);
        if (sheet.IsChecked(Formel) && sheet.GetText(SBetrag).empty()) Refuse(SBetrag, LoadStr(Str::FormulaMissing));
        checkSplit(Soll, false);
        checkSplit(Haben, false);
        // At -100 percent, the main part would have to be infinite.
        for (int percentage : Percentages)
            if (GetNumber(percentage) == -100) Refuse(percentage, LoadStr(Str::InvalidSplitPercentage));
    }

    void CheckDate() {
        if (GetSheet().GetText(Datum) == FromAbove) {
            if (!IsSubordinate()) Refuse(Datum, LoadStr(Str::EnteredDateInvalid));
            return;
        }
        if (IsSameDay(GetDate(Datum), CBuchung::GetMarkerDate())) Refuse(Datum, LoadStr(Str::DateMeansNone));
        const COleDateTime date = GetDate(Datum);
        if (IsOutsideRange(date)) {
            if (!AskYesNo(ShowDate(date) + "\n" + LoadStr(Str::AskDateOutsideRange))) {
                GetSheet().Focus(Datum);
                throw CUserException();
            }
            m_outsideAccepted = true;
        }
        if (!date.IsValid()) Refuse(Datum, LoadStr(Str::EnteredDateInvalid));
    }

    void OnButton(int id) override {
        switch (id) {
            case FollowingDay:
                return StepDate(1);
            case PreviousDay:
                return StepDate(-1);
            case NextMonth:
                return StepMonth();
            case Today:
                return SetDate(GetCurrentTime());
            case NewNumber:
                return SetNumber<CttNextBuchungsnummer>();
            case LastNumber:
                return SetNumber<CttCurrentBuchungsnummer>();
            case FindText:
                return Panes::Current().SearchBookings(GetFirstLine());
            case FindNumber:
                return Panes::Current().SearchBookings(GetSheet().GetText(Belegnummer));
            case FindAmount:
                return Panes::Current().SearchBookings(GetSheet().GetEdit(Betrag_als_Zahl)->GetValue());
            case NetToGross:
                return ConvertToGross();
            case ChooseVoucher:
                return ChooseVoucherFile();
            case TakeVoucher:
                return TakeShownVoucher();
        }
    }

private:
    // The findings about the booking as it stands in the form. What is being typed is judged once its field is left,
    // and accounts that a new booking still lacks once the user has handed over its form.
    const CString& GetFindings() {
        const bool begun = GetBooking().IsNewEntry() && !m_committed;
        if (!IsModified() && begun == GetBooking().IsNewEntry()) return m_findings = GetBooking().GetFindings();
        auto& sheet = GetSheet();
        for (auto& spec : sheet.GetSpecs())
            if (sheet.Get(spec.Id)->hasFocus() && sheet.IsEntered(spec.Id)) return m_findings;
        const auto typed = GetPreview();
        typed->SetNewEntry(begun);
        return m_findings = static_cast<CBuchung&>(*typed).GetFindings();
    }

    // Fills the note beside the number, of which only the first line is in sight. Input that will be refused comes
    // first, then a warning about the filter, then the findings, and last why the booking is locked.
    void ShowNote() {
        if (!GetEntry()) return;
        auto& sheet = GetSheet();
        CString text;
        auto add = [&text](const CString& finding) {
            if (!text.Contains(finding)) text += finding.Trimmed() + "\n";
        };
        for (auto& spec : sheet.GetSpecs())
            if (auto edit = sheet.GetEdit(spec.Id); edit && edit->IsDoubtful()) add(edit->GetObjection());
        const auto project = GetBooking().GetRoot().As<CProjekt>();
        if (IsEditable() && !sheet.Get(Datum)->hasFocus() && project && !project->IsInDatumsbereich(GetDate(Datum)))
            add(LoadStr(Str::HintDateOutsideRange));
        else if (IsEditable() && IsHiddenByFilter())
            add(LoadStr(Str::HintHiddenByFilter));
        text = (text + GetFindings()).Trimmed();
        // The note has a quiet colour where nothing is wrong and it only tells why the booking is locked.
        SetBkColor(*sheet.Get(Hinweis), text.empty() ? GetColors().Hover : GetColors().Note);
        text = (text + "\n" + GetBooking().GetSperrgrund()).Trimmed();
        sheet.SetText(Hinweis, text);
        sheet.Show({Hinweis}, !text.empty());
    }

    // The formula's value never goes into the field of the amount, which the formula may read.
    void ShowFormulaValue() {
        if (!GetEntry()) return;
        const auto typed = IsModified() ? GetPreview() : nullptr;
        auto& booking = typed ? static_cast<const CBuchung&>(*typed) : GetBooking();
        CString text;
        if (booking.HatFormel()) {
            const auto amount = booking.TryGetBetrag();
            text = "= " + (amount ? BetragStr(*amount) : CString("?"));
        }
        GetSheet().Get<CFormelEdit>(SBetrag)->ShowResult(text);
    }

    bool IsOutsideRange(const COleDateTime& date) const {
        auto project = GetBooking().GetRoot().As<CProjekt>();
        return !m_outsideAccepted && date.IsValid() && project && !project->CheckEingabedatum(date);
    }

    // Whether the filter hides the booking by its classes: the date has a warning of its own.
    bool IsHiddenByFilter() const {
        auto project = GetBooking().GetRoot().As<CProjekt>();
        const auto typed = IsModified() ? GetPreview() : nullptr;
        auto& booking = typed ? static_cast<const CBuchung&>(*typed) : GetBooking();
        const COleDateTime date = booking.GetDatum();
        return project && date.IsValid() && project->IsInDatumsbereich(date) && !project->IsBuchungImFilter(booking);
    }

    void SetDate(const COleDateTime& date) {
        GetSheet().SetTextNotify(Datum, DateStr(date));
        if (date.IsValid()) g_Session.g_Buchungsdatum = TruncatedToDay(date);
    }

    // A text that is no date stays, to be corrected.
    void StepDate(int days) {
        if (const COleDateTime date = GetDate(Datum) + days; date.IsValid()) SetDate(date);
    }

    // To the same day, or to the last one of a shorter month.
    void StepMonth() {
        const COleDateTime date = GetDate(Datum), first = FirstDayOfNextMonth(date);
        if (first.IsValid()) SetDate(std::min(first + (date.GetDay() - 1), LastDayOfMonth(first)));
    }

    template <class Question>
    void SetNumber() {
        Question question;
        GetBooking().ToTop(question);
        GetSheet().SetTextNotify(Belegnummer, std::to_string(question.Belegnummer));
    }

    CString GetFirstLine() const {
        CString text = GetSheet().GetText(Buchungstext);
        if (auto above = GetBooking().FindParent<CBuchung>()) text.Replace(FromAbove, above->GetBuchungstext());
        return text.substr(0, text.find_first_of("\r\n"));
    }

    void ConvertToGross() {
        Store();
        auto& booking = GetBooking();
        const double percentage = booking.Split[Haben] != 0 ? booking.Split[Haben] : booking.Split[Soll];
        if (percentage == 0) {
            ShowErrorWindow({}, LoadStr(Str::NetToGrossNeedsPercentage));
            throw CUserException();
        }
        GetSheet().SetTextNotify(Betrag_als_Zahl, ShowDouble(booking.Betrag_als_Zahl * (1 + percentage / 100), 2));
        Store();
    }

    void ChooseVoucherFile() {
        // The form of a locked booking is open while that is new.
        GetBooking().RefuseWhenLocked();
        UserInterface::FileQuestion question;
        question.Folder = Ask<CttBelegunterverzeichnis>(GetBooking()).Verzeichnis;
        question.Filters = {LoadStr(Str::VoucherFileFilter), LoadStr(Str::ImportAllFiles)};
        const auto path = UserInterface::Current().ChooseFile(question);
        if (!path || !FileExists(*path)) return;
        GetSheet().SetTextNotify(Dokument, GetBooking().GetBelegname(*path));
        ShowBelegDocument(*path, &GetBooking());
    }

    void ShowTypedVoucher() {
        if (!GetEntry() || !GetSheet().IsEntered(Dokument)) return;
        const auto typed = GetPreview();
        if (const CString path = static_cast<CBuchung&>(*typed).GetBelegpfad();
            !path.empty() && path != GetShownBeleg())
            PostShowDocument(path, &GetBooking());
    }

    void TakeShownVoucher() {
        const CString shown = TakeShownBeleg();
        if (shown.empty()) return;
        GetBooking().RefuseWhenLocked();
        GetSheet().SetTextNotify(Dokument, GetBooking().GetBelegname(shown));
        StoreOne(Dokument);
    }

    bool m_outsideAccepted = false, m_committed = false;
    CString m_findings;
    QObject m_open;  // ends the connections before the edits are destroyed, which lose the caret then
};

const RegisterForm<CBuchung_Dialog> g_form(CBuchung::Type, Dlg::Buchung::Dialog);

}  // namespace
