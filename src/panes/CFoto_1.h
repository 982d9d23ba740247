// The pane "Dokumentenansicht": a voucher's picture beside its buttons, or any other file below its name.
#pragma once

#include <filesystem>

#include "panes/DockPanes.h"
#include "tree/Observers.h"
#include "tree/Panes.h"
#include "vouchers/CFotoObjekt.h"

class CBitmapDisplay;
class DocumentView;
class QLabel;
class QStackedLayout;
class QToolBar;

class CFoto_1 : public PaneContents, public VoucherViewer {
public:
    CFoto_1();
    ~CFoto_1() override;

    void ShowDocument(const CString& path, CFotoObjekt* object, Showing how) override;
    void SetDocumentObject(CFotoObjekt* object) override;
    void ShowPlaceholder() override;
    CString GetShownFile() const override { return m_shownFile; }
    bool ShowsPages() const override { return true; }
    // The note above the picture must not enlarge the pane when it comes.
    QSize minimumSizeHint() const override { return {120, 48}; }

protected:
    void resizeEvent(QResizeEvent*) override;

private:
    QWidget* CreateImagePage();
    QWidget* CreateHead();
    // While the pane is behind another tab, nothing is loaded or converted.
    void LoadWhenSeen();
    void Refill() override;
    void Load();
    // Shows a note when the voucher belongs to another entry than the selected one.
    void UpdateNote();

    CString m_shownFile;
    std::filesystem::file_time_type m_changed;  // of that file, when it was shown
    bool m_waiting = false, m_fullWidth = false;
    WeakEntry<CFotoObjekt> m_object;  // the entry whose voucher may be shown
    Notice<CTreeEntry>::Subscription m_entrySelected;
    QStackedLayout* m_pages;
    QToolBar* m_bar;
    CBitmapDisplay* m_display;
    DocumentView* m_document;
    QLabel *m_name, *m_note;
};
