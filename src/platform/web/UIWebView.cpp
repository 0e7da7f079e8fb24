#include "platform/web/UIWebView.h"

#include <unistd.h>

#include <QCoreApplication>
#include <QMouseEvent>
#include <QWebEngineHistory>
#include <QWebEngineHttpRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineView>
#include <utility>

#include "platform/device/UIApplication.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/HostedWidget.h"
#include "platform/web/CookieBridge.h"
#include "platform/web/WebSchemes.h"

namespace {

constexpr double longestScript = 10;  // seconds that a script's result is waited for

/// One for all web views: they share cookies and cache.
QWebEngineProfile& sharedProfile() {
    static QWebEngineProfile* const profile = [] {
        // The browser's own fence doesn't work for the machine's administrator, as in containers.
        if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
        auto* const made = new QWebEngineProfile;
        WebSchemes::serve(*made);
        CookieBridge::connect(*made);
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

/// What a browser shows itself; all else is for other programs.
bool isForBrowser(const QUrl& url) {
    static const QStringList schemes{"http", "https",      "file",         "about", "data",
                                     "blob", "javascript", "applewebdata", ""};
    return schemes.contains(url.scheme());
}

}  // namespace

struct UIWebView::Browser {
    class Page : public QWebEnginePage {
      public:
        Page(UIWebView& view, QObject* parent) : QWebEnginePage(&sharedProfile(), parent), view_(view) {}
        bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool) override {
            return view_.mayNavigate(url.toString(QUrl::FullyEncoded).toStdString(), kindOf(type));
        }
        /// Links that ask for a new window open in this one.
        QWebEnginePage* createWindow(WebWindowType) override { return this; }

      private:
        UIWebView& view_;
    };

    explicit Browser(UIWebView& owner)
        : view(new QWebEngineView),
          page(new Page(owner, view)),
          host(owner, view, [&owner] { return owner.bounds(); }) {
        view->setPage(page);
        view->setContextMenuPolicy(Qt::NoContextMenu);
        page->settings()->setAttribute(QWebEngineSettings::ShowScrollBars, false);
        page->settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, true);
        page->setBackgroundColor(owner.opaque_ ? Qt::white : Qt::transparent);
    }
    ~Browser() {
        page->disconnect();
        if (!markup.empty()) WebSchemes::dropMarkup(markup);
    }

    QWebEngineView* view;
    Page* page;
    HostedWidget host;
    std::string markup;  // the address of the markup that is kept for this view
};

UIWebView::UIWebView(const CGRect& frame) : UIView(frame) {
    setBackgroundColor(UIColor::whiteColor());
    setClipsToBounds(true);
}

UIWebView::~UIWebView() = default;

UIWebView::Browser& UIWebView::browser() {
    if (browser_) return *browser_;
    browser_ = std::make_unique<Browser>(*this);
    QObject::connect(browser_->page, &QWebEnginePage::loadStarted, [this] {
        const auto self = shared_from_this();
        loading_ = true;
        if (delegate_) delegate_->webViewDidStartLoad(*this);
    });
    QObject::connect(browser_->page, &QWebEnginePage::loadFinished, [this](bool succeeded) {
        const auto self = shared_from_this();
        loading_ = false;
        fitPage();
        setNeedsDisplay();
        // The browser takes a refused navigation for a failed one.
        if (!delegate_ || (std::exchange(refused_, false) && !succeeded)) return;
        if (succeeded)
            delegate_->webViewDidFinishLoad(*this);
        else
            delegate_->webViewDidFailLoad(*this, "The page could not be loaded.");
    });
    fitPage();
    return *browser_;
}

bool UIWebView::mayNavigate(const std::string& url, UIWebViewNavigationType type) {
    const auto self = weak_from_this().lock();
    refused_ = delegate_ && !delegate_->webViewShouldStartLoadWithRequest(*this, url, type);
    if (refused_) return false;
    if (isForBrowser(QUrl(QString::fromStdString(url)))) return true;
    refused_ = true;
    if (const auto other = NSURL::URLWithString(url)) UIApplication::sharedApplication().openURL(*other);
    return false;
}

void UIWebView::loadRequest(const NSURLRequest& request) {
    const QUrl url = QUrl::fromUserInput(QString::fromStdString(request.url));
    if (!isForBrowser(url)) {  // no browser is needed to dial a number
        mayNavigate(request.url, UIWebViewNavigationType::Other);
        return;
    }
    QWebEngineHttpRequest wanted(
        url, request.method == "POST" ? QWebEngineHttpRequest::Post : QWebEngineHttpRequest::Get);
    for (const auto& [name, value] : request.headers)
        wanted.setHeader(QByteArray::fromStdString(name), QByteArray::fromStdString(value));
    if (request.method == "POST") wanted.setPostData(QByteArray::fromStdString(request.body));
    browser().page->load(wanted);
}

void UIWebView::loadHTMLString(const std::string& html, const std::string& baseUrl) {
    Browser& shown = browser();
    if (!baseUrl.empty())
        return shown.page->setHtml(QString::fromStdString(html), QUrl(QString::fromStdString(baseUrl)));
    if (!shown.markup.empty()) WebSchemes::dropMarkup(shown.markup);
    shown.markup = WebSchemes::keepMarkup(html);
    shown.page->load(QUrl(QString::fromStdString(shown.markup)));
}

void UIWebView::stopLoading() {
    if (browser_) browser_->page->triggerAction(QWebEnginePage::Stop);
}
void UIWebView::reload() {
    if (browser_) browser_->page->triggerAction(QWebEnginePage::Reload);
}
bool UIWebView::canGoBack() const {
    return browser_ && browser_->page->history()->canGoBack();
}
bool UIWebView::canGoForward() const {
    return browser_ && browser_->page->history()->canGoForward();
}
void UIWebView::goBack() {
    if (browser_) browser_->page->triggerAction(QWebEnginePage::Back);
}
void UIWebView::goForward() {
    if (browser_) browser_->page->triggerAction(QWebEnginePage::Forward);
}

std::string UIWebView::currentUrl() const {
    return browser_ ? browser_->page->url().toString(QUrl::FullyEncoded).toStdString() : std::string();
}

std::string UIWebView::stringByEvaluatingJavaScriptFromString(const std::string& script) {
    const auto self = weak_from_this().lock();
    struct Answer {
        std::string text;
        bool arrived = false;
    };
    const auto answer = std::make_shared<Answer>();  // it may come after the time is up
    browser().page->runJavaScript(QString::fromStdString(script), [answer](const QVariant& result) {
        answer->text = result.toString().toStdString();
        answer->arrived = true;
    });
    RunLoop::main().runWhile([answer] { return !answer->arrived; }, longestScript);
    return answer->text;
}

void UIWebView::setScalesPageToFit(bool fits) {
    scalesToFit_ = fits;
    fitPage();
}

void UIWebView::setOpaque(bool opaque) {
    opaque_ = opaque;
    if (!opaque) setBackgroundColor(UIColor::clearColor());
    if (browser_) browser_->page->setBackgroundColor(opaque ? Qt::white : Qt::transparent);
}

void UIWebView::fitPage() {
    if (!browser_) return;
    const double zoom = HostedWidget::scale();
    double fit = 1;
    const double width =
        browser_->page->contentsSize().width() / std::max(0.01, browser_->view->zoomFactor() / zoom);
    if (scalesToFit_ && width > bounds().size.width && width > 0) fit = bounds().size.width / width;
    browser_->view->setZoomFactor(zoom * fit);
}

void UIWebView::layoutSubviews() {
    fitPage();
}

void UIWebView::drawRect(const CGRect&, CGContext& context) {
    if (browser_) browser_->host.draw(context);
}

/// Without a desktop the browser's widget gets no mouse of its own.
void UIWebView::passOn(const UITouchSet& touches, int type) {
    QWidget* const target = browser_ ? browser_->view->focusProxy() : nullptr;
    if (!target) return;
    const CGPoint at = touches.front()->locationInView(this);
    const QPointF point(at.x * HostedWidget::scale(), at.y * HostedWidget::scale());
    const bool released = type == QEvent::MouseButtonRelease;
    QMouseEvent event(static_cast<QEvent::Type>(type), point, target->mapToGlobal(point),
                      type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      released ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(target, &event);
}

void UIWebView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    passOn(touches, QEvent::MouseButtonPress);
}
void UIWebView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    passOn(touches, QEvent::MouseMove);
}
void UIWebView::touchesEnded(const UITouchSet& touches, UIEvent&) {
    passOn(touches, QEvent::MouseButtonRelease);
}
