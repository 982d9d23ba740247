// Rules for the form of every kind of entry, tried with keyboard and mouse in a project window.
#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QListView>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>

#include "Beispielprojekt.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "classification/COrdner_Kostenstelle.h"
#include "controls/CPasswordEdit.h"
#include "controls/CTreeFormView.h"
#include "controls/Exchange.h"
#include "controls/QtText.h"
#include "platform/UserInterface.h"
#include "rules/Kontoregel.h"
#include "templates/CMuster.h"

namespace {

// Gives a place to the kinds that have a form, though no project shows them.
struct CTesthalter : CTreeEntry {
    static const EntryType Type;
    ChildList<COrdner_Kostenstelle> Ordner;
};
// clang-format off
const EntryType CTesthalter::Type = Describe<CTesthalter>("Testhalter")
    .children("Ordner", &CTesthalter::Ordner)
    .record(1, "Ordner").inAnyList();
// clang-format on

// An open list gets the keys first.
QWidget* GetKeyReceiver() {
    QWidget* popup = QApplication::activePopupWidget();
    return !popup ? QApplication::focusWidget() : popup->focusWidget() ? popup->focusWidget() : popup;
}
void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(GetKeyReceiver(), key, modifiers); }

void Type(const CString& text) {
    Press(Qt::Key_A, Qt::ControlModifier);
    for (QChar character : ToQt(text))
        QTest::sendKeyEvent(QTest::Click, GetKeyReceiver(), Qt::Key_unknown, character, {});
}

void TurnWheel(QWidget& widget) {
    const QPoint at = widget.rect().center();
    QWheelEvent event(at, widget.mapToGlobal(at), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    // Only an event that comes from the desktop moves the focus and is passed on to the parents.
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(&widget, &event);
}

bool IsBox(const ControlSpec& spec) { return spec.Kind == "check" || spec.Kind.starts_with("radio"); }

// The form of one kind of entry in a project of its own.
class OpenForm {
public:
    explicit OpenForm(const EntryType& type) {
        // The booking is complete, so that every control can be reached and no value is refused for the lack of
        // another.
        auto& booking = m_books.AddBuchung(m_books.Book({2024, 5, 1}, "9", "", ""), {2024, 5, 2}, "5", "4210", "1200");
        Books::Change(booking, [&] {
            booking.Split = {19, 7};
            booking.SetKonto(SollSplit, "1576"), booking.SetKonto(HabenSplit, "1776");
        });
        Books::AddUmbuchung(booking, 19, "1576", "4210");
        m_books.Projekt.min__Datum = COleDateTime(2020, 1, 1), m_books.Projekt.max__Datum = COleDateTime(2030, 1, 1);
        m_entry = FindOrInsert(type);
        if (!m_entry) throw std::logic_error(type.Name + " has no place in a project");
        if (auto rule = dynamic_cast<Kontoregel*>(m_entry))
            rule->Split = booking.Split, rule->Konten[SollSplit] = booking.Konten[SollSplit];
        if (auto muster = m_entry->As<CMuster>()) {
            muster->Bezeichnung = "Miete", muster->SBetrag = "1", muster->Split = booking.Split;
            muster->Kontensaldo.Ref.SetText("1200");
        }
        m_elsewhere = m_entry == &m_books.Projekt ? static_cast<CTreeEntry*>(&m_books.GetKonten()) : &m_books.Projekt;
        m_window = std::make_unique<ProjectWindow>(std::move(m_books.Owned));
        m_window->Activate();
        m_window->resize(900, 300);  // too low for most forms: they scroll
        m_window->show();
        m_window->activateWindow();
        Select(*m_entry);
        m_books.Document.SetModifiedFlag(false);
    }

    ProjectWindow& Window() { return *m_window; }
    ControlSheet& Sheet() { return m_window->GetForm().GetSheet(); }

    // False when the form does not let go.
    bool LeaveAndComeBack() { return Select(*m_elsewhere) && Select(*m_entry); }

    // Puts the caret into the control, if need be after clicking the box that the control depends on.
    bool Reach(int id) {
        if (IsEditable(id)) return true;
        for (auto& spec : Sheet().GetSpecs()) {
            if (!IsBox(spec) || !IsEditable(spec.Id)) continue;
            Press(Qt::Key_Space);
            if (IsEditable(id)) return true;
            Sheet().Get<QAbstractButton>(spec.Id)->click();
        }
        return false;
    }

    std::map<int, CString> GetTexts() {
        std::map<int, CString> texts;
        for (auto& spec : Sheet().GetSpecs()) texts[spec.Id] = Sheet().GetText(spec.Id);
        return texts;
    }

    ScriptedUser User;

private:
    bool IsEditable(int id) {
        Sheet().Focus(id);
        return Sheet().Get(id)->hasFocus() && Sheet().Get(id)->isVisible() &&
               !Sheet().Get(id)->property("readOnly").toBool();
    }
    bool Select(CTreeEntry& entry) {
        m_window->GetTree().SelectEntry(entry);
        // Deletes the form that was left. Only an event loop does so by itself, and thousands of forms slow everything
        // down.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QApplication::processEvents();
        return m_window->GetSelectedEntry() == &entry;
    }
    // The last entry of this kind; else a new one, below any entry that takes it.
    CTreeEntry* FindOrInsert(const EntryType& type, int depth = 0) {
        CTreeEntry* found = &type == &CProjekt::Type ? &m_books.Projekt : nullptr;
        ForEachTreeEntry(m_books.Projekt, [&](CTreeEntry& entry) {
            if (&entry.GetType() == &type) found = &entry;
        });
        if (!found && type.InAnyList)
            found = &InsertChild(m_books.Projekt, CProjekt::Type.GetLists()[0], type.Create());
        for (auto above : EntryType::GetAll())
            if (!found && depth < 5 && above != &type && above->GetListFor(type))
                if (auto parent = FindOrInsert(*above, depth + 1)) found = InsertChild(*parent, type.Create());
        return found;
    }

    Beispielprojekt m_books;
    CTreeEntry *m_entry, *m_elsewhere;
    std::unique_ptr<ProjectWindow> m_window;
};

std::vector<const EntryType*> GetKinds() {
    auto kinds = EntryType::GetAll();
    std::erase_if(kinds, [](auto type) {
        return type->Name.starts_with("Test") || type->IsAbstract() || !type->Create()->IsShownInTree();
    });
    return kinds;
}

// One way to put a value into the control that has the focus. Enter returns the text that the control must then hold.
struct Way {
    std::string Name;
    std::function<CString()> Enter;
};

// Marks a name in the open list that the picker does not hold yet, and takes it with the key or, without one, the
// mouse.
CString Pick(const ReferencePicker& picker, const CString& held, Qt::Key key) {
    QListView* list = &picker.GetList();
    if (!list->isVisible()) return "(no list)";
    auto getName = [&](int row) { return FromQt(list->model()->index(row, 0).data().toString()); };
    const int row = getName(0) == held ? 1 : 0;
    const CString name = getName(row);
    if (key) {
        for (int left = list->model()->rowCount() + 1; left && list->currentIndex().row() != row; --left)
            Press(list->currentIndex().row() < row ? Qt::Key_Down : Qt::Key_Up);
        Press(key);
    } else {
        const QModelIndex index = list->model()->index(row, 0);
        list->scrollTo(index);
        const QPoint at = list->visualRect(index).center();
        QTest::mouseMove(list->viewport(), at);
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, at);
    }
    EXPECT_FALSE(list->isVisible());
    return name;
}

std::vector<Way> GetWays(ControlSheet& sheet, const ControlSpec& spec) {
    QWidget* control = sheet.Get(spec.Id);
    const CString held = sheet.GetText(spec.Id);
    if (IsBox(spec)) {
        const CString value = spec.Kind.starts_with("radio") || held == "0" ? "1" : "0";
        return {{"space", [=] { return Press(Qt::Key_Space), value; }},
                {"click", [=] {
                     return QTest::mouseClick(control, Qt::LeftButton, {}, {6, control->height() / 2}), value;
                 }}};
    }
    if (spec.Kind == "choice") {
        const CString next = std::to_string(std::stoi(held) + 1);
        return {{"arrow", [=] { return Press(Qt::Key_Down), next; }},
                {"list", [=] { return Press(Qt::Key_Space), Press(Qt::Key_Down), Press(Qt::Key_Return), next; }}};
    }
    if (!sheet.GetEdit(spec.Id) && spec.Kind != "memo") {
        for (auto kind : {"label", "note", "findings", "group", "tabs", "button"})
            if (spec.Kind == kind) return {};
        ADD_FAILURE() << "How does one enter something into a " << spec.Kind << "?";
        return {};
    }

    const bool date = spec.Kind == "date" || spec.Kind == "datetime";
    auto show = [time = spec.Kind == "datetime"](const COleDateTime& d) {
        return time ? ShowDateTime(d) : ShowDate(d);
    };
    auto picker = qobject_cast<ReferencePicker*>(control);
    CString value = "77";
    if (auto number = qobject_cast<CNumEdit*>(control)) value = ShowDouble(77, number->GetDecimals());
    if (date) value = show({2024, 3, 15});
    if (spec.Kind == "time") value = "07:30";
    if (picker && picker->count()) value = FromQt(picker->itemText(picker->count() - 1));

    std::vector<Way> ways = {
        {"typing", [=] { return Type(value), value; }},
        {"typing and Tab", [=] { return Type(value), Press(Qt::Key_Tab), value; }},
        {"pasting",
         [=] {
             QApplication::clipboard()->setText(ToQt(value));
             Press(Qt::Key_A, Qt::ControlModifier), Press(Qt::Key_V, Qt::ControlModifier);
             return value;
         }},
    };
    if (date) {
        ways.push_back({"arrow", [=] { return Type(value), Press(Qt::Key_Up), show({2024, 3, 16}); }});
        ways.push_back({"wheel", [=] { return Type(value), TurnWheel(*control), show({2024, 3, 14}); }});
    }
    if (spec.Kind == "amount")
        ways.push_back({"calculator", [=] {
                            control->actions().front()->trigger();
                            QTest::keyClicks(GetKeyReceiver(), QStringLiteral("70+7"));
                            return Press(Qt::Key_Return), value;
                        }});
    if (picker && picker->count() > 1) {
        ways.push_back({"typing what names nothing", [] { return Type("zz"), CString("zz"); }});
        for (auto [name, key] : {std::pair("Return", Qt::Key_Return), {"Tab", Qt::Key_Tab}, {"mouse", Qt::Key()}}) {
            ways.push_back(
                {std::string("whole list, ") + name, [=] { return Press(Qt::Key_Down), Pick(*picker, held, key); }});
            ways.push_back({std::string("offered names, ") + name,
                            [=] { return Type(value.Right(1)), Pick(*picker, held, key); }});
        }
    }
    return ways;
}

TEST(EveryWindow, IsRegisteredOnce) {
    for (auto& slip : GetSlips()) ADD_FAILURE() << slip.c_str();
}

}  // namespace

TEST(EveryForm, ShowsWhatWasEnteredOrRefusesIt) {
    for (auto type : GetKinds()) {
        int taken = 0, refused = 0;
        const auto specs = OpenForm(*type).Sheet().GetSpecs();
        for (auto& spec : specs)
            for (size_t way = 0, count = spec.Kind != "label"; way < count; ++way) {
                OpenForm form(*type);
                if (!form.Reach(spec.Id)) break;
                const auto ways = GetWays(form.Sheet(), spec);
                if (!(count = ways.size())) break;
                SCOPED_TRACE(type->Name + " " + std::to_string(spec.Id) + " by " + ways[way].Name);
                const CString meant = ways[way].Enter();
                EXPECT_EQ(form.Sheet().GetText(spec.Id), meant);
                if (form.LeaveAndComeBack()) {
                    ++taken;
                    EXPECT_EQ(form.Sheet().GetText(spec.Id), spec.Kind == "password" ? CPasswordEdit::StandIn : meant)
                        << "after coming back";
                } else {
                    ++refused;
                    EXPECT_FALSE(form.User.Said.empty()) << "refused without a word";
                }
            }
        EXPECT_LE(refused, taken) << type->Name << " refuses too much to be tried with these values";
    }
}

TEST(EveryForm, IsScrolledByTheWheelAndNotChanged) {
    for (auto type : GetKinds()) {
        const auto specs = OpenForm(*type).Sheet().GetSpecs();
        for (auto& spec : specs) {
            if (spec.Kind == "label") continue;
            SCOPED_TRACE(type->Name + " " + std::to_string(spec.Id));
            OpenForm form(*type);
            form.Reach(spec.Id);
            auto& sheet = form.Sheet();
            QWidget* control = sheet.Get(spec.Id);
            QScrollBar* bar = form.Window().GetForm().findChild<QScrollArea*>()->verticalScrollBar();
            const auto texts = form.GetTexts();
            const int page = sheet.GetPage();
            if (sheet.Get<ReferencePicker>(spec.Id)) TurnWheel(*control), Press(Qt::Key_PageDown);
            form.Window().GetTree().setFocus();
            for (QWidget* part : control->findChildren<QWidget*>(Qt::FindDirectChildrenOnly) + QList{control}) {
                if (!part->isVisible() || !part->isEnabled()) continue;
                bar->setValue(0);
                TurnWheel(*part);
                EXPECT_EQ(bar->value() > 0, bar->maximum() > 0) << part->metaObject()->className();
            }
            EXPECT_EQ(form.GetTexts(), texts);
            EXPECT_EQ(sheet.GetPage(), page);
            EXPECT_TRUE(form.Window().GetTree().hasFocus());

            // A long report or comment is read without a click into it.
            auto text = qobject_cast<QPlainTextEdit*>(control);
            if (!text || !text->isVisible() || !text->isEnabled()) continue;
            text->setPlainText(ToQt("line\n").repeated(200));
            QApplication::processEvents();
            text->verticalScrollBar()->setValue(0);
            TurnWheel(*text->viewport());
            EXPECT_GT(text->verticalScrollBar()->value(), 0);
        }
    }
}

// Tab leads first to the fields in reading order, then to those that are seldom filled, and to the buttons.
TEST(EveryForm, IsWalkedByTabInSightAndInReadingOrder) {
    for (auto type : GetKinds()) {
        OpenForm open(*type);
        auto& form = open.Window().GetForm();
        auto tabs = form.findChild<QTabWidget*>();
        for (int page = 0; page < (tabs ? tabs->count() : 1); ++page) {
            open.Sheet().SetPage(page);
            open.Window().GetTree().setFocus();
            QApplication::processEvents();
            std::set<QWidget*> stops;
            std::tuple<bool, bool, bool, int, int> before;
            for (Press(Qt::Key_Tab); form.isAncestorOf(QApplication::focusWidget()); Press(Qt::Key_Tab)) {
                QWidget* stop = QApplication::focusWidget();
                if (!stops.insert(stop).second) break;
                SCOPED_TRACE(type->Name + " " + stop->metaObject()->className() + " " + FromQt(stop->objectName()));
                const QPoint at = stop->mapTo(&open.Sheet(), QPoint());
                const auto spec =
                    std::ranges::find(open.Sheet().GetSpecs(), stop->objectName().toInt(), &ControlSpec::Id);
                const bool last = spec != open.Sheet().GetSpecs().end() && spec->Last;
                const std::tuple place(tabs && tabs->isAncestorOf(stop), stop->inherits("QPushButton"), last, at.y(),
                                       at.x());
                EXPECT_LT(std::exchange(before, place), place);
                EXPECT_FALSE(stop->visibleRegion().isEmpty());
                const QImage focused = form.grab().toImage();
                stop->clearFocus();
                EXPECT_TRUE(form.grab().toImage() != focused) << "does not show the focus";
                stop->setFocus(Qt::TabFocusReason);
            }
            for (auto& spec : open.Sheet().GetSpecs()) {
                QWidget* control = open.Sheet().Get(spec.Id);
                if (!control->isVisible() || !control->isEnabled() || !(control->focusPolicy() & Qt::TabFocus))
                    continue;
                if (spec.Kind.starts_with("radio") || spec.Kind == "tabs") continue;
                EXPECT_TRUE(stops.contains(control)) << type->Name << " " << spec.Id << " is passed by";
            }
        }
    }
}
