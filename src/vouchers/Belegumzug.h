// Where a voucher lies depends on the place of its booking: on the folders of the groups around it. Entries that are
// moved or copied keep their vouchers all the same.
#pragma once

#include "tree/CTreeEntry.h"

// The path that leads from a folder to a voucher or to another folder. It is relative where that lies below the first
// folder, or both lie below the voucher folder of the options, and so holds on another computer too. Else it is the
// full path.
CString GetWay(const CString& folder, const CString& path);
// The voucher folder that the entries above this one give it, with its full path.
CString GetBelegverzeichnisUm(const CTreeEntry& entry);
// Call it when the entry is in its new place. The entry and all below it keep the voucher files that they had when
// `folderBefore` was the folder around the entry. A group keeps its folder for them; all others name another path where
// they have to.
void BehalteBelege(CTreeEntry& entry, const CString& folderBefore);
// Returns what is to run after a change that may give a group or a project another folder of its own. Vouchers in the
// old folder are sought in the new one; vouchers elsewhere stay the same files.
std::function<void()> BehalteBelegeAusserhalb(CTreeEntry& entry, CString& own);
