#include "util/Version.h"

#include "util/Dates.h"

CString GetProgramVersion() { return "4.2.13"; }

CString GetBuildDate() { return MonthNameDateToStr(__DATE__); }

CString GetBuildDateText() { return GetBuildDate() + " " + __TIME__; }
