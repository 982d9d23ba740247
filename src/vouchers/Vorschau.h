// Office files and mails are shown through a preview that lies beside them: "Preview_" and their name, as PDF or HTML.
// A preview is up to date while it bears its document's time.
#pragma once

#include "util/CFilename.h"

// Exchanges the file for its preview, which is made where there is none that is up to date; a PDF or HTML file stays as
// it is. False when there is nothing to show. Office files need LibreOffice, and the user can cancel the wait for it.
bool PreparePreview(CFilename& file);
