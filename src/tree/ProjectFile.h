// The names of project files.
#pragma once

#include "platform/UserInterface.h"
#include "util/Paths.h"

class CTreeDocument;

// A project's name may hold dots: only the program's own extensions count, so that "Books 1.2026" has none.
PathParts SplitProjectPath(const CString& path);
// The name of the copy for emergencies that lies beside the project.
CString GetCopyName(const CString& project);
// Where to save the project: beside its file, under the same name with this extension.
UserInterface::FileQuestion GetFileQuestion(const CTreeDocument& document, const CString& extension);
