#include <QApplication>

#include "Environment.h"
#include "controls/Look.h"

int main(int argc, char** argv) {
    const TestEnvironment environment;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // Without a screen, every list that opens would be remarked on.
    static const QtMessageHandler print =
        qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
            if (!text.startsWith(u"This plugin does not support")) print(type, context, text);
        });
    QApplication application(argc, argv);
    ApplyLook(Look::Light);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
