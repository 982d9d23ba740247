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

class CFoto_1 : public PaneContents, public VoucherViewer {
public:
    CFoto_1();
    ~CFoto_1() override;

    void ShowDocument(const CString& path, CFotoObjekt* object, Showing how) override;
    void SetDocumentObject(CFotoObjekt* object) override;
    void ShowPlaceholder() override;
    CString GetShownFile() const override { return m_shownFile; }

private:
    QWidget* CreateImagePage();
    QWidget* CreateDocumentPage();
    // Behind another tab nothing is loaded or converted, until it comes to the front.
    void LoadWhenSeen();
    void Refill() override;
    void Load();
    // Whose picture this is, where that is not clear.
    void UpdateNote();

    CString m_shownFile;
    std::filesystem::file_time_type m_changed;  // of that file, when it was shown
    bool m_waiting = false, m_fullWidth = false;
    WeakEntry<CFotoObjekt> m_object;  // whose voucher may be shown
    Notice<CTreeEntry>::Subscription m_entrySelected;
    QStackedLayout* m_pages;
    CBitmapDisplay* m_display;
    DocumentView* m_document;
    QLabel *m_name, *m_note;
};
