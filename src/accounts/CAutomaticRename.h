// New names for the accounts of a folder, from a text file whose lines hold a number, a blank and a name.
#pragma once

#include "accounts/COrdner_Konten.h"

// The whole command: asks for the file.
void RunAutomaticRename(COrdner_Konten& folder);
