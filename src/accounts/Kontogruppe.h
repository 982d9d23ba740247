// Account groups: neighbouring accounts are marked from the first to the last, and then put below one account.
#pragma once

#include "accounts/CKonto.h"

// The account behind this one is the last of the group until another is marked.
void SetAccountGroupBegin(CKonto& account);
void SetAccountGroupEnd(CKonto& account);

// Asked before a group is made.
struct CKontogruppe_zusammenfassen {
    static const ValueType Type;
    bool Neues_Konto_anlegen = false;  // a new account heads the group, else its first one does
    CString Bezeichnung;               // of the new account
    bool Unterordnen = false;          // only shown: the group goes below its head in any case
};
// Makes a group of the marked accounts in the list that holds the selected one.
void CreateAccountGroup(CKonto& selected);
