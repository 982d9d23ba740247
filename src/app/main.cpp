#include "app/CmainApp.h"

int main(int argc, char** argv) {
    CmainApp program(argc, argv);
    return program.Run();
}
