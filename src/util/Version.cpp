#include "util/Version.h"

#include "BuildTime.h"
#include "util/Dates.h"

CString GetProgramVersion() { return "4.2.13"; }

CString GetBuildDate() { return MonthNameDateToStr(BuildDay); }

CString GetBuildDateText() { return GetBuildDate() + " " + BuildTime; }
