#include "vouchers/Mail.h"

#include <QStringDecoder>

#include "platform/Resources.h"
#include "resources/strings/document_view.h"
#include "vouchers/LateLibrary.h"

namespace {

std::optional<std::string> ReadStream(const std::string& mail, const std::string& name) {
    using Read = bool(const std::string& mail, const std::string& name, std::string& bytes);
    static const auto read = reinterpret_cast<Read*>(FindInLibrary("mailreader.so", "ReadMailStream"));
    std::string bytes;
    return read && read(mail, name, bytes) ? std::optional(bytes) : std::nullopt;
}

// The text of a property, escaped, in UTF-8.
std::optional<std::string> ReadText(const std::string& mail, const char* property) {
    const std::string name = std::string("__substg1.0_") + property;
    QString text;
    if (const auto wide = ReadStream(mail, name + "001F"))
        text = QStringDecoder(QStringDecoder::Utf16LE)(QByteArrayView(*wide));
    else if (const auto narrow = ReadStream(mail, name + "001E"))
        text = QString::fromStdString(ToUtf8(*narrow));
    else
        return {};
    return text.remove(QChar::Null).toHtmlEscaped().toStdString();
}

}  // namespace

std::string MailAsHtml(const std::string& file) {
    constexpr std::pair<const char*, StringId> heads[] = {
        {"0C1A", Str::MailSender}, {"0E04", Str::MailRecipients}, {"0037", Str::MailSubject}};
    std::string rows;
    for (auto [property, label] : heads)
        if (const auto text = ReadText(file, property))
            rows += "<tr><th>" + ToUtf8(LoadStr(label)) + "</th><td>" + *text + "</td></tr>\n";
    const auto body = ReadText(file, "1000");
    if (rows.empty() && !body) return {};
    return "<!DOCTYPE html>\n<meta charset=\"utf-8\">\n"
           "<style>body { font: 10pt sans-serif; overflow-wrap: anywhere } p { white-space: pre-wrap }\n"
           "th { text-align: left; vertical-align: top; padding-right: 1em; white-space: nowrap }</style>\n"
           "<table>\n" +
           rows + "</table>\n<hr>\n<p>" + body.value_or("") + "</p>\n";
}
