#include "controls/DataFormats.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QUrl>

#include "controls/QtText.h"
#include "util/Paths.h"

using namespace Qt::StringLiterals;

namespace {

const QString Private = u"application/x-kalu-"_s;
const QString RichText = u"text/rtf"_s;

QByteArray ToBytes(const std::string& bytes) { return {bytes.data(), static_cast<qsizetype>(bytes.size())}; }

}  // namespace

std::unique_ptr<QMimeData> ToMimeData(const COleDataObject& data) {
    auto result = std::make_unique<QMimeData>();
    for (auto& [format, bytes] : data.GetFormats()) {
        if (format == COleDataObject::PlainText)
            result->setText(ToQt(bytes));
        else if (format == COleDataObject::RichText)
            result->setData(RichText, ToBytes(bytes));
        else if (format == COleDataObject::FileName)
            result->setUrls({QUrl::fromLocalFile(QString::fromStdString(ToRealPath(bytes).string()))});
        else
            result->setData(Private + ToQt(format), ToBytes(bytes));
    }
    return result;
}

COleDataObject FromMimeData(const QMimeData& data) {
    COleDataSource result;
    for (const QString& format : data.formats())
        if (format.startsWith(Private))
            result.CacheData(FromQt(format.mid(Private.size())), data.data(format).toStdString());
    if (data.hasFormat(RichText)) result.CacheData(COleDataObject::RichText, data.data(RichText).toStdString());
    if (data.hasText()) result.CacheData(COleDataObject::PlainText, FromQt(data.text()));
    if (data.hasUrls() && data.urls().first().isLocalFile())
        result.CacheData(COleDataObject::FileName, FromRealPath(data.urls().first().toLocalFile().toStdString()));
    return result;
}

bool HoldsEntry(const QMimeData& data) {
    return std::ranges::any_of(data.formats(), [](const QString& format) { return format.startsWith(Private); });
}

void SystemClipboard::Set(COleDataSource data) {
    QGuiApplication::clipboard()->setMimeData(ToMimeData(data).release());
}

COleDataObject SystemClipboard::Get() const {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data ? FromMimeData(*data) : COleDataObject();
}
