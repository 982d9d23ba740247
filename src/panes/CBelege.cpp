#include "panes/CBelege.h"

#include <QAction>
#include <QHeaderView>
#include <QScrollBar>
#include <QVBoxLayout>

#include "bookings/CBuchung.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/QtText.h"
#include "platform/UserInterface.h"
#include "resources/panes.h"
#include "resources/strings/document_references.h"
#include "resources/strings/voucher_list.h"
#include "tree/CTreeDocument.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/Belegverwendung.h"

namespace {

enum Column { None = -1, Uses, Name, Changed };

CFotoObjekt* GetSelectedObject() { return CFotoObjekt::Find(g_Session.SelectedEntry.get()); }

std::optional<Qt::SortOrder> GetOrderOfOptions() {
    if (!g_Options.Belegfenster_sofort_sortiert_anzeigen) return {};
    return g_Options.Absteigend_sortieren ? Qt::DescendingOrder : Qt::AscendingOrder;
}

const RegisterPane g_pane(Pane::Belege, [] { return new CBelege; });

}  // namespace

// A row stands for a file, and stays when the booking that it leads to goes.
class CBelege::List : public CTreeEntryListctrl {
public:
    explicit List(CBelege& pane)
        : CTreeEntryListctrl({{.Title = LoadStr(Str::VoucherUses), .IsNumber = true, .IsMinor = true},
                              {.Title = LoadStr(Str::VoucherFile), .LeastWidth = 80, .IsDistinct = true},
                              {.Title = LoadStr(Str::VoucherChanged), .IsWhole = true}}),
          m_pane(pane) {}
    CTreeEntry* GetEntry() const override { return m_pane.GetMarkedBooking(); }
    // While the user looks through the vouchers, commands are about the booking in the form.
    CTreeEntry* GetMeant() const override { return g_Session.SelectedEntry.get(); }

private:
    CBelege& m_pane;
};

CBelege::CBelege() : m_list(new List(*this)) {
    setProperty(OnlyLookedAt, true);
    auto layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_list);
    m_list->WhenEmpty = LoadStr(Str::EmptyVouchers);
    connect(m_list, &List::ItemChanged, this, &CBelege::ShowMarked);
    connect(m_list, &List::pressed, this, &CBelege::ShowMarked);
    m_list->setContextMenuPolicy(Qt::ActionsContextMenu);
    m_list->addAction(ToQt(LoadStr(Str::ShowVoucherInFolder)), this, [this] {
        auto& user = UserInterface::Current();
        if (const CString path = GetMarkedPath(); FileExists(path))
            user.ShowInFolder(path);
        else if (!path.empty())
            user.ShowMessage(FormatStr(LoadStr(Str::VoucherFileMissing), path));
    });
    m_documentClosed = g_DocumentClosed.Subscribe([this](CTreeDocument&) { Clear(); });
}

void CBelege::Clear() {
    m_files = {}, m_toRead.reset();
    SetRows();
}

void CBelege::showEvent(QShowEvent*) { PostBelegfensterAktualisieren(); }

void CBelege::ShowDirectory(const CString& folder, bool readAgain) {
    if (!readAgain && folder == m_toRead.value_or(m_files.Folder)) return;
    m_toRead = folder;
    Renew();
}

void CBelege::Refill() {
    const auto document = g_Session.ActiveDocument;
    const CString& extensions = g_Options.Mogliche_Dateierweiterungen_der_Belege;
    if (std::exchange(m_extensions, extensions) != extensions && !m_toRead && !m_files.Folder.empty())
        m_toRead = m_files.Folder;
    const auto folder = std::exchange(m_toRead, {});
    const bool isOther = folder && *folder != m_files.Folder;
    if (isOther) Clear();
    // An order that the user has chosen since stays.
    const auto order = GetOrderOfOptions();
    const bool isNewOrder = std::exchange(m_order, order) != order;
    if (isNewOrder || (isOther && order))
        m_list->sortByColumn(order ? Changed : None, order.value_or(Qt::AscendingOrder));
    if (folder) {
        m_files = Belegliste(*folder);
    } else if (m_files.Names.empty() || !document ||
               (!isNewOrder && m_hidesUsed == g_Options.Belege_mit_Buchung_ausblenden &&
                m_counts == Belegverwendung::Get(*document).Count(m_files.Folder, m_files.Names))) {
        return;
    }
    SetRows();
}

void CBelege::SetRows(const CString& alsoThis) {
    const auto document = m_files.Names.empty() ? nullptr : g_Session.ActiveDocument;
    m_counts = document ? Belegverwendung::Get(*document).Count(m_files.Folder, m_files.Names) : std::vector<int>();
    m_hidesUsed = g_Options.Belege_mit_Buchung_ausblenden;
    std::vector<List::Row> rows;
    for (size_t i = 0; i < m_counts.size(); ++i) {
        const CString& name = m_files.Names[i];
        if (m_hidesUsed && m_counts[i] > 0 && !name.EqualsNoCase(alsoThis)) continue;
        const COleDateTime& changed = m_files.Changed[i];
        rows.push_back({{Cell(IntStr(m_counts[i]), m_counts[i]), name, Cell(DateStr(changed), changed)}, {}});
    }

    // The mark stays with its file. Setting it again must not show the voucher.
    const QSignalBlocker quiet(m_list);
    const CString marked = GetMarkedName();
    const int place = m_list->verticalScrollBar()->value();
    m_list->setCurrentIndex({});
    m_list->SetRows(std::move(rows));
    if (const int row = FindRow(marked); row >= 0) m_list->MarkRow(row);
    m_list->verticalScrollBar()->setValue(place);
}

int CBelege::FindRow(const CString& name) const {
    auto& rows = m_list->GetRows();
    auto found = std::ranges::find_if(rows, [&](auto& row) { return row.Cells[Name].Text == name; });
    if (found == rows.end())
        found = std::ranges::find_if(rows, [&](auto& row) { return row.Cells[Name].Text.EqualsNoCase(name); });
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

CString CBelege::GetMarkedName() const {
    const int row = m_list->currentIndex().row();
    return row < 0 ? CString() : m_list->GetText(row, Name);
}

CString CBelege::GetMarkedPath() const {
    const CString name = GetMarkedName();
    return name.empty() ? name : BuildFilename(m_files.Folder, name);
}

CTreeEntry* CBelege::GetMarkedBooking() const {
    const CString path = GetMarkedPath();
    if (path.empty() || !g_Session.ActiveDocument) return nullptr;
    const auto users = Belegverwendung::Get(*g_Session.ActiveDocument).GetUsers(path);
    const auto booking = std::ranges::find_if(users, [](CFotoObjekt* user) { return user->IsA<CBuchung>(); });
    return booking != users.end() ? *booking : users.empty() ? nullptr : users[0];
}

void CBelege::ShowMarked() const {
    if (const CString path = GetMarkedPath(); !path.empty()) PostShowDocument(path, GetSelectedObject());
}

void CBelege::Step(int direction) {
    Refill();
    // The viewer has shown nothing while it is hidden, so the marked file counts.
    const CString shown = Panes::Current().IsViewerShown() ? g_Session.g_strLastBeleg : GetMarkedPath();
    const CString last = GetFileName(shown);
    const bool isHere = !shown.empty() && IsSameFile(BuildFilename(m_files.Folder, last), shown);
    const bool isHidden = isHere && FindRow(last) < 0;

    if (isHidden) SetRows(last);
    const int from = isHere ? FindRow(last) : -1, to = from < 0 ? 0 : from + direction;
    const CString name = to >= 0 && to < m_list->model()->rowCount() ? m_list->GetText(to, Name) : CString();
    if (isHidden) SetRows();
    if (name.empty()) return;

    {
        const QSignalBlocker quiet(m_list);
        m_list->MarkRow(FindRow(name));
    }
    const CString path = GetMarkedPath();
    // After a step by a key, typing goes on in the form.
    m_list->Choose([](CTreeEntry& entry) {
        entry.GetDocument()->UpdateAllViews({.What = Hint::Mark, .Entry = &entry, .Activate = true});
    });
    ShowBelegDocument(path, GetSelectedObject());
}
