// Where the keys go: to the window that the program has in front when a key's turn comes.
#pragma once

class QWidget;

// Once, after the application is made. The desktop addresses a key to the window that had the keyboard when it was
// pressed, and moves the keyboard later than somebody types who knows what opens and closes next.
void RouteKeys();

// Makes the widget's window the one in front, until the user chooses another one.
void BringKeysTo(QWidget& widget);
