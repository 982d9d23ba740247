#include "tree/Observers.h"

Notice<CTreeEntry> g_EntryChanged, g_EntrySelected, g_EntryDeselected, g_EntryDeleted;
Notice<CTreeDocument> g_DocumentOpened, g_DocumentClosed, g_DocumentChanged;
