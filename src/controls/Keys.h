// The keyboard between the main window and floating panes.
#pragma once

class QWidget;

// Makes the widget's window the active one. The desktop does that a little later, and what is typed ahead of a busy
// program is addressed to the window before: those keys are handed on too.
void BringKeysTo(QWidget& widget);
