// Standard and Qt headers that nearly every window uses, compiled once.
#pragma once

#include <QtWidgets>

#include "platform/Precompiled.h"
