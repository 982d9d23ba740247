// Account groups: neighbouring accounts are marked from the first to the last, and then put below one account.
#pragma once

#include "accounts/CKonto.h"

// The account behind it is the last one until another is marked.
void SetAccountGroupBegin(CKonto& account);
void SetAccountGroupEnd(CKonto& account);

// Asked before a group is made.
struct CKontogruppe_zusammenfassen {
    static const ValueType Type;
    bool Neues_Konto_anlegen = false;  // in front of the group, as its head; else its first account is
    CString Bezeichnung;               // of the new account
    bool Unterordnen = false;          // only shown: the group goes below its head in any case
};
// The marked accounts of the list that holds the selected one.
void CreateAccountGroup(CKonto& selected);
