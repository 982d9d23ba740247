// The form of a booking, with a row for each classification folder of the project.
#include "bookings/Anfragen.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeFormView.h"
#include "controls/Exchange.h"
#include "controls/QtText.h"
#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/CFilename.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace {

enum : int { Hinweis = 5516, Datum = 5551, NextDay_ = 5540, PreviousDay = 5520, NextMonth = 5530, Today = 5531 };
enum : int { InheritsDate = 5517, Text = 5549, InheritsText = 5511, Number = 5547, InheritsNumber = 5512 };
enum : int { NewNumber = 5524, LastNumber = 5523, Amount = 5515, NetToGross = 5513, IsFormula = 5522, Formula = 5521 };
enum : int { FindText = 5518, FindNumber = 5519, FindAmount = 5514 };
enum : int { Reviewed = 5509, ReviewedOn = 5508, Accepted = 5506, AcceptedOn = 5505, CreatedOn = 5501 };
enum : int { Voucher = 5528, ChooseVoucher = 5525, TakeVoucher = 5526 };
constexpr int Percentages[] = {5532, 5533};           // by side
constexpr int Accounts[] = {5544, 5542, 5537, 5534};  // by role
// Of the first classification folder's row; those of the next are two higher.
enum : int { ClassLabel = 3133, ClassPicker = 3334 };
constexpr int MostClassRows = 16;
constexpr int InsertNext = 113;

const CString FromAbove = "$$";

CString GetClass(const CBuchung& booking, const CString& folder) {
    auto value = booking.FindKlassifizierung(folder);
    return value ? value->Wert : CString();
}

void SetClass(CBuchung& booking, COrdner_Klassifizierung& folder, const CString& title) {
    auto& values = booking.Klassifizierungen;
    auto value = std::find_if(values.begin(), values.end(), [&](auto& v) { return v.Klasse == folder.Bezeichnung; });
    if (title.empty()) {
        if (value != values.end()) values.erase(value);
        return;
    }
    if (value == values.end()) value = values.insert(values.end(), CBuchungsklassifizierung{folder.Bezeichnung, {}, 0});
    value->Wert = title;
    auto found = folder.FindKlassifizierung(title);
    value->ID = found ? found->GetId() : 0;
}

class CBuchung_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;
    ~CBuchung_Dialog() override { qApp->removeEventFilter(this); }

    // The next booking is entered under the same date.
    void OnCommitted() override {
        if (!GetEntry()) return;
        if (auto date = GetBooking().GetDatum(); date.IsValid()) g_Session.g_Buchungsdatum = TruncatedToDay(date);
    }

    bool OnCommand(int command) override {
        if (command != InsertNext) return false;
        if (!Commit()) throw CUserException();
        OnCommitted();
        auto parent = GetBooking().GetParent();
        auto list = GetBooking().GetParentList();
        auto group = parent ? parent->As<CBuchungsgruppe>() : nullptr;
        if (parent && list && parent->IsEditierbar() && !(group && group->IstFixiert()))
            InsertChild(*parent, *list, std::make_unique<CBuchung>(), {.Select = true});
        return true;
    }
    bool OnUpdateCommandUI(CCmdUI& state) override {
        if (state.m_nID != InsertNext) return false;
        state.Enable(GetEntry() && GetBooking().GetParentList());
        return true;
    }

protected:
    CBuchung& GetBooking() const { return static_cast<CBuchung&>(*GetEntry()); }
    bool IsSubordinate() const { return GetEntry() && GetEntry()->FindParent<CBuchung>(); }
    COleDateTime GetTypedDate() const { return ReadDate(GetSheet().GetText(Datum)); }

    void SetUp() override {
        qApp->installEventFilter(this);
        // There is room for three lines, and there may be more findings.
        Bind<CBuchung>(Hinweis, [](const CBuchung& b) {
            CString text = b.Info.Trimmed();
            text.Replace("\n", " / ");
            return text;
        });
        GetSheet().Get<CDateEdit>(Datum)->NoDate = FromAbove;
        Bind<CBuchung>(
            Datum, [](const CBuchung& b) { return b.Datum.IsValid() ? ShowDate(b.Datum) : FromAbove; },
            [](CBuchung& b, const CString& text) {
                b.Datum = text == FromAbove ? COleDateTime::Invalid() : ReadDate(text);
            });
        // What is no longer taken over starts with what it was until now.
        Bind<CBuchung>(
            InheritsDate, [](const CBuchung& b) { return b.ubernehmen ? "1" : "0"; },
            [](CBuchung& b, const CString& on) {
                const COleDateTime date = b.GetDatum();
                b.ubernehmen = on == "1";
                b.Datum = b.ubernehmen ? COleDateTime::Invalid() : date;
            });
        Bind<CBuchung>(
            InheritsText, [](const CBuchung& b) { return b.Buchungstext_ubernehmen ? "1" : "0"; },
            [](CBuchung& b, const CString& on) {
                const CString text = b.GetBuchungstext();
                b.Buchungstext_ubernehmen = on == "1";
                b.Buchungstext = b.Buchungstext_ubernehmen ? FromAbove : text;
            });
        Bind<CBuchung>(
            InheritsNumber, [](const CBuchung& b) { return b.Belegnummer_ubernehmen ? "1" : "0"; },
            [](CBuchung& b, const CString& on) {
                const CString number = b.GetBelegnummer();
                b.Belegnummer_ubernehmen = on == "1";
                b.Belegnummer = b.Belegnummer_ubernehmen ? FromAbove : number;
            });
        BindStamp(Reviewed, &CBuchung::uberpruft, ReviewedOn, &CBuchung::uberpruft_am);
        BindStamp(Accepted, &CBuchung::angenommen, AcceptedOn, &CBuchung::angenommen_am);
        Bind<CBuchung>(CreatedOn, [](const CBuchung& b) { return ShowDate(b.erfasst_am); });
        AddClassRows();
    }

    void BindStamp(int box, bool CBuchung::*flag, int edit, COleDateTime CBuchung::*date) {
        Bind<CBuchung>(
            box, [flag](const CBuchung& b) { return b.*flag ? "1" : "0"; },
            [flag, date](CBuchung& b, const CString& on) {
                b.*flag = on == "1";
                if (b.*flag) b.*date = GetCurrentTime();
            });
        Bind<CBuchung>(
            edit, [date](const CBuchung& b) { return ShowDate(b.*date); },
            [date](CBuchung& b, const CString& text) { b.*date = ReadDate(text); });
    }

    void AddClassRows() {
        auto project = GetBooking().GetDocument() ? GetBooking().GetDocument()->GetRootEntry().As<CProjekt>() : nullptr;
        if (!project) return;
        int row = 0;
        for (auto& folder : project->Ordner_Klassifizierung) {
            if (row == MostClassRows) break;
            const int id = 2 * row++, top = GetSheet().GetBottom(0) + 3;
            const WeakEntry<COrdner_Klassifizierung> handle(&folder);
            GetSheet().Add({.Id = ClassLabel + id,
                            .Kind = "label",
                            .Text = folder.Bezeichnung + ":",
                            .Place = {{12, top, 76, 13}}},
                           0);
            GetSheet().Add({.Id = ClassPicker + id,
                            .Kind = "list",
                            .Place = {{108, top, 252, 13}, true},
                            .Choices = [handle] { return handle ? handle->GetTitles() : std::vector<CString>(); },
                            .Completion = [handle](auto& text) { return handle ? handle->CompleteTitle(text) : text; }},
                           0);
            Bind<CBuchung>(
                ClassPicker + id,
                [handle](const CBuchung& b) { return handle ? GetClass(b, handle->Bezeichnung) : CString(); },
                [handle](CBuchung& b, const CString& title) {
                    if (handle) SetClass(b, *handle, handle->CompleteTitle(title));
                });
            WaitForCommit(ClassPicker + id);
        }
    }

    void UpdateControls() override {
        auto& sheet = GetSheet();
        const bool subordinate = IsSubordinate();
        auto inherits = [&](int box) { return subordinate && sheet.IsChecked(box); };
        sheet.Show({Hinweis}, !sheet.GetText(Hinweis).empty());
        // For a window too narrow for all of them.
        if (GetEntry()) sheet.Get(Hinweis)->setToolTip(ToQt(GetBooking().Info.Trimmed()));
        sheet.Show({InheritsDate, InheritsText, InheritsNumber}, subordinate);
        Enable({Datum, NextDay_, PreviousDay, NextMonth, Today}, !inherits(InheritsDate));
        Enable({Text}, !inherits(InheritsText));
        Enable({Number, NewNumber, LastNumber}, !inherits(InheritsNumber));
        Enable({Formula}, sheet.IsChecked(IsFormula));
        Enable({ReviewedOn}, sheet.IsChecked(Reviewed));
        Enable({AcceptedOn}, sheet.IsChecked(Accepted));
        // Nothing is changed by searching.
        sheet.Enable({FindText, FindNumber, FindAmount}, true);
        // There is no document view to take it from yet.
        Enable({TakeVoucher}, false);
    }

    // A box that takes a value over, or stops doing so, replaces what was being typed in its place.
    void OnEntered(int id) override {
        for (auto [box, edit] :
             {std::pair<int, int>(InheritsDate, Datum), {InheritsText, Text}, {InheritsNumber, Number}}) {
            if (id != box || !GetSheet().IsEntered(edit)) continue;
            GetSheet().SetEntered(edit, false);
            Reload();
        }
    }

    void CheckInput() override {
        auto& sheet = GetSheet();
        if (!sheet.IsChecked(InheritsDate) || !IsSubordinate()) CheckDate();
        auto checkSplit = [&](Kontorolle side, bool account) {
            const bool percentage = GetNumber(Percentages[side]) != 0;
            const bool named = !sheet.GetText(Accounts[GetSplit(side)]).Trimmed().empty();
            if (account ? percentage && !named : named && !percentage)
                Refuse(Percentages[side], LoadStringResource(account ? 2198 : 2162));
        };
        checkSplit(Haben, true);
        checkSplit(Soll, true);
        if (sheet.IsChecked(IsFormula) && sheet.GetText(Formula).empty()) Refuse(Formula, LoadStringResource(2161));
        checkSplit(Soll, false);
        checkSplit(Haben, false);
        // The main part would have to be infinite.
        for (int percentage : Percentages)
            if (GetNumber(percentage) == -100) Refuse(percentage, LoadStringResource(2162));
    }

    void CheckDate() {
        if (GetSheet().GetText(Datum) == FromAbove) {
            if (!IsSubordinate()) Refuse(Datum, LoadStringResource(2181));
            return;
        }
        const COleDateTime date = GetTypedDate();
        auto project = GetBooking().GetRoot().As<CProjekt>();
        if (!m_outsideAccepted && date.IsValid() && project && !project->CheckEingabedatum(date)) {
            if (!AskYesNo(LoadStringResource(1488))) {
                GetSheet().Focus(Datum);
                throw CUserException();
            }
            m_outsideAccepted = true;
        }
        if (!date.IsValid()) Refuse(Datum, LoadStringResource(2181));
    }

    void OnButton(int id) override {
        switch (id) {
            case NextDay_:
                return SetDate(GetTypedDate() + 1);
            case PreviousDay:
                return SetDate(GetTypedDate() - 1);
            case NextMonth: {
                const COleDateTime date = GetTypedDate();
                const int month = date.GetMonth() % 12 + 1;
                return SetDate(COleDateTime(date.GetYear() + (month == 1), month, date.GetDay()));
            }
            case Today:
                return SetDate(GetCurrentTime());
            case NewNumber:
                return SetNumber<CttNextBuchungsnummer>();
            case LastNumber:
                return SetNumber<CttCurrentBuchungsnummer>();
            case FindText:
                return Panes::Current().SearchBookings(GetFirstLine());
            case FindNumber:
                return Panes::Current().SearchBookings(GetSheet().GetText(Number));
            case FindAmount:
                return Panes::Current().SearchBookings(GetSheet().GetText(Amount));
            case NetToGross:
                return ConvertToGross();
            case ChooseVoucher:
                return ChooseVoucherFile();
        }
    }

    // The keypad's "+" would be typed into an edit.
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride) return false;
        auto key = static_cast<QKeyEvent*>(event);
        auto widget = qobject_cast<QWidget*>(receiver);
        const bool keypadPlus = key->key() == Qt::Key_Plus && key->modifiers() == Qt::KeypadModifier;
        if (!widget || !isAncestorOf(widget) || (!keypadPlus && key->key() != Qt::Key_F2)) return false;
        event->accept();
        if (event->type() == QEvent::KeyPress)
            QMetaObject::invokeMethod(
                this, [this] { Try([this] { OnCommand(InsertNext); }); }, Qt::QueuedConnection);
        return true;
    }

private:
    void SetDate(const COleDateTime& date) {
        GetSheet().SetTextNotify(Datum, DateStr(date));
        if (date.IsValid()) g_Session.g_Buchungsdatum = TruncatedToDay(date);
    }

    template <class Question>
    void SetNumber() {
        Question question;
        GetBooking().ToTop(question);
        GetSheet().SetTextNotify(Number, std::to_string(question.Belegnummer));
    }

    CString GetFirstLine() const {
        CString text = GetSheet().GetText(Text);
        if (auto above = GetBooking().FindParent<CBuchung>()) text.Replace(FromAbove, above->GetBuchungstext());
        return text.substr(0, text.find_first_of("\r\n"));
    }

    void ConvertToGross() {
        Store();
        auto& booking = GetBooking();
        const double percentage = booking.Split[Haben] != 0 ? booking.Split[Haben] : booking.Split[Soll];
        if (percentage == 0) {
            ShowErrorWindow({}, LoadStringResource(1518));
            throw CUserException();
        }
        GetSheet().SetTextNotify(Amount, ShowDouble(booking.Betrag_als_Zahl * (1 + percentage / 100), 2));
        Store();
    }

    // A file in the booking's voucher folder needs only its name.
    void ChooseVoucherFile() {
        CttBelegunterverzeichnis folder;
        GetBooking().ToTop(folder);
        UserInterface::FileQuestion question;
        question.Folder = folder.Verzeichnis;
        question.Filters = {"Document (*.pdf *.tif *.jpg *.png *.gif)"};
        const auto path = UserInterface::Current().ChooseFile(question);
        if (!path || !FileExists(*path)) return;
        const CString name = CFilename(*path).GetName();
        GetSheet().SetTextNotify(Voucher, FileExists(BuildFilename(folder.Verzeichnis, name)) ? name : *path);
    }

    bool m_outsideAccepted = false;
};

const RegisterForm<CBuchung_Dialog> g_form(CBuchung::Type, 1161);

}  // namespace
