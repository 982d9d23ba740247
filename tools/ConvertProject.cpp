// Writes a project again in the format that the new file's extension names. The build makes the example with it.
#include <iostream>

#include "tree/CTreeDocument.h"
#include "util/Paths.h"

int main(int argc, char** argv) {
    if (argc != 3) {
        std::cerr << "Usage: convert-project FROM TO\n";
        return 2;
    }
    CTreeDocument document;
    const bool done = document.ReadAsTemplate(FromRealPath(argv[1])) && document.SaveCopy(FromRealPath(argv[2]));
    document.OnCloseDocument();
    return done ? 0 : 1;
}
