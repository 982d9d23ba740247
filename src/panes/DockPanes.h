// The docking panes of the main frame: which there are, and where their contents come from.
#pragma once

#include <QWidget>
#include <functional>
#include <source_location>
#include <span>

#include "platform/CString.h"

// What a pane shows.
class PaneContents : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;
    // Reads everything anew for the project of the selected entry: now, or once the pane can be seen.
    void Renew();
    void SetSeen(bool on);
    virtual void Clear() {}
    // Shows what is found for the text. Without one, the caret waits in the search field.
    virtual void StartSearch(const CString& /*text*/) {}

    QSize sizeHint() const override { return {280, 180}; }

protected:
    virtual void Refill() {}

private:
    bool m_seen = false, m_stale = false;
};

// What else happens once a command has shown a pane.
enum class AfterShowing { Nothing, SelectEntry, Refresh, RefreshAndSelectEntry };

struct DockPane {
    int Id;       // also that of its picture
    int Title;    // string resource
    int Command;  // shows and hides it; 0: none does
    Qt::DockWidgetArea Area = Qt::BottomDockWidgetArea;
    AfterShowing Then = AfterShowing::Nothing;
    bool ShownAtFirst = false;

    enum : int {
        Assistent = 1401,
        Dokumentenansicht = 2309,
        Meldungen = 2310,
        Terminkalender = 2313,
        Buchungen_auf_Konto = 2315,
        Ubersicht_Konten = 2316,
        Muster = 2318,
        von_Buchung_abhangige_Konten = 2322,
        von_Konto_abhangige_Konten = 2324,
        Offene_Posten = 2326,
        Belege = 2328,
        Ubersicht_Buchungen = 2330,
        Ubersicht_Klassifizierung = 2332,
        Monatsubersicht = 2334,
        XT_Diagramm = 2336,
    };
};

std::span<const DockPane> GetDockPanes();

// Gives a pane its contents: one object at the head of the file that has them.
//     const RegisterPane g_pane(DockPane::Meldungen, [] { return new CMeldungen; });
class RegisterPane {
public:
    using Factory = std::function<PaneContents*()>;
    RegisterPane(int id, Factory create, std::source_location where = std::source_location::current());
    // Null for a pane that has none yet.
    static PaneContents* CreateContents(int id);
};
