#include "vouchers/LateLibrary.h"

#include <QLibrary>

#include "util/Paths.h"

QFunctionPointer FindInLibrary(const char* library, const char* function) {
    QLibrary file(QString::fromStdString(ToRealPath(GetProgramDirectory() + library)));
    const QFunctionPointer found = file.resolve(function);
    if (!found) qWarning("%s", qPrintable(file.errorString()));
    return found;
}
