// What bookings ask of the entries above them: numbers and batches of the project, voucher folders and settings of the
// groups. Each question keeps the value it starts with when nobody answers.
#pragma once

#include "tree/CTreeEntry.h"
#include "util/CDirectory.h"
#include "util/CFilename.h"

// The next free number under "Buchungs ID" or "Buchungsstapel ID".
struct CGetnextID : CToTop {
    CString Name;
    int ID = 0;
};
// An entry came with a number of its own: none up to it is given out again.
struct CttIDVergeben : CToTop {
    CString Name;
    int ID = 0;
};
// The booking with this number is going; the last one given out is free again.
struct CResetBuchungsID : CToTop {
    int ID = 0;
};

// The voucher number: the next one, or again the last one.
struct CttNextBuchungsnummer : CToTop {
    int Belegnummer = 0;
};
struct CttCurrentBuchungsnummer : CToTop {
    int Belegnummer = 0;
};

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
