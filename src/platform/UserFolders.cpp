#include "platform/UserFolders.h"

#include <QDir>
#include <QStandardPaths>

std::filesystem::path GetDocumentsFolder() {
    // Qt names a documents folder whether it exists or not.
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QDir::cleanPath(QFileInfo(documents).isDir() ? documents : QDir::homePath()).toStdString();
}
