// The pictures of resources/pictures.txt. One that does not exist is a logic_error.
#pragma once

#include <QIcon>

#include "platform/CString.h"

// Img::…, or that of a pane.
QIcon GetIcon(int picture);
// Null for the many commands that have none.
QIcon GetCommandIcon(int command);
// An entry of this type in one of its states, Img::TYPE::…. Without a state the kind's own picture, if it has one.
QIcon GetEntryIcon(const CString& type, int state = 0);
