// For tests in the real frame.
#pragma once

#include <QApplication>

#include "app/CMainFrame.h"
#include "app/InfoWindows.h"
#include "controls/CTreeEntryListctrl.h"
#include "platform/Clock.h"
#include "util/Jobs.h"

inline CTreeEntryListctrl& GetPaneList(int pane) {
    return *g_pMainFrame->GetPane(pane).findChild<CTreeEntryListctrl*>();
}

// Does what the frame's clock would do in the next seconds, without waiting for them. Jobs post further jobs.
inline void LetTimePass(ManualClock& clock) {
    for (int round = 0; round < 3; ++round) {
        QApplication::processEvents();
        clock.Advance(500);
        g_pMainFrame->GetInfoWindows().FollowChanges();
        g_Jobs.ProcessDueJobs();
    }
    QApplication::processEvents();
}
