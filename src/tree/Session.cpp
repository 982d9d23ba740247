#include "tree/Session.h"

#include <cmath>

#include "platform/Clock.h"

Session::Session() : g_Buchungsdatum(std::floor(GetCurrentTime().GetValue())) {}
Session g_Session;
