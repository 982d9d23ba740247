#include <malloc.h>

#include "app/CmainApp.h"

int main(int argc, char** argv) {
    // Memory that goes back to the system and is asked for again costs more than its use. The allocator learns these
    // two values by itself, but only once a project is open.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_TOP_PAD, 4 << 20);
    CmainApp program(argc, argv);
    return program.Run();
}
