// What bookings ask of the entries above them: the batch of the project, voucher folders and settings of the groups.
// Each question keeps the value it starts with when nobody answers.
#pragma once

#include "tree/CTreeEntry.h"
#include "util/CDirectory.h"
#include "util/CFilename.h"

// Bookings of earlier batches are locked.
struct Ctt_current_Buchungsstapel : CToTop {
    int Buchungsstapel = 0;
};

// A file or folder, relative at first: every group and the project put their own folder in front.
struct CttBelegunterverzeichnis : CToTop {
    CDirectory Verzeichnis;
    CTreeEntry* Buchungsgruppe = nullptr;  // the nearest
};
// The nearest group decides whether the voucher number is read from the voucher's file name.
struct CttUebernehmeBelegnummerAusDokumentdateiname : CToTop {
    bool Ubernehmen = false;
};
// For a voucher that is being scanned: the nearest group names the file. Empty outside of groups.
struct CGetNextFilename : CToTop {
    CFilename Dateiname;
};
// "2024/Kasse": the groups it lies in.
struct CttBuchungsordnerString : CToTop {
    CString Text;
};
