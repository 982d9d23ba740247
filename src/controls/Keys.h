// Sends each key to the window that the program has in front when the key's turn comes.
#pragma once

class QWidget;

// Call it once, after the application is made. The desktop sends a key to the window that had the keyboard focus when
// the key was pressed. A user who knows which window opens or closes next types faster than the desktop moves the
// focus.
void RouteKeys();

// Makes the widget's window the one in front, until the user chooses another one.
void BringKeysTo(QWidget& widget);
