#include <signal.h>
#include <unistd.h>

#include <QOpenGLContext>
#include <QPointer>
#include <QQuickWindow>
#include <QTimer>
#include <QWebEngineHistory>
#include <QWebEngineHttpRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineSettings>

#include "platform/web/Browser.h"
#include "platform/web/QuietStart.h"
#include "platform/web/engine/BrowserPage.h"
#include "platform/web/engine/ClientsWay.h"
#include "platform/web/engine/CookieBridge.h"
#include "platform/web/engine/WebPageWidget.h"
#include "platform/web/engine/WebSchemes.h"

// The engine asks for the format of the context that OpenGL views share, also when it uses none. The library
// exports this function, but has it in no public header.
void qt_gl_set_global_share_context(QOpenGLContext* context);

namespace {

constexpr double leastZoom = 0.25;  // the engine takes no smaller one
constexpr int layoutTime = 100;     // milliseconds for a page to follow a new size
constexpr int pulseTime = 3000;     // milliseconds between two questions whether the page still answers
constexpr int patienceTime = 200;   // milliseconds, while it hasn't
/// So often that time passes before the page counts as stopped. Only time in which the client serves the
/// engine brings an answer, and only that is counted.
constexpr int longestSilence = 30;
constexpr int longestStart = 300;  // until the first answer: its process may still be starting
/// Bytes. The engine takes such markup as an address of at most 2 MB, three bytes for one.
constexpr int longestMarkupWithBase = 690'000;

void prepareEngine() {
    // The browser's own fence doesn't work for the machine's administrator, as in containers.
    if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    // Pages are small here. With the graphics driver the whole window would have to be made anew for the
    // first of them, which the user sees, and the client would be 60 MB larger.
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    qt_gl_set_global_share_context(new QOpenGLContext);
    WebSchemes::registerSchemes();
    // A page that nobody sees may still look for news: its timers go on each second, not once a minute.
    // A shared worker belongs to no page, so nobody would be asked which files it may read.
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS",
            "--disable-features=IntensiveWakeUpThrottling --disable-shared-workers " +
                qgetenv("QTWEBENGINE_CHROMIUM_FLAGS"));
    ClientsWay::nameProxy();
}

QWebEngineProfile* makeProfile(BrowserCookies& cookies) {
    auto* const made = new QWebEngineProfile;
    const QString language = QLocale().name().replace('_', '-');
    made->setHttpAcceptLanguage(language + "," + language.left(2) + ";q=0.9");
    WebSchemes::serve(*made, cookies);
    CookieBridge::connect(*made, cookies);
    QObject::connect(made, &QWebEngineProfile::downloadRequested, &BrowserPage::metFile);
    return made;
}

/// One for all web views of a user that follow the same cookies: they share them, and the cache. Those of the
/// user before stay, as a view may still be in use.
QWebEngineProfile& sharedProfile(BrowserCookies& cookies) {
    struct Kept {
        QWebEngineProfile* profile = nullptr;
        int user = 0;
    };
    static std::map<BrowserCookies*, Kept> all;
    const QuietStart quiet;
    if (all.empty()) prepareEngine();
    auto& [profile, user] = all[&cookies];
    if (!profile || user != cookies.user()) {
        if (profile) profile->clearHttpCache();  // it would stay in memory until the client ends
        profile = makeProfile(cookies);
    }
    user = cookies.user();
    return *profile;
}

class WebEngineBrowser : public Browser {
  public:
    WebEngineBrowser(BrowserOwner& owner, QWebEngineProfile& profile)
        : owner_(owner), view_(new WebPageWidget), page_(new BrowserPage(owner, profile, view_)) {
        view_->setPage(page_);
        view_->watchScrolling();
        view_->onInput = [page = page_] { page->noteInput(); };
        view_->setContextMenuPolicy(Qt::NoContextMenu);
        QObject::connect(page_, &QWebEnginePage::loadFinished, [this](bool succeeded) {
            if (!succeeded) return;
            hasAnswered_ = true;
            const bool wasFitted = view_->zoomFactor() < zoom_ - 0.01;
            view_->setZoomFactor(zoom_);
            QTimer::singleShot(wasFitted ? layoutTime : 0, &alive_, [this] { fit(); });
        });
        QObject::connect(page_, &QWebEnginePage::loadStarted, [this, &owner] {
            isAsked_ = hasEnded_ = false;
            pulse_.start(pulseTime);
            owner.loadStarted();
        });
        QObject::connect(page_, &QWebEnginePage::loadFinished,
                         [&owner](bool succeeded) { owner.loadFinished(succeeded); });
        QObject::connect(page_, &QWebEnginePage::urlChanged, [this] { hasSteppedBack_ = false; });
        QObject::connect(page_, &QWebEnginePage::renderProcessTerminated, [this] { processEnded(); });
        QObject::connect(&pulse_, &QTimer::timeout, [this] { feelPulse(); });
    }
    ~WebEngineBrowser() override {
        view_->clearFocus();  // else Qt would press the tab key, which begins an edit in the next field
        page_->disconnect();
        pulse_.disconnect();
        page_->leaveOwner();
        for (const QUrl& address : markups_) WebSchemes::dropMarkup(address);
    }

    QWidget* widget() override { return view_; }

    void load(const NSURLRequest& request) override {
        QWebEngineHttpRequest wanted(
            QUrl::fromUserInput(QString::fromStdString(request.url)),
            request.method == "POST" ? QWebEngineHttpRequest::Post : QWebEngineHttpRequest::Get);
        for (const auto& [name, value] : request.headers)
            wanted.setHeader(QByteArray::fromStdString(name), QByteArray::fromStdString(value));
        if (request.method == "POST") wanted.setPostData(QByteArray::fromStdString(request.body));
        page_->nextIsAwaited = request.isAwaited;
        page_->load(wanted);
    }

    void loadMarkup(std::function<std::string()> html, const std::string& baseUrl,
                    const std::string& anchor) override {
        if (const QUrl base(QString::fromStdString(baseUrl)); !base.isEmpty()) {
            QByteArray markup = QByteArray::fromStdString(html());
            if (markup.size() <= longestMarkupWithBase)
                return page_->setHtml(QString::fromUtf8(markup), base);
            const bool hasDoctype = markup.left(200).trimmed().toLower().startsWith("<!doctype");
            markup.insert(hasDoctype ? markup.indexOf('>') + 1 : 0,
                          "<base href=\"" + base.toEncoded() + "\">");
            html = [text = markup.toStdString()] { return text; };
        }
        dropUnreachable();
        markups_.append(WebSchemes::keepMarkup(std::move(html)));
        QUrl address = markups_.last();
        if (!anchor.empty()) address.setFragment(QString::fromStdString(anchor));
        page_->load(address);
    }

    /// The engine passes over pages that have led on by themselves. Where there are no others it still says
    /// that there is a way back, and does nothing. A second tap may come while the page before is on its way;
    /// whoever taps once more wants to leave.
    bool run(Command command) override {
        const bool wasStepping = isSteppingBack();
        const int left = page_->history()->currentItemIndex();
        page_->triggerAction(actionOf(command));
        hasSteppedBack_ = command == Back && page_->history()->currentItemIndex() != left;
        return command != Back || hasSteppedBack_ || wasStepping;
    }
    bool canRun(Command command) const override {
        return page_->action(actionOf(command))->isEnabled() || (command == Back && isSteppingBack());
    }
    void startAnew() override {
        const qint64 process = hasEnded_ ? 0 : page_->renderProcessPid();
        startsAnew_ = process > 0 && kill(pid_t(process), SIGKILL) == 0;
        if (!startsAnew_) run(Reload);
    }
    std::string url() const override { return page_->url().toString(QUrl::FullyEncoded).toStdString(); }
    bool hasInput() const override { return page_->hasInput(); }

    void evaluate(const std::string& script, std::function<void(const std::string&)> answer) override {
        page_->runJavaScript(QString::fromStdString(script),
                             [answer = std::move(answer)](const QVariant& result) {
                                 answer(result.toString().toStdString());
                             });
    }

    void setLocalPagesReachNetwork(bool reach) override {
        page_->settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, reach);
    }
    void shareCookies(const std::string& host, bool shared) override { page_->shareCookies(host, shared); }
    void setCookies(const std::string& url, const std::string& cookies) override {
        CookieBridge::set(*page_->profile(), QUrl(QString::fromStdString(url)),
                          QByteArray::fromStdString(cookies));
    }

    void setZoom(double zoom, double width) override {
        if (zoom == zoom_ && width == fitWidth_) return;
        zoom_ = zoom;
        fitWidth_ = width;
        view_->setZoomFactor(zoom);
        QTimer::singleShot(layoutTime, &alive_, [this] { fit(); });
    }

  private:
    /// Until the page before has arrived; the rest of it may take long.
    bool isSteppingBack() const { return hasSteppedBack_ && page_->isLoading(); }

    void processEnded() {
        hasEnded_ = true;
        pulse_.stop();
        if (std::exchange(startsAnew_, false)) return void(run(Reload));
        owner_.stopped(true);
    }

    /// Of the markup only what the way back or forward still leads to is kept.
    void dropUnreachable() {
        QSet<QUrl> reachable{page_->requestedUrl().adjusted(QUrl::RemoveFragment)};
        for (const QWebEngineHistoryItem& one : page_->history()->items())
            reachable.insert(one.url().adjusted(QUrl::RemoveFragment));
        markups_.removeIf([&reachable](const QUrl& address) {
            if (reachable.contains(address)) return false;
            WebSchemes::dropMarkup(address);
            return true;
        });
    }

    /// The engine doesn't tell of a page whose script never ends.
    void feelPulse() {
        if (isAsked_) {
            if (++silence_ >= (hasAnswered_ ? longestSilence : longestStart)) owner_.stopped(true);
            return;
        }
        isAsked_ = true;
        silence_ = 0;
        pulse_.start(patienceTime);
        page_->runJavaScript("1", QWebEngineScript::ApplicationWorld,
                             [this, alive = QPointer(&alive_)](const QVariant& answer) {
                                 if (!alive) return;
                                 isAsked_ = false;  // without a value another page has come between
                                 if (!hasEnded_) pulse_.start(pulseTime);
                                 if (!answer.isValid()) return;
                                 hasAnswered_ = true;
                                 owner_.stopped(false);
                             });
    }

    /// Only the page knows whether it is wider than the view or just fills it.
    void fit() {
        if (fitWidth_ <= 0) return view_->setZoomFactor(zoom_);
        const char* const overflowing =
            "(whole => whole > innerWidth + 1 ? whole : 0)(document.scrollingElement?.scrollWidth)";
        page_->runJavaScript(overflowing, QWebEngineScript::ApplicationWorld,
                             [this, alive = QPointer(&alive_)](const QVariant& answer) {
                                 const double whole = answer.toDouble();
                                 if (alive && whole > fitWidth_)
                                     view_->setZoomFactor(std::max(leastZoom, zoom_ * fitWidth_ / whole));
                             });
    }

    static QWebEnginePage::WebAction actionOf(Command command) {
        static constexpr QWebEnginePage::WebAction actions[] = {
            QWebEnginePage::Stop, QWebEnginePage::Reload, QWebEnginePage::Back, QWebEnginePage::Forward};
        return actions[command];
    }
    BrowserOwner& owner_;
    WebPageWidget* view_;
    BrowserPage* page_;
    QTimer pulse_;
    bool hasSteppedBack_ = false;
    bool isAsked_ = false;  // and hasn't answered yet
    bool hasAnswered_ = false;
    int silence_ = 0;
    bool hasEnded_ = false, startsAnew_ = false;  // the page's process
    QObject alive_;                               // late answers of the engine ask for it
    double zoom_ = 1;
    double fitWidth_ = 0;  // points; 0: pages keep their size
    QList<QUrl> markups_;  // the addresses of the markup that is kept for this view
};

}  // namespace

extern "C" Browser* makeKestBrowser(BrowserOwner& owner, BrowserCookies& cookies) {
    return new WebEngineBrowser(owner, sharedProfile(cookies));
}
