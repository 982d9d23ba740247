// Parts of the program that lie in libraries of their own, since what they need takes its time to load.
#pragma once

#include <QFunctionPointer>

// Loads the library from beside the program, for good. Null where it is missing, which the error output tells.
QFunctionPointer FindInLibrary(const char* library, const char* function);
