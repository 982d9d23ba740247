#include "vouchers/CWebViewer_Window.h"

#include <unistd.h>

#include <QLoggingCategory>
#include <QVBoxLayout>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineView>
#include <algorithm>
#include <memory>
#include <utility>

namespace fs = std::filesystem;

namespace {

class Page : public QWebEnginePage {
public:
    using QWebEnginePage::QWebEnginePage;

protected:
    // Lets only the pages load that the program asks for, and the frames in them.
    bool acceptNavigationRequest(const QUrl&, NavigationType type, bool isMainFrame) override {
        return type == NavigationTypeTyped || (!isMainFrame && type == NavigationTypeOther);
    }
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override {}
};

void PrepareEngine() {
    // As root, the web engine refuses to start with its sandbox.
    if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    // Drawing through the graphics card would make Qt create the main window anew.
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--disable-gpu --log-level=3");
    QLoggingCategory::setFilterRules(QStringLiteral("qt.webenginecontext=false"));
}

// Sees every request of the page. Its profile keeps nothing on disk.
class Guard : public QWebEngineUrlRequestInterceptor {
public:
    Guard() { Profile.setUrlRequestInterceptor(this); }
    void interceptRequest(QWebEngineUrlRequestInfo& request) override { request.block(!Allows(request.requestUrl())); }

    QWebEngineProfile Profile;
    fs::path Folder;  // without links

private:
    bool Allows(const QUrl& url) const {
        if (url.scheme() == u"data") return true;
        if (!url.isLocalFile() || !url.host().isEmpty() || Folder.empty()) return false;
        std::error_code error;
        const fs::path file = fs::canonical(url.toLocalFile().toStdString(), error);
        return fs::is_regular_file(file, error) && std::ranges::mismatch(Folder, file).in1 == Folder.end();
    }
};

class WebViewer : public CWebViewer {
public:
    WebViewer();
    // The page goes before its profile.
    ~WebViewer() override { delete m_view; }

    void Navigate(const fs::path& file) override;
    void Clear() override;

private:
    std::unique_ptr<Guard> m_guard;
    QWebEngineView* m_view;
};

WebViewer::WebViewer() {
    PrepareEngine();
    m_guard = std::make_unique<Guard>();
    for (auto feature : {QWebEngineSettings::JavascriptEnabled, QWebEngineSettings::PdfViewerEnabled,
                         QWebEngineSettings::ErrorPageEnabled, QWebEngineSettings::NavigateOnDropEnabled})
        m_guard->Profile.settings()->setAttribute(feature, false);
    m_view = new QWebEngineView(this);
    m_view->setPage(new Page(&m_guard->Profile, m_view));
    m_view->setContextMenuPolicy(Qt::NoContextMenu);
    auto layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_view);
}

void WebViewer::Navigate(const fs::path& file) {
    std::error_code error;
    const fs::path real = fs::canonical(file, error);
    m_guard->Folder = real.parent_path();
    m_view->load(QUrl::fromLocalFile(QString::fromStdString(real)));
}

void WebViewer::Clear() {
    if (!std::exchange(m_guard->Folder, {}).empty()) m_view->load(QUrl(QStringLiteral("about:blank")));
}

}  // namespace

extern "C" Q_DECL_EXPORT QWidget* MakeViewer() { return new WebViewer; }
