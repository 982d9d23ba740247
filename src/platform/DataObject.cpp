#include "platform/DataObject.h"

static Clipboard* installed = nullptr;

Clipboard& Clipboard::Current() {
    static Clipboard memory;
    return installed ? *installed : memory;
}

void Clipboard::Install(Clipboard* clipboard) { installed = clipboard; }
