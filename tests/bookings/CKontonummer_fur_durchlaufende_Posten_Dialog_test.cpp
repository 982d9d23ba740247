#include <gtest/gtest.h>

#include "bookings/CKontonummer_fur_durchlaufende_Posten.h"
#include "controls/AnswerDialog.h"
#include "platform/CArchive.h"

using namespace std::string_literals;

TEST(DurchlaufendePosten, TheNumberIsReadAskedForAndStored) {
    const std::string bytes = "\1\0\0\0\4"s + "1590";
    CArchive in(bytes), out;
    CKontonummer_fur_durchlaufende_Posten question;
    question.Serialize(in);
    for (const bool confirm : {false, true})
        EXPECT_EQ(confirm, Answer(question, [=](QDialog& dialog, ControlSheet& sheet) {
                      EXPECT_EQ(sheet.GetText(5501), "1590");
                      sheet.SetTextNotify(5501, "1370");
                      if (qEnvironmentVariableIsSet("GALLERY"))
                          dialog.grab().save(qEnvironmentVariable("GALLERY") + QStringLiteral("/transit.png"));
                      Press(dialog, confirm ? QStringLiteral("OK") : QStringLiteral("Cancel"));
                  }));
    question.Serialize(out);
    EXPECT_EQ(out.GetBytes(), "\1\0\0\0\4"s + "1370");
}
