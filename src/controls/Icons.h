// Pictures by the numbers that the resources use. resources/pictures.txt says what each one shows.
#pragma once

#include <QIcon>

#include "platform/CString.h"

// A command, a pane or a button, by its number or name there; null when it has no picture.
QIcon GetIcon(const QString& name);
inline QIcon GetIcon(int number) { return GetIcon(QString::number(number)); }

// An entry of this type, and the picture number of its state.
QIcon GetEntryIcon(const CString& type, int state = 0);
