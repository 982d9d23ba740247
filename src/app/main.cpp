#include <malloc.h>

#include "app/CmainApp.h"

int main(int argc, char** argv) {
    // Memory that goes back to the system and is asked for again costs more than its use. The allocator learns these
    // two values by itself, but only once a project is open.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_TOP_PAD, 4 << 20);
    // On Wayland no program can place its own windows, and a floating pane would cover the form.
    const bool choosesX = !qEnvironmentVariableIsSet("QT_QPA_PLATFORM") && qEnvironmentVariableIsSet("DISPLAY");
    if (choosesX) qputenv("QT_QPA_PLATFORM", "xcb;wayland");
    CmainApp program(argc, argv);
    if (choosesX) qunsetenv("QT_QPA_PLATFORM");  // not for the programs that this one starts
    return program.Run();
}
