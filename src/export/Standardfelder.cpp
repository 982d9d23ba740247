#include "export/Standardfelder.h"

#include "classification/COrdner_Klassifizierung.h"
#include "project/CProjekt.h"
#include "resources/strings/bookings.h"

std::vector<CString> GetBuchungsfelder(const CTreeEntry& owner, Richtung direction) {
    std::vector<CString> names;
    auto add = [&](std::initializer_list<StringId> ids) {
        for (auto id : ids) names.push_back(LoadStr(id));
    };
    add({Str::PropertyAmount, Str::PropertyDebitNumber, Str::PropertyCreditNumber, Str::PropertyDebitSplitNumber,
         Str::PropertyDebitSplitPercentage, Str::PropertyCreditSplitNumber, Str::PropertyCreditSplitPercentage});
    if (direction == Richtung::Export) add({Str::PropertySide, Str::PropertyShortDate});
    names.push_back("ID");
    add({Str::PropertyDate, Str::PropertyText, Str::PropertyVoucherNumber, Str::PropertyOpenItem,
         Str::PropertyVoucher});
    if (auto project = owner.GetRoot().As<CProjekt>())
        for (auto& folder : project->Ordner_Klassifizierung) names.push_back(folder.Bezeichnung);
    add({Str::PropertyComment});
    return names;
}
