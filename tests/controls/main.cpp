#include <QApplication>

#include "Environment.h"
#include "controls/Look.h"

int main(int argc, char** argv) {
    const TestEnvironment environment;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    ApplyLook(Look::Light);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
