#include <QApplication>

#include "controls/Look.h"

int main(int argc, char** argv) {
    QApplication program(argc, argv);
    ApplyLook(Look::Light);
    return QApplication::exec();
}
