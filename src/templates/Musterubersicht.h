// The list of the templates pane, as plain data.
#pragma once

#include "tree/CTreeDocument.h"

namespace Musterubersicht {

struct Row {
    CTreeEntry* Entry;  // a CMuster or a CLesezeichen
    CString Text;
};
// From all templates folders of the project: the bookmarks, but only without a search text; then the templates of the
// folder that serves the selected entry; then the others. Each by name. A template is listed when its name contains
// the text, a subordinate one never.
std::vector<Row> GetRows(CTreeDocument& document, const CTreeEntry* selected, const CString& search = {});

}  // namespace Musterubersicht
