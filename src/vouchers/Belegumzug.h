// Where a voucher lies depends on the place of its booking: on the folders of the groups around it. What moves or is
// copied keeps its vouchers all the same.
#pragma once

#include "tree/CTreeEntry.h"

// What leads from a folder to a voucher or a folder elsewhere. Below the voucher folder of the options it still does so
// on another computer; else it is the full path.
CString GetWay(const CString& folder, const CString& path);
// The voucher folder that the entries above this one give it, with its full path.
CString GetBelegverzeichnisUm(const CTreeEntry& entry);
// In its new place: the vouchers of the entry and of all below it are the same files as where that was the folder
// around it. A group keeps its folder for them; all others name another path where they have to.
void BehalteBelege(CTreeEntry& entry, const CString& folderBefore);
// To be run behind a change that may give a group or a project another folder of its own. What lay in the old one is
// sought in the new one; vouchers elsewhere are still those.
std::function<void()> BehalteBelegeAusserhalb(CTreeEntry& entry, CString& own);
