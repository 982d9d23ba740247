// Where the program's windows lie on the screens.
#pragma once

class QWidget;

// Puts the frame at its stored place; else where the settings "MainWindowRect" and "ShowCmd" say, maximised if it does
// not fit there.
void LoadWindowPlacement(QWidget& frame);
void SaveWindowPlacement(const QWidget& frame);

// A window whose title lies on no screen is moved onto the nearest one.
void BringIntoSight(QWidget& window);
// Brings a frame that is about to be shown into sight, with its floating bars and panes: now, and whenever a screen
// goes.
void KeepInSight(QWidget& frame);
