// The pictures of resources/pictures.txt. A picture that does not exist is a logic_error.
#pragma once

#include <QIcon>

#include "platform/CString.h"

// `picture` is one of Img::…, or a pane's number.
QIcon GetIcon(int picture);
// Null for the many commands that have none.
QIcon GetCommandIcon(int command);
// The picture of an entry of this type in the given state, Img::TYPE::…. Without a state the kind's own picture, if it
// has one.
QIcon GetEntryIcon(const CString& type, int state = 0);
