#include "vouchers/Belegliste.h"

#include "util/CFilename.h"
#include "util/Files.h"
#include "util/Options.h"
#include "util/Paths.h"

static bool IsPreview(const CFilename& name) {
    return name.starts_with("Preview_") && (name.HasExtension("pdf") || name.HasExtension("html"));
}

Belegliste::Belegliste(const CString& folder) : Folder(folder) {
    const CString extensions = g_Options.Mogliche_Dateierweiterungen_der_Belege.Upper();
    std::vector<CString> names = GetFileNames(folder);
    std::ranges::sort(names, [](const CString& a, const CString& b) { return a.CompareNoCase(b) < 0; });
    for (const CFilename name : names) {
        // ".directory" and its like are all extension, and must not pass for files without one.
        if (extensions.find(SplitPath(name).Extension.Upper()) == CString::npos || IsPreview(name)) continue;
        const COleDateTime changed = GetFileModificationTime(BuildFilename(folder, name));
        if (!changed.IsValid()) continue;
        Names.push_back(name);
        Changed.push_back(changed);
    }
}
