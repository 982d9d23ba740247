// The entry that shows a report, which an entry above it fills. It is no content of the project: its owner keeps it in
// a list that is not stored, and makes it in EnsureDefaults.
#pragma once

#include <tuple>

#include "output/Printing.h"
#include "platform/Resources.h"
#include "resources/strings/previews.h"
#include "tree/EntryType.h"
#include "util/Options.h"

class CBericht;

// Asks for a report. An owner of several tells them apart by their titles.
struct CSetup_Bericht : CToTop {
    CBericht& Bericht;
    StringId Titel;
};

// Every preview that this request reaches prints its report.
struct CspBerichtdruck : CSpider {};

// Every preview that this request reaches writes its text lines into the file.
struct CspBerichtAlsTextSpeichern : CSpider {
    CString Dateiname;
};

class CBericht_Vorschau : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return LoadStr(Titel); }
    bool CanDelete() override { return false; }
    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& command) override;
    // Tells the user why the report is not complete: once until another entry is selected, however often windows
    // refresh.
    void OnSelected() override;
    // Frees the report: a journal can be large.
    void OnDeselected() override;

    StringId Titel = Str::ReportPreview;

    // Fills an empty list with a preview for each title, unless the program was started without defaults.
    static void Ensure(CTreeEntry& owner, ChildArray& list, std::initializer_list<StringId> titles);

    bool OfferBericht(CttDruckbericht& question);
    // Answers the question for an owner with a single preview, and for all that lies below that owner.
    template <auto List, class Owner>
    static bool OfferBerichtOf(Owner& owner, CttDruckbericht& question) {
        auto& previews = owner.*List;
        return !previews.IsEmpty() && previews[0].OfferBericht(question);
    }

    // The report with the present figures: the same object until the books, the filter or the options change.
    std::shared_ptr<CBericht> GetBericht();
    // Copies the report itself, as rich and as plain text.
    void CopyBericht();

private:
    // All that a report depends on.
    using State = std::tuple<uint64_t, CString, COptions>;
    State GetState() const;

    std::shared_ptr<CBericht> m_bericht;
    State m_state;
    bool m_told = false;
};

CString JoinReportLines(const CBericht& bericht, const char* lineEnd);
