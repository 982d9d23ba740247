// Where the program's windows lie on the screens.
#pragma once

class QWidget;

// As it was stored; else as the settings "MainWindowRect" and "ShowCmd" say, and maximised where that does not fit.
void LoadWindowPlacement(QWidget& frame);
void SaveWindowPlacement(const QWidget& frame);

// A window whose title lies on no screen is moved onto the nearest one.
void BringIntoSight(QWidget& window);
// For a frame that is about to be shown, with the bars and panes that float: now, and whenever a screen goes.
void KeepInSight(QWidget& frame);
