#include "platform/web/UIWebView.h"

#include <QCoreApplication>
#include <QLocale>
#include <QMouseEvent>
#include <QUrl>
#include <QWidget>
#include <filesystem>
#include <utility>

#include "platform/device/DeviceRecord.h"
#include "platform/device/Modules.h"
#include "platform/device/NSBundle.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/net/HttpRequest.h"
#include "platform/views/HostedWidget.h"
#include "platform/web/Browser.h"
#include "platform/web/QuietStart.h"
#include "platform/web/StoppedNotice.h"

namespace {

constexpr double longestScript = 2;  // seconds that a script's result is waited for

/// None when the browser isn't installed with the client.
MakeBrowser* browserModule() {
    static auto* const make = [] {
        const QuietStart quiet;
        nameMachineZone();
        return reinterpret_cast<MakeBrowser*>(functionOfModule("kestbrowser", makeBrowserName));
    }();
    return make;
}

std::function<bool(const std::string&)>& fileGate() {
    static std::function<bool(const std::string&)> gate;
    return gate;
}

int currentUser = 0;
int openCount = 0;

class Cookies : public BrowserCookies {
  public:
    static Cookies& in(NSHTTPCookieStorage& storage) {
        static auto& all = *new std::map<NSHTTPCookieStorage*, Cookies>;
        return all.try_emplace(&storage, storage).first->second;
    }
    explicit Cookies(NSHTTPCookieStorage& storage) : store_(storage) {}

    int user() override { return currentUser; }
    std::vector<NSHTTPCookie> all() override { return store_.cookies(); }
    void add(const NSHTTPCookie& cookie) override {
        store_.setCookie(cookie, *NSURL::URLWithString("http:"));  // the cookie knows its domain
    }
    void setChangeHandler(std::function<void(bool)> handler) override {
        store_.setChangeHandler(std::move(handler));
    }
    void fetch(const std::string& url, Fetched done) override {
        const auto address = NSURL::URLWithString(url);
        if (!address) return done({}, {});
        const auto request = HttpRequest::requestWithURL(*address);
        request->setCookieStorage(store_);
        request->setCompletion(nullptr, [done](HttpRequest& answer) {
            if (answer.error() || answer.responseStatusCode() >= 400) return done({}, {});
            const std::string type = answer.responseHeader("Content-Type");
            done(type.empty() ? "application/octet-stream" : type, answer.responseBody());
        });
        request->startAsynchronous();
    }

  private:
    NSHTTPCookieStorage& store_;
};

/// What a browser shows itself; all else is for other programs.
bool isForBrowser(const std::string& url) {
    static const QStringList schemes{"http", "https",      "file",         "about", "data",
                                     "blob", "javascript", "applewebdata", ""};
    return schemes.contains(QUrl(QString::fromStdString(url)).scheme());
}

}  // namespace

struct UIWebView::Private : BrowserOwner {
    explicit Private(UIWebView& web) : view(web) {
        ++openCount;
        // The engine starts in Qt's language.
        const QLocale usual;
        QLocale::setDefault(QLocale(QString::fromStdString(DeviceRecord::current().locale())));
        browser.reset(browserModule()(*this, Cookies::in(*view.cookieStorage_)));
        QLocale::setDefault(usual);
        host = std::make_unique<HostedWidget>(view, browser->widget(), [&web] { return web.bounds(); });
        host->onScaled = [&web] { web.fitPage(); };
        browser->setLocalPagesReachNetwork(view.reachesNetwork_);
        for (const auto& [name, shared] : view.cookieHosts_) browser->shareCookies(name, shared);
    }

    bool mayNavigate(const std::string& url, UIWebViewNavigationType type,
                     const std::string& origin) override {
        return view.mayNavigate(url, type, origin);
    }
    bool isWithinLimit(const std::string& path) const {
        if (view.confinedTo_.empty()) return true;
        std::error_code error;
        const std::string file = std::filesystem::canonical(path, error),
                          limit = std::filesystem::canonical(view.confinedTo_, error);
        return !limit.empty() && (file + "/").starts_with(limit + "/");
    }
    bool mayReadFile(const std::string& path) override {
        return isWithinLimit(path) && fileGate() && fileGate()(path);
    }
    std::string authorityFile() override { return HttpRequest::extraAuthorityFile(); }
    bool mayComeFrom(const std::string& origin, const std::string& url, bool isOfFrame) override {
        return !view.delegate_ || view.delegate_->webViewMayComeFrom(origin, url, isOfFrame);
    }
    bool ask(const std::string& from, const std::string& message, bool canRefuse,
             std::string* text) override {
        bool agreed = false;
        stayDuring([&] { agreed = view.ask(from, message, canRefuse, text); });
        return agreed;
    }
    void stayDuring(const std::function<void()>& call) override {
        auto self = view.shared_from_this();
        call();
        RunLoop::main().post([self = std::move(self)] {});
    }
    void metFile(const std::string& url) override {
        const auto self = view.shared_from_this();
        view.refused_ = true;
        if (view.delegate_) view.delegate_->webViewDidMeetFile(view, url);
    }
    bool madeFile(const std::string& path, FileOfWebPage how) override {
        const auto self = view.shared_from_this();
        return view.delegate_ && view.delegate_->webViewDidMakeFile(view, path, how);
    }
    void keptPage() override {
        const auto self = view.shared_from_this();
        if (view.delegate_) view.delegate_->webViewDidKeepPage(view);
    }
    void loadStarted() override {
        const auto self = view.shared_from_this();
        view.loading_ = true;
        view.awaited_.reset();
        view.showStopped(false);
        if (view.delegate_) view.delegate_->webViewDidStartLoad(view);
    }
    void loadFinished(bool succeeded) override {
        const auto self = view.shared_from_this();
        view.loading_ = false;
        view.underWay_.reset();
        view.awaited_.reset();  // its page may have gone, and the answer with it
        view.fitPage();
        view.setNeedsDisplay();
        // The browser takes a refused navigation for a failed one.
        if (std::exchange(view.refused_, false) && !succeeded) return;
        view.ended(succeeded);
    }
    void stopped(bool isStopped) override {
        if (!view.asksUser_) view.showStopped(isStopped);
    }
    ~Private() { --openCount; }

    UIWebView& view;
    std::unique_ptr<HostedWidget> host;  // goes after the browser, which still talks to the widget
    std::unique_ptr<Browser> browser;
};

UIWebView::UIWebView(const CGRect& frame) : UIView(frame) {
    setBackgroundColor(UIColor::whiteColor());
    setClipsToBounds(true);
}

UIWebView::~UIWebView() = default;

void UIWebView::forgetUser() {
    ++currentUser;
}

bool UIWebView::isAnyOpen() {
    return openCount > 0;
}

Browser* UIWebView::browser() {
    if (!d_ && browserModule()) {
        d_ = std::make_unique<Private>(*this);
        fitPage();
    }
    return d_ ? d_->browser.get() : nullptr;
}

void UIWebView::ended(bool succeeded) {
    if (!delegate_) return;
    if (succeeded)
        delegate_->webViewDidFinishLoad(*this);
    else
        delegate_->webViewDidFailLoad(*this, "The page could not be loaded.");
}

bool UIWebView::mayNavigate(const std::string& url, UIWebViewNavigationType type, const std::string& origin) {
    const auto self = weak_from_this().lock();
    askingOrigin_ = origin;
    // Other programs are opened by links alone.
    if (type == UIWebViewNavigationType::Scripted && !isForBrowser(url))
        type = UIWebViewNavigationType::LinkClicked;
    refused_ = delegate_ && !delegate_->webViewShouldStartLoadWithRequest(*this, url, type);
    if (refused_) return false;
    if (isForBrowser(url)) return true;
    refused_ = true;
    if (const auto other = NSURL::URLWithString(url)) UIApplication::sharedApplication().openURL(*other);
    return false;
}

bool UIWebView::ask(const std::string& host, const std::string& message, bool canRefuse, std::string* text) {
    if (hasEnded_) return true;  // such as whether to leave it
    std::vector<std::string> buttons{NSLocalizedString("common.ok")};
    if (canRefuse) buttons.push_back(NSLocalizedString("common.cancel"));
    asksUser_ = true;
    underWay_.reset();
    const int answer = UIAlertView::askAndWait(host, message, buttons, text);
    asksUser_ = false;
    return answer == 0;
}

Browser* UIWebView::beginLoad() {
    Browser* const shown = browser();
    if (shown)
        underWay_ = RunLoop::main().beginWork();
    else
        RunLoop::main().callAfter(0, this, [this] { ended(false); });
    return shown;
}

void UIWebView::loadRequest(const NSURLRequest& request) {
    if (!isForBrowser(request.url)) {  // no browser is needed to dial a number
        mayNavigate(request.url, UIWebViewNavigationType::Other);
    } else if (Browser* const shown = beginLoad()) {
        // As a header the session would follow each redirect, to whatever host.
        NSURLRequest plain = request;
        if (const auto cookies = plain.headers.extract("Cookie"))
            shown->setCookies(request.url, cookies.mapped());
        shown->load(plain);
    }
}

void UIWebView::loadHTMLString(const std::string& html, const std::string& baseUrl) {
    if (Browser* const shown = beginLoad()) shown->loadMarkup([html] { return html; }, baseUrl, {});
}

void UIWebView::loadHTMLString(std::function<std::string()> html, const std::string& anchor) {
    if (Browser* const shown = beginLoad()) shown->loadMarkup(std::move(html), {}, anchor);
}

void UIWebView::endPage() {
    hasEnded_ = true;
    stopLoading();
    if (!currentUrl().empty()) loadHTMLString("");
}

void UIWebView::stopLoading() {
    underWay_.reset();
    if (d_) d_->browser->run(Browser::Stop);
}
void UIWebView::reload() {
    if (d_) d_->browser->run(Browser::Reload);
}
bool UIWebView::canGoBack() const {
    return d_ && d_->browser->canRun(Browser::Back);
}
bool UIWebView::canGoForward() const {
    return d_ && d_->browser->canRun(Browser::Forward);
}
bool UIWebView::goBack() {
    return d_ && d_->browser->run(Browser::Back);
}
void UIWebView::goForward() {
    if (d_) d_->browser->run(Browser::Forward);
}

std::string UIWebView::currentUrl() const {
    return d_ ? d_->browser->url() : std::string();
}

bool UIWebView::hasInput() const {
    return d_ && d_->browser->hasInput();
}

struct UIWebView::ScriptAnswer {
    std::string text;
    bool arrived = false;
};

std::string UIWebView::stringByEvaluatingJavaScriptFromString(const std::string& script) {
    const auto self = weak_from_this().lock();
    Browser* const shown = browser();
    if (!shown || asksUser_) return {};
    const auto answer = std::make_shared<ScriptAnswer>();  // it may come after the time is up
    shown->evaluate(script, [answer](const std::string& result) { *answer = {result, true}; });
    if (stoppedNotice_ || (awaited_ && !awaited_->arrived)) return {};
    awaited_ = answer;
    QtLoopHost::install().serveWhile([answer] { return !answer->arrived; }, longestScript);
    return answer->text;
}

void UIWebView::showStopped(bool isStopped) {
    if (isStopped == (stoppedNotice_ != nullptr)) return;
    setNeedsDisplay();
    d_->host->isAside = isStopped;
    if (!isStopped) return std::exchange(stoppedNotice_, nullptr)->removeFromSuperview();
    underWay_.reset();
    stoppedNotice_ = std::make_shared<StoppedNotice>(bounds(), [this] {
        showStopped(false);
        d_->browser->startAnew();
    });
    addSubview(stoppedNotice_);
}

void UIWebView::evaluateJavaScript(const std::string& script,
                                   std::function<void(const std::string&)> answer) {
    if (d_) d_->browser->evaluate(script, std::move(answer));
}

void UIWebView::shareCookies(const std::string& host, bool shared) {
    if (d_)
        d_->browser->shareCookies(host, shared);
    else
        cookieHosts_[host] = shared;
}

void UIWebView::setLocalPagesReachNetwork(bool reach) {
    reachesNetwork_ = reach;
    if (d_) d_->browser->setLocalPagesReachNetwork(reach);
}

void UIWebView::setFileGate(std::function<bool(const std::string&)> gate) {
    fileGate() = std::move(gate);
}

void UIWebView::setScalesPageToFit(bool fits) {
    scalesToFit_ = fits;
    fitPage();
}

void UIWebView::fitPage() {
    if (d_) d_->browser->setZoom(HostedWidget::scale(), scalesToFit_ ? bounds().size.width : 0);
}

void UIWebView::layoutSubviews() {
    fitPage();
}

void UIWebView::drawRect(const CGRect&, CGContext& context) {
    if (d_) d_->host->draw(context);
}

/// Without a desktop the browser's widget gets no mouse of its own.
void UIWebView::passOn(const UITouchSet& touches, int type) {
    QWidget* const target = d_ ? d_->browser->widget()->focusProxy() : nullptr;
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
