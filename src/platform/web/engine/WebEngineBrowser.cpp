#include <unistd.h>

#include <QWebEngineHttpRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineView>

#include "platform/web/Browser.h"
#include "platform/web/engine/CookieBridge.h"
#include "platform/web/engine/WebSchemes.h"

namespace {

/// One for all web views: they share cookies and cache.
QWebEngineProfile& sharedProfile(BrowserCookies& cookies) {
    static QWebEngineProfile* const profile = [&] {
        // The browser's own fence doesn't work for the machine's administrator, as in containers.
        if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
        WebSchemes::registerSchemes();
        auto* const made = new QWebEngineProfile;
        WebSchemes::serve(*made);
        CookieBridge::connect(*made, cookies);
        return made;
    }();
    return *profile;
}

UIWebViewNavigationType kindOf(QWebEnginePage::NavigationType type) {
    switch (type) {
        case QWebEnginePage::NavigationTypeLinkClicked:
            return UIWebViewNavigationType::LinkClicked;
        case QWebEnginePage::NavigationTypeFormSubmitted:
            return UIWebViewNavigationType::FormSubmitted;
        case QWebEnginePage::NavigationTypeBackForward:
            return UIWebViewNavigationType::BackForward;
        case QWebEnginePage::NavigationTypeReload:
            return UIWebViewNavigationType::Reload;
        default:
            return UIWebViewNavigationType::Other;
    }
}

class Page : public QWebEnginePage {
  public:
    Page(BrowserOwner& owner, QWebEngineProfile& profile, QObject* parent)
        : QWebEnginePage(&profile, parent), owner_(&owner) {}
    /// The widget outlives its web view for a moment.
    void leaveOwner() { owner_ = nullptr; }
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool) override {
        return owner_ && owner_->mayNavigate(url.toString(QUrl::FullyEncoded).toStdString(), kindOf(type));
    }
    /// Links that ask for a new window open in this one.
    QWebEnginePage* createWindow(WebWindowType) override { return this; }

  private:
    BrowserOwner* owner_;
};

class WebEngineBrowser : public Browser {
  public:
    WebEngineBrowser(BrowserOwner& owner, BrowserCookies& cookies)
        : view_(new QWebEngineView), page_(new Page(owner, sharedProfile(cookies), view_)) {
        view_->setPage(page_);
        view_->setContextMenuPolicy(Qt::NoContextMenu);
        page_->settings()->setAttribute(QWebEngineSettings::ShowScrollBars, false);
        page_->settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, true);
        QObject::connect(page_, &QWebEnginePage::loadStarted, [&owner] { owner.loadStarted(); });
        QObject::connect(page_, &QWebEnginePage::loadFinished,
                         [&owner](bool succeeded) { owner.loadFinished(succeeded); });
    }
    ~WebEngineBrowser() override {
        page_->disconnect();
        page_->leaveOwner();
        if (!markup_.empty()) WebSchemes::dropMarkup(markup_);
    }

    QWidget* widget() override { return view_; }

    void load(const NSURLRequest& request) override {
        QWebEngineHttpRequest wanted(
            QUrl::fromUserInput(QString::fromStdString(request.url)),
            request.method == "POST" ? QWebEngineHttpRequest::Post : QWebEngineHttpRequest::Get);
        for (const auto& [name, value] : request.headers)
            wanted.setHeader(QByteArray::fromStdString(name), QByteArray::fromStdString(value));
        if (request.method == "POST") wanted.setPostData(QByteArray::fromStdString(request.body));
        page_->load(wanted);
    }

    void loadMarkup(const std::string& html, const std::string& baseUrl) override {
        if (!baseUrl.empty())
            return page_->setHtml(QString::fromStdString(html), QUrl(QString::fromStdString(baseUrl)));
        if (!markup_.empty()) WebSchemes::dropMarkup(markup_);
        markup_ = WebSchemes::keepMarkup(html);
        page_->load(QUrl(QString::fromStdString(markup_)));
    }

    void run(Command command) override { page_->triggerAction(actionOf(command)); }
    bool canRun(Command command) const override { return page_->action(actionOf(command))->isEnabled(); }
    std::string url() const override { return page_->url().toString(QUrl::FullyEncoded).toStdString(); }

    void evaluate(const std::string& script, std::function<void(const std::string&)> answer) override {
        page_->runJavaScript(QString::fromStdString(script),
                             [answer = std::move(answer)](const QVariant& result) {
                                 answer(result.toString().toStdString());
                             });
    }

    void setOpaque(bool opaque) override { page_->setBackgroundColor(opaque ? Qt::white : Qt::transparent); }

    void setZoom(double zoom, double width) override {
        const double whole = page_->contentsSize().width() / std::max(0.01, view_->zoomFactor() / zoom);
        view_->setZoomFactor(width > 0 && whole > width ? zoom * width / whole : zoom);
    }

  private:
    static QWebEnginePage::WebAction actionOf(Command command) {
        static constexpr QWebEnginePage::WebAction actions[] = {
            QWebEnginePage::Stop, QWebEnginePage::Reload, QWebEnginePage::Back, QWebEnginePage::Forward};
        return actions[command];
    }
    QWebEngineView* view_;
    Page* page_;
    std::string markup_;  // the address of the markup that is kept for this view
};

}  // namespace

extern "C" Browser* makeKestBrowser(BrowserOwner& owner, BrowserCookies& cookies) {
    return new WebEngineBrowser(owner, cookies);
}
