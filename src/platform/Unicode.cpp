#include "platform/Unicode.h"

#include <QString>

std::string ComposeLetters(const std::string& utf8) {
    return QString::fromStdString(utf8).normalized(QString::NormalizationForm_C).toStdString();
}
