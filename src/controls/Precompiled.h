// Standard and Qt headers that nearly every window uses, compiled once.
#pragma once

#include "platform/Precompiled.h"

#include <QtWidgets>
