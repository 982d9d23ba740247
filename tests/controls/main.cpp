#include <QApplication>

#include "Environment.h"
#include "controls/Keys.h"
#include "controls/Look.h"

// Deletes the forms that a test has left, which no event loop does here. They would see the events of all later tests.
struct DeleteLeftovers : testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
};

int main(int argc, char** argv) {
    const TestEnvironment environment;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // Without a screen, Qt prints a message for every list that opens.
    static const QtMessageHandler print =
        qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
            if (!text.startsWith(u"This plugin does not support")) print(type, context, text);
        });
    QApplication application(argc, argv);
    RouteKeys();
    ApplyLook(Look::Light);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new DeleteLeftovers);
    return RUN_ALL_TESTS();
}
