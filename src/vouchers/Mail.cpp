#include "vouchers/Mail.h"

#include <gsf/gsf.h>

#include <QStringDecoder>

#include "platform/Resources.h"
#include "resources/strings/document_view.h"

namespace {

template <class T>
using Owned = std::unique_ptr<T, decltype([](T* object) { g_object_unref(object); })>;

std::optional<QByteArray> ReadStream(GsfInfile& mail, const std::string& name) {
    const Owned<GsfInput> stream(gsf_infile_child_by_name(&mail, name.c_str()));
    if (!stream) return {};
    // Piece by piece: the length that a damaged file states may be anything.
    QByteArray bytes;
    while (const auto size = std::min<gsf_off_t>(gsf_input_remaining(stream.get()), 4096)) {
        const guint8* piece = gsf_input_read(stream.get(), size, nullptr);
        if (!piece) return {};
        bytes.append(reinterpret_cast<const char*>(piece), size);
    }
    return bytes;
}

// Escaped, in UTF-8.
std::optional<std::string> ReadText(GsfInfile& mail, const char* property) {
    const std::string name = std::string("__substg1.0_") + property;
    QString text;
    if (const auto wide = ReadStream(mail, name + "001F"))
        text = QStringDecoder(QStringDecoder::Utf16LE)(*wide);
    else if (const auto narrow = ReadStream(mail, name + "001E"))
        text = QString::fromStdString(ToUtf8(narrow->toStdString()));
    else
        return {};
    return text.remove(QChar::Null).toHtmlEscaped().toStdString();
}

}  // namespace

std::string MailAsHtml(const std::string& file) {
    const Owned<GsfInput> input(gsf_input_memory_new(reinterpret_cast<const guint8*>(file.data()), file.size(), false));
    const Owned<GsfInfile> mail(gsf_infile_msole_new(input.get(), nullptr));
    if (!mail) return {};

    constexpr std::pair<const char*, StringId> heads[] = {
        {"0C1A", Str::MailSender}, {"0E04", Str::MailRecipients}, {"0037", Str::MailSubject}};
    std::string rows;
    for (auto [property, label] : heads)
        if (const auto text = ReadText(*mail, property))
            rows += "<tr><th>" + ToUtf8(LoadStr(label)) + "</th><td>" + *text + "</td></tr>\n";
    const auto body = ReadText(*mail, "1000");
    if (rows.empty() && !body) return {};
    return "<!DOCTYPE html>\n<meta charset=\"utf-8\">\n"
           "<style>body { font: 10pt sans-serif; overflow-wrap: anywhere } p { white-space: pre-wrap }\n"
           "th { text-align: left; vertical-align: top; padding-right: 1em; white-space: nowrap }</style>\n"
           "<table>\n" +
           rows + "</table>\n<hr>\n<p>" + body.value_or("") + "</p>\n";
}
