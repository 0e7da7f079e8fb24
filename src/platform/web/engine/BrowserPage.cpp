#include "platform/web/engine/BrowserPage.h"

#include <unistd.h>

#include <QAuthenticator>
#include <QDir>
#include <QFileDialog>
#include <QMimeDatabase>
#include <QPointer>
#include <QTemporaryDir>
#include <QTimer>
#include <QUuid>
#include <QWebEngineCertificateError>
#include <QWebEngineDownloadRequest>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>

#include "platform/web/Browser.h"
#include "platform/web/engine/ClientsWay.h"
#include "platform/web/engine/CookieBridge.h"
#include "platform/web/engine/WebPageWidget.h"
#include "platform/web/engine/WebSchemes.h"

namespace {

constexpr int answerIsGone = -400;  // the engine's number: the answer to a form hasn't been kept
constexpr int settingTime = 100;    // milliseconds until the engine goes by a changed setting
constexpr int linkTime = 1000;      // milliseconds from a click on a link until it leads on, at most
/// So much may a page put before the user while he doesn't touch it. Without an end he would never get out.
constexpr int mostQuestions = 10;  // links that its scripts click count, too
constexpr int mostFiles = 50;
constexpr int mostAsked = 100;   // requests whose answer is awaited
constexpr int quietTime = 1000;  // milliseconds without a box, in which the user can leave
constexpr int runTime = 5000;    // milliseconds between two files that a page makes in one run, at most
/// Bytes of the files that it makes itself, or it would fill the disk. Empty ones count, too.
constexpr qint64 leastCounted = 1 << 20, mostMade = 1000 * leastCounted;
constexpr qint64 toldOfRoom = 2 * mostMade;  // the user knows that there is none left
constexpr int leavingTime = 10000;           // milliseconds until the engine has left a file
constexpr int burstTime = 50;                // milliseconds between two looks for what has come of a file

/// What asks for a new window leads on in this one, as any other link does. The engine would put an empty
/// page in the place of this one first, and its owner may not even let it go there.
constexpr char stayHere[] = R"((() => {
    const whole = () => { try { return top.document } catch { return null } };
    const hasFrame = (page, name) => [...page.querySelectorAll('iframe, frame')].some(one =>
        one.name == name || (one.contentDocument && hasFrame(one.contentDocument, name)));
    const isElsewhere = name => /^_(blank|new)$/i.test(name) ||
        (/^[^_]/.test(name) && whole() && !hasFrame(whole(), name));
    const usual = () => document.querySelector('base[target]')?.target || '';
    // A frame in a sandbox can't lead the whole page: the engine asks the client for a window then, which gets
    // no form's fields.
    const reach = one => self != top && origin == 'null' &&
        one.getAttribute('method')?.toLowerCase() != 'post' ? '_blank' : '_top';
    const stay = one => {
        if (isElsewhere(one.getAttribute('target') || usual())) one.setAttribute('target', reach(one));
    };
    addEventListener('click', event => {
        const link = event.composedPath().find(one => one.matches?.('a, area'));
        if (link) stay(link);
    }, true);
    addEventListener('submit', event => {
        const button = event.submitter;
        if (isElsewhere(button?.formTarget || '')) button.formTarget = '_top';
        stay(event.target);
    }, true);
    // When a script calls these, no event comes.
    for (const [kind, name] of [[HTMLFormElement, 'submit'], [HTMLAnchorElement, 'click']]) {
        const act = kind.prototype[name];
        kind.prototype[name] = function() { stay(this); act.call(this) };
    }
    const open = window.open;
    window.open = function(url, name) {
        dispatchEvent(new Event('kestopen'));
        if (!isElsewhere(name || '_blank')) return open.apply(window, arguments);
        if (url && url != 'about:blank') {
            const isAsked = navigator.userActivation.isActive;
            // Before its load has ended the engine would leave this page out of the way back.
            const comesWithPage = !isAsked && self == top && /^http/.test(location.protocol) &&
                !performance.timing.loadEventEnd;
            const led = comesWithPage ? null : open.call(window, url, '_top');
            if (led) return led;
            if (isAsked || comesWithPage) open.apply(window, arguments);
        }
        // To be written into, which nobody sees, or to be led on later.
        return new Proxy({document: document.implementation.createHTMLDocument(''), closed: false,
            get location() { return top.location }, set location(to) { top.location = to }},
            {get: (own, name) => name in own ? own[name] :
                typeof window[name] == 'function' ? () => {} : undefined});
    };
    // What an "onclick" calls "open" is this one.
    const begin = Document.prototype.open;
    Document.prototype.open = function(...all) {
        return all.length > 2 ? window.open(...all) : begin.apply(this, all);
    };
})())";

/// The engine calls it a click on a link, too, when a script gives the page another address.
constexpr char tellOfLinks[] = R"((() => {
    const tell = what => console.log(GREETING + what);
    const linkOf = event => event.composedPath().find(one => one.matches?.('a[href], area[href]'));
    addEventListener('click', event => {
        if (!linkOf(event)) return;
        tell('link');
        setTimeout(() => { if (event.defaultPrevented) tell('script') });
    }, true);
    addEventListener('kestopen', () => tell('link'));
})())";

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

std::string textOf(const QUrl& url) {
    return url.toString(QUrl::FullyEncoded).toStdString();
}

/// All that live.
QList<BrowserPage*>& pages() {
    static QList<BrowserPage*> all;
    return all;
}

QUrl originOf(const QUrl& url) {
    return url.adjusted(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

bool isForMainFrame(const QWebEngineUrlRequestInfo& request) {
    return request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeMainFrame;
}

/// Whether the client itself asks for it. Documents that hide their origin have no name either, but navigate
/// in other ways.
bool isOfClient(const QWebEngineUrlRequestInfo& request) {
    using Info = QWebEngineUrlRequestInfo;
    const auto type = request.navigationType();
    return request.initiator().isEmpty() && isForMainFrame(request) &&
           (type == Info::NavigationTypeTyped || type == Info::NavigationTypeReload ||
            type == Info::NavigationTypeBackForward);
}

/// Whether the answer may turn out to be a file, unlike that of a picture or a script of a page.
bool mayBeFile(const QWebEngineUrlRequestInfo& request) {
    using Info = QWebEngineUrlRequestInfo;
    const auto type = request.resourceType();
    return type == Info::ResourceTypeMainFrame || type == Info::ResourceTypeSubFrame ||
           type == Info::ResourceTypeSubResource || type == Info::ResourceTypeUnknown;
}

/// Where a file comes to lie until its owner has it. Nothing stays when the page goes before.
struct PlaceOfFile {
    explicit PlaceOfFile(QWebEngineDownloadRequest* of) : file(of) {}
    ~PlaceOfFile() {
        if (file && !file->isFinished()) file->cancel();
        // The engine takes its file away on a thread of its own, which may be late and make the folder anew.
        QTimer::singleShot(leavingTime, [path = folder.path()] { rmdir(path.toLocal8Bit()); });
    }
    /// Bytes that have come since the last call.
    qint64 grown() {
        qint64 now = 0;
        for (const QFileInfo& one : QDir(folder.path()).entryInfoList(QDir::Files)) now += one.size();
        const qint64 before = std::exchange(size, std::max(size, now));
        return size - before;
    }
    QPointer<QWebEngineDownloadRequest> file;
    QTemporaryDir folder;
    qint64 size = 0;
    QTimer burst;
};

}  // namespace

class BrowserPage::Watcher : public QWebEngineUrlRequestInterceptor {
  public:
    explicit Watcher(BrowserPage& page) : QWebEngineUrlRequestInterceptor(&page), page_(page) {}
    void interceptRequest(QWebEngineUrlRequestInfo& request) override { page_.watch(request); }

  private:
    BrowserPage& page_;
};

BrowserPage::BrowserPage(BrowserOwner& owner, QWebEngineProfile& profile, QObject* parent)
    : QWebEnginePage(&profile, parent), owner_(&owner), greeting_(QUuid::createUuid().toString()) {
    setUrlRequestInterceptor(new Watcher(*this));
    settings()->setAttribute(QWebEngineSettings::ShowScrollBars, false);
    settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, true);
    settings()->setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
    // What misses a field would put a foreign page in place of the half-filled one, with no way back.
    settings()->setAttribute(QWebEngineSettings::NavigateOnDropEnabled, false);
    // Nobody is asked for a name: the server's own page tells that one is wanted. Left as it is, the answer
    // would be an empty name, again and again.
    connect(this, &QWebEnginePage::authenticationRequired,
            [](const QUrl&, QAuthenticator* answer) { *answer = {}; });
    connect(this, &QWebEnginePage::proxyAuthenticationRequired,
            [tried = QSet<QUrl>()](const QUrl& url, QAuthenticator* answer) mutable {
                *answer = {};
                if (tried.remove(url)) return;  // refused: only the next load tries again
                tried.insert(url);
                *answer = ClientsWay::proxyLogin(url);
            });
    connect(this, &QWebEnginePage::certificateError, [this](QWebEngineCertificateError error) {
        if (owner_ && ClientsWay::isVouchedFor(error, owner_->authorityFile())) error.acceptCertificate();
    });
    connect(this, &QWebEnginePage::loadingChanged, [this](const QWebEngineLoadingInfo& load) {
        if (load.status() == QWebEngineLoadingInfo::LoadFailedStatus) loadFailed(load);
    });
    // Unanswered, a site would wait for ever.
    connect(this, &QWebEnginePage::featurePermissionRequested, [this](const QUrl& site, Feature feature) {
        setFeaturePermission(site, feature, PermissionDeniedByUser);
    });
    connect(this, &QWebEnginePage::renderProcessTerminated, [this] { keepPage(false); });
    connect(this, &QWebEnginePage::newWindowRequested, this, &BrowserPage::leadTo);
    const auto begin = [this](const QString& source, QWebEngineScript::ScriptWorldId world, bool inFrames) {
        QWebEngineScript script;
        script.setSourceCode(source);
        script.setInjectionPoint(QWebEngineScript::DocumentCreation);
        script.setWorldId(world);
        script.setRunsOnSubFrames(inFrames);
        scripts().insert(script);
    };
    const QString ownName = "'" + greeting_ + "'";
    begin("console.log(" + ownName + " + location.protocol)", QWebEngineScript::ApplicationWorld, false);
    begin(QString(tellOfLinks).replace("GREETING", ownName), QWebEngineScript::ApplicationWorld, true);
    begin(stayHere, QWebEngineScript::MainWorld, true);
    pages().prepend(this);
}

BrowserPage::~BrowserPage() {
    pages().removeOne(this);
}

bool BrowserPage::acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) {
    if (!owner_) return false;
    // The button of the engine's own page about an error, which shows only while this is set.
    if (type == NavigationTypeLinkClicked && settings()->testAttribute(QWebEngineSettings::ErrorPageEnabled))
        type = NavigationTypeReload;
    // Who sends a message is known only when it has become a request, which then leads nowhere.
    if (WebSchemes::isMessage(url)) {
        messageType_ = type;
        (type == NavigationTypeRedirect ? redirected_ : sent_).append({url, isMainFrame});
        return true;
    }
    const std::string address = WebSchemes::isMarkup(url) ? "about:blank" : textOf(url);
    auto kind = kindOf(type);
    if (kind == UIWebViewNavigationType::LinkClicked) {
        const bool isLink = link_.isValid() && link_.elapsed() < linkTime && ++questions_ <= mostQuestions;
        kind = !isMainFrame
                   ? isLink ? UIWebViewNavigationType::FrameLinkClicked : UIWebViewNavigationType::Other
               : isLink ? UIWebViewNavigationType::LinkClicked
                        : UIWebViewNavigationType::Scripted;
    }
    if (!isMainFrame && kind == UIWebViewNavigationType::FormSubmitted)
        kind = UIWebViewNavigationType::FrameFormSubmitted;
    // On the way back a page's frames come this way, too, each when it likes.
    if (!isMainFrame && kind == UIWebViewNavigationType::BackForward) kind = UIWebViewNavigationType::Other;
    // A page that shows itself again. The client's own wish to reload it has another type.
    const bool isOwnReload = type == NavigationTypeRedirect || type == NavigationTypeLinkClicked;
    if (isMainFrame && isOwnReload && WebSchemes::isMarkup(url)) kind = UIWebViewNavigationType::Scripted;
    link_.invalidate();
    if (!mayRead(url) || !owner_->mayNavigate(address, kind, {})) return false;
    if (type == NavigationTypeRedirect) {
        // The engine has followed it before its request can be refused.
        for (const auto& [visit, sites] : visited_.asKeyValueRange())
            for (const QUrl& site : sites)
                if (visit.first == isMainFrame && !owner_->mayComeFrom(textOf(site), address, !isMainFrame))
                    return false;
        redirected_.append({url, isMainFrame});
    }
    noteVisit(url, type, isMainFrame);
    return true;
}

void BrowserPage::noteInput() {
    isAwaited_ = hasInput_ = true;
    made_ = questions_ = files_ = failures_ = 0;
    pages().move(pages().indexOf(this), 0);
}

/// What the script that is put into each page can't lead on itself: from frames in a sandbox, by the middle
/// button, or while the page still loads. The engine doesn't tell which page asks, so it gets no further than
/// any site.
void BrowserPage::leadTo(const QWebEngineNewWindowRequest& window) {
    const QUrl url = window.requestedUrl();
    const std::string address = textOf(url);
    const bool isAsked = window.isUserInitiated(), isWeb = url.scheme().startsWith("http");
    if (!isAsked && (isOnWayBack_ || !isLoading())) return;  // a notice that was seen, or an advertisement
    const bool isForOthers = url.scheme() == "mailto" || url.scheme() == "tel";
    if (!owner_ || (!isWeb && !(isAsked && isForOthers))) return;
    const auto type = isAsked ? UIWebViewNavigationType::LinkClicked : UIWebViewNavigationType::Other;
    if (!owner_->mayNavigate(address, type, {}) || !owner_->mayComeFrom({}, address, false) || !isWeb) return;
    loadNext(url);
}

/// For an answer that may turn out to be a file.
void BrowserPage::noteAsked(const QWebEngineUrlRequestInfo& request) {
    const QUrl url = request.requestUrl();
    // After a redirect the type still tells of the form.
    const std::pair asked(
        url, request.requestMethod() == "POST" ||
                 request.navigationType() == QWebEngineUrlRequestInfo::NavigationTypeFormSubmitted);
    // Of several pages the last one that has asked gets the file.
    for (BrowserPage* page : pages())
        page->asked_.removeIf(
            [&](const auto& one) { return one.first == url && (page != this || one == asked); });
    asked_.append(asked);
    if (asked_.size() > mostAsked) asked_.removeFirst();
}

void BrowserPage::watch(QWebEngineUrlRequestInfo& request) {
    const QUrl url = request.requestUrl();
    if (!owner_ || !mayRead(url)) return request.block(true);
    if (const QUrl wanted = WebSchemes::wantedOfClient(url); !wanted.isEmpty() && !hasSessionAt(wanted))
        return request.block(true);
    // The engine keeps local pages from the network, but for these.
    if (url.scheme().startsWith("ws") && (this->url().isLocalFile() || request.initiator().isLocalFile()) &&
        !settings()->testAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls))
        return request.block(true);
    // A foreign page can learn the markup's address, and lead a frame of the markup there. Shown once more,
    // its scripts would call the app again. As a text it does no harm.
    const bool isPageOrText =
        isForMainFrame(request) || request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeXhr;
    if (WebSchemes::isMarkup(url) && !isOfClient(request) &&
        !(isPageOrText && WebSchemes::liesInMarkup(request.initiator())))
        return request.redirect(QUrl("webkitlog:refused"));
    if (mayBeFile(request)) noteAsked(request);
    if (isForMainFrame(request)) noteLoad(request);
    const bool isNavigation =
        isForMainFrame(request) || request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeSubFrame;
    if (isNavigation) {
        const auto visit = visited_.find({isForMainFrame(request), request.navigationType()});
        if (visit != visited_.end() && request.initiator().scheme().startsWith("http"))
            visit->insert(originOf(request.initiator()));
        const bool isAsked = isOfClient(request) && !redirected_.contains({url, isForMainFrame(request)});
        const std::string sender = textOf(senderOf(request));
        if (WebSchemes::isMessage(url))
            owner_->mayNavigate(textOf(url), kindOf(messageType_), sender);
        else if (!isAsked && !owner_->mayComeFrom(sender, textOf(url), !isForMainFrame(request)))
            // A message leads nowhere; what is blocked becomes a page that the client itself can load again.
            return request.redirect(QUrl("webkitlog:refused"));
    }
    bringSession(request);
    if (wouldSendFormAgain(request)) {
        request.redirect(QUrl("webkitlog:fetched instead"));
        loadNext(url);
        return;
    }
    // After a web site the engine often gives markup no local files, and so none of the client's scripts.
    if (!isNavigation && url.isLocalFile() && WebSchemes::liesInMarkup(request.initiator())) {
        const QUrl own = WebSchemes::ofMarkup(url, request.initiator());
        if (!WebSchemes::fileOf(own).isEmpty()) request.redirect(own);
        return;
    }
    // To the engine markup is a foreign site everywhere, and it would send no cookies with its requests.
    if (!isNavigation && request.requestMethod() == "GET" && WebSchemes::liesInMarkup(request.initiator()) &&
        hasSessionAt(url))
        request.redirect(WebSchemes::throughClient(url, request.initiator()));
}

void BrowserPage::noteLoad(const QWebEngineUrlRequestInfo& request) {
    using Info = QWebEngineUrlRequestInfo;
    const auto type = request.navigationType();
    // An app may send the page's form by a button of its own.
    if (type == Info::NavigationTypeBackForward || type == Info::NavigationTypeFormSubmitted)
        isAwaited_ = true;
    if (type == Info::NavigationTypeTyped) {
        isAwaited_ = nextIsAwaited;
        if (!std::exchange(isLed_, false)) made_ = questions_ = files_ = failures_ = 0;
    }
    if (type == Info::NavigationTypeReload) isAwaited_ = false;  // apps do that by a timer
}

void BrowserPage::shareCookies(const std::string& host, bool shared) {
    sessions_[host] = shared;
    CookieBridge::share(*profile(), host, shared);
}

bool BrowserPage::hasSessionAt(const QUrl& url) const {
    const auto session = sessions_.find(url.host().toStdString());
    return url.scheme().startsWith("http") && session != sessions_.end() && session->second;
}

/// All pages have the same cookies, also those that nobody sees. So each that goes to the server brings the
/// session that its owner wants there, and none where a foreign site leads to. The engine follows a redirect
/// before it tells of it, and takes a form along.
void BrowserPage::bringSession(const QWebEngineUrlRequestInfo& request) {
    const auto isAtServer = [this](const QUrl& url) { return sessions_.contains(url.host().toStdString()); };
    if (!isForMainFrame(request) || (!isAtServer(request.requestUrl()) && request.requestMethod() != "POST"))
        return;
    if (isOfClient(request) || WebSchemes::liesInMarkup(request.initiator()))
        isLedByForeign_ = false;
    else if (!isAtServer(request.initiator()))
        isLedByForeign_ = true;
    bringSessions();
}

/// Another page may have been above, to which they don't belong.
void BrowserPage::bringSessions() {
    for (const auto& [host, shared] : sessions_)
        CookieBridge::share(*profile(), host, shared && !isLedByForeign_);
}

/// To reload the answer to a form is to send the form again, which may be an order. The engine doesn't ask.
bool BrowserPage::wouldSendFormAgain(const QWebEngineUrlRequestInfo& request) {
    using Info = QWebEngineUrlRequestInfo;
    if (!isForMainFrame(request) || request.requestMethod() != "POST") return false;
    const auto type = request.navigationType();
    if (type == Info::NavigationTypeReload) return request.requestUrl() != posted_;
    posted_ = type == Info::NavigationTypeTyped ? request.requestUrl() : QUrl();
    return false;
}

/// Whether the page stays when the next one can't be had, with all that is typed there. Else the engine puts
/// its own page about the error in its place.
void BrowserPage::keepPage(bool keeps) {
    settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, !keeps);
}

void BrowserPage::loadFailed(const QWebEngineLoadingInfo& load) {
    if (load.isErrorPage()) return;
    if (load.errorCode() == answerIsGone && passAnswer(load.url())) return;
    // A page that loads another one by itself, again and again, would leave the user nothing but the word.
    if (!std::exchange(isAwaited_, false)) return;
    const auto tell = [this] {
        if (owner_ && ++failures_ <= mostQuestions) owner_->keptPage();
    };
    if (load.errorDomain() != QWebEngineLoadingInfo::HttpStatusCodeDomain) return tell();
    // The server's own words stand there, if it has any.
    runJavaScript("!document.body?.firstChild", QWebEngineScript::ApplicationWorld,
                  [page = QPointer(this), tell](const QVariant& isEmpty) {
                      if (page && isEmpty.toBool()) tell();
                  });
}

/// On the way back the engine sends no form again. Whoever couldn't leave the page then would never get past
/// the form's answer.
bool BrowserPage::passAnswer(const QUrl& url) {
    const bool isBefore = history()->backItem().url() == url;
    if (!isBefore && history()->forwardItem().url() != url) return false;
    keepPage(false);
    QTimer::singleShot(settingTime, this, [=, this] { isBefore ? history()->back() : history()->forward(); });
    return true;
}

void BrowserPage::noteVisit(const QUrl& url, NavigationType type, bool isMainFrame) {
    if (isMainFrame && type != NavigationTypeRedirect) isOnWayBack_ = type == NavigationTypeBackForward;
    // The page itself, unlike its frames, waits for one site at a time.
    if (isMainFrame && (type == NavigationTypeTyped || type == NavigationTypeReload))
        visited_.removeIf([](const auto& visit) { return visit.key().first; });
    if (url.scheme().startsWith("http")) visited_[{isMainFrame, type}].insert(originOf(url));
}

/// Markup with a base bears the name of the base's site, which its owner needn't trust.
QUrl BrowserPage::askingPage(const QWebEngineUrlRequestInfo& request) const {
    if (originOf(url()) != originOf(request.initiator())) return request.initiator();
    // While another page is on its way one of these names that one already.
    const QUrl shown = requestedUrl();
    const bool isMarkup = shown.scheme() == "data" && shown == history()->currentItem().url();
    return isMarkup ? WebSchemes::markupOrigin() : request.initiator();
}

/// A site can answer with a redirect to a message. The engine still names the page that went to the site, and
/// calls it a redirect as well when a page sends a message while it loads. Other addresses are no different.
/// Who can't be told from somebody else is nobody.
QUrl BrowserPage::senderOf(const QWebEngineUrlRequestInfo& request) {
    const QUrl asking = askingPage(request);
    const bool isMainFrame = isForMainFrame(request);
    const int type = request.navigationType();  // of a redirect: how the page went to the site
    const bool isOfLoading = type == NavigationTypeRedirect;
    const std::pair message(request.requestUrl(), isMainFrame);
    const bool mayBeRedirected = redirected_.contains(message);
    // Of two equal ones under way nobody knows which this is: the redirected one is the last to be forgotten.
    const bool mayBeSent = isOfLoading || sent_.removeOne(message);
    if (isOfLoading || !mayBeSent) redirected_.removeOne(message);
    if (!mayBeRedirected) return asking;
    QSet<QUrl> possible =
        visited_.value({isMainFrame, type}) + visited_.value({isMainFrame, NavigationTypeRedirect});
    if (possible.isEmpty()) return mayBeSent ? asking : QUrl();
    // A page that changes its own address can hide a site that it has led to, but not itself.
    if (asking.scheme().startsWith("http") || (asking.isEmpty() && !isOfClient(request)))
        possible.insert(originOf(asking));
    return possible.size() == 1 ? *possible.begin() : QUrl();
}

void BrowserPage::javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString& message,
                                           int line, const QString& source) {
    if (message == greeting_ + "link") return link_.start();
    if (message == greeting_ + "script") return link_.invalidate();
    if (message.startsWith(greeting_)) {
        keepPage(!message.endsWith("chrome-error:"));  // in the engine's own page is nothing to keep
        return visited_.clear();                       // the frames of before are gone
    }
    QWebEnginePage::javaScriptConsoleMessage(level, message, line, source);
}

void BrowserPage::metFile(QWebEngineDownloadRequest* file) {
    const QUrl url = file->url();
    const bool isMade = url.scheme() == "blob" || url.scheme() == "data";  // by a page, without a request
    for (BrowserPage* page : pages()) {
        const bool byForm = page->asked_.contains(std::pair(url, true));
        if (!page->owner_ || !(isMade || byForm || page->asked_.contains(std::pair(url, false)))) continue;
        // Without the form it can't be had again, and the form may have been an order.
        if (isMade || byForm) return page->keepMade(*file);
        if (++page->files_ <= mostFiles) page->owner_->metFile(textOf(url));
        break;
    }
    file->cancel();
}

void BrowserPage::keepMade(QWebEngineDownloadRequest& file) {
    if (made_ > mostMade) return file.cancel();
    const bool isFirst = (!made_ || lastMade_.hasExpired(runTime)) && ++files_ <= mostFiles;
    made_ += leastCounted;
    lastMade_.start();
    const auto place = std::make_shared<PlaceOfFile>(&file);
    file.setDownloadDirectory(place->folder.path());
    // What the page only opens has a number for a name, and no program would know it.
    const QString name = file.downloadFileName(),
                  kind = QMimeDatabase().mimeTypeForName(file.mimeType()).preferredSuffix();
    if (!name.contains('.') && !kind.isEmpty()) file.setDownloadFileName(name + "." + kind);
    // It may never end, and the user's touches begin a new count.
    const auto count = [this, &file, at = place.get()] {
        made_ += at->grown();
        if (std::max({made_, at->size, file.totalBytes()}) > mostMade) file.cancel();
    };
    using File = QWebEngineDownloadRequest;
    connect(&file, &File::receivedBytesChanged, making_.get(), count);
    connect(&file, &File::stateChanged, making_.get(), [&file](File::DownloadState state) {
        if (state == File::DownloadInterrupted) file.cancel();
    });
    connect(&file, &File::isFinishedChanged, making_.get(), [=, this, &file] {
        const bool isWhole = file.state() == File::DownloadCompleted;
        const int reason = isWhole ? File::NoReason : file.interruptReason();
        const auto how = reason == File::UserCanceled    ? FileOfWebPage::TooLarge
                         : reason >= File::NetworkFailed ? FileOfWebPage::BrokenOff
                         : isFirst                       ? FileOfWebPage::First
                                                         : FileOfWebPage::Next;
        const std::string path = place->folder.filePath(file.downloadFileName()).toStdString();
        if (how == FileOfWebPage::BrokenOff) {
            if (++failures_ <= mostQuestions) owner_->madeFile(path, how);
        } else if ((isWhole || made_ < toldOfRoom) && !owner_->madeFile(path, how)) {
            made_ = toldOfRoom;
        }
        file.deleteLater();  // and its place with it
    });
    if (!place->folder.isValid()) return file.cancel();
    file.accept();
    // When a file breaks off the engine asks for it again by itself, without the form, but not while it is
    // paused. What has come by then it still takes when it goes on, be it for a moment.
    file.pause();
    place->burst.callOnTimeout(&file, [&file, count] {
        file.resume();
        file.pause();
        count();
    });
    place->burst.start(burstTime);
}

bool BrowserPage::mayRead(const QUrl& url) const {
    const QString file = WebSchemes::fileOf(url);
    return file.isEmpty() || owner_->mayReadFile(file.toStdString());
}

bool BrowserPage::javaScriptPrompt(const QUrl& origin, const QString& message, const QString& proposal,
                                   QString* answer) {
    std::string text = proposal.toStdString();
    if (!ask(origin, message, true, &text)) return false;
    *answer = QString::fromStdString(text);
    return true;
}

QStringList BrowserPage::chooseFiles(FileSelectionMode mode, const QStringList& before,
                                     const QStringList& types) {
    QStringList chosen;
    // A page that was covered since its click would show the user's files over the pattern lock.
    auto* const view = dynamic_cast<WebPageWidget*>(QWebEngineView::forPage(this));
    if (!owner_ || !view || !view->hasKeyboard()) return chosen;
    // Where the desktop has no dialog of its own, this one would also rename and delete files.
    QTimer::singleShot(0, view, [view] {
        for (auto* const dialog : view->findChildren<QFileDialog*>())
            dialog->setOption(QFileDialog::ReadOnly);
    });
    owner_->stayDuring([&] { chosen = QWebEnginePage::chooseFiles(mode, before, types); });
    return chosen;
}

bool BrowserPage::ask(const QUrl& origin, const QString& message, bool canRefuse, std::string* text) {
    // Documents that hide their origin would seem to be the client itself.
    const QUrl asking = origin.isEmpty() ? url() : origin;
    const QString host = asking.scheme().startsWith("http") ? asking.host() : QString();
    if (origin.isEmpty() && host.isEmpty()) return false;
    if (quiet_.isValid() && quiet_.hasExpired(quietTime)) questions_ = 0;
    if (!owner_ || ++questions_ > mostQuestions) return false;
    const QPointer page(this);
    auto* const view = dynamic_cast<WebPageWidget*>(QWebEngineView::forPage(this));
    const bool hadKeyboard = view && view->hasKeyboard();
    const bool agreed = owner_->ask(host.toStdString(), message.toStdString(), canRefuse, text);
    if (!page) return agreed;
    if (hadKeyboard && view->isEnabled()) view->setFocus();  // the box may have had a field
    quiet_.start();
    if (link_.isValid()) link_.start();  // a link may ask before it leads on
    return agreed;
}

void BrowserPage::loadNext(const QUrl& url) {
    const auto begin = [this, url] {
        isLed_ = true;
        load(url);
    };
    QMetaObject::invokeMethod(this, begin, Qt::QueuedConnection);
}
