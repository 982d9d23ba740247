// What bookings ask of the entries above them: the batch of the project, voucher folders and settings of the groups. A
// question that no entry answers keeps the value it starts with.
#pragma once

#include "tree/CTreeEntry.h"
#include "util/CDirectory.h"
#include "util/CFilename.h"

// The project's current batch. Bookings of earlier batches are locked.
struct Ctt_current_Buchungsstapel : CToTop {
    int Buchungsstapel = 0;
};

// The voucher folder or, when a file is named, the path of that file: every group and the project put their own folder
// in front.
struct CttBelegunterverzeichnis : CToTop {
    CDirectory Verzeichnis;
    CTreeEntry* Buchungsgruppe = nullptr;  // the nearest group
};
// The nearest group decides whether the voucher number is read from the voucher's file name.
struct CttUebernehmeBelegnummerAusDokumentdateiname : CToTop {
    bool Ubernehmen = false;
};
// For a voucher that is being scanned: the nearest group names the file. Empty outside of groups.
struct CGetNextFilename : CToTop {
    CFilename Dateiname;
};
// The names of the groups around the entry, as in "2024/Kasse".
struct CttBuchungsordnerString : CToTop {
    CString Text;
};
