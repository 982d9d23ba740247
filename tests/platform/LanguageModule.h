// A language module of a few lines, packed as the real ones are, and in force as long as it lives.
#pragma once

#include <QLibraryInfo>
#include <QProcess>
#include <QTemporaryDir>
#include <fstream>
#include <map>

#include "platform/Resources.h"

struct LanguageModule {
    // The bytes of each file, by its name under resources/.
    using Files = std::map<std::string, std::string>;

    explicit LanguageModule(const Files& files) {
        const std::string folder = Folder.path().toStdString() + "/";
        std::string list;
        for (const auto& [name, bytes] : files) {
            const std::string file = std::filesystem::path(name).filename();
            std::ofstream(folder + file) << bytes;
            list += "<file alias=\"" + name + "\">" + file + "</file>";
        }
        std::ofstream(folder + "module.qrc") << "<RCC><qresource prefix=\"/resources\">" + list + "</qresource></RCC>";
        QProcess::execute(QLibraryInfo::path(QLibraryInfo::LibraryExecutablesPath) + QStringLiteral("/rcc"),
                          {QStringLiteral("--binary"), Folder.filePath(QStringLiteral("module.qrc")),
                           QStringLiteral("-o"), Folder.filePath(QStringLiteral("module.rcc"))});
        Loaded = LoadLanguageModule(folder + "module.rcc");
    }
    LanguageModule(const std::string& name, const std::string& bytes) : LanguageModule(Files{std::pair(name, bytes)}) {}
    ~LanguageModule() { UnloadLanguageModule(); }

    QTemporaryDir Folder;
    bool Loaded = false;
};
