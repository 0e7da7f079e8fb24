#include "platform/web/engine/WebSchemes.h"

#include <QBuffer>
#include <QFile>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QPointer>
#include <QUuid>
#include <QWebEngineProfile>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>
#include <algorithm>
#include <map>

#include "platform/web/Browser.h"

namespace {

constexpr char markupScheme[] = "applewebdata";
constexpr char clientPath[] = "/through-client";
constexpr const char* callSchemes[] = {"callretstr", "callbynotify", "webkitlog", "res", "sys"};

/// By the host of their address, which no other page can guess.
std::map<QString, std::function<std::string()>>& pages() {
    static auto* kept = new std::map<QString, std::function<std::string()>>;
    return *kept;
}

void reply(QWebEngineUrlRequestJob& job, const QByteArray& type, const QByteArray& bytes) {
    auto* const answer = new QBuffer(&job);
    answer->setData(bytes);
    job.reply(type, answer);
}

/// Each page has made sure before the request comes here that it may have the file, or what the client
/// fetches.
class Server : public QWebEngineUrlSchemeHandler {
  public:
    Server(QObject* parent, BrowserCookies& client) : QWebEngineUrlSchemeHandler(parent), client_(client) {}

    void requestStarted(QWebEngineUrlRequestJob* job) override {
        const QUrl url = job->requestUrl();
        if (WebSchemes::isMessage(url)) return job->fail(QWebEngineUrlRequestJob::RequestAborted);
        if (WebSchemes::isMarkup(url))
            return reply(*job, "text/html;charset=utf-8", QByteArray::fromStdString(pages()[url.host()]()));
        // A foreign page in a frame can learn the markup's address.
        if (!WebSchemes::liesInMarkup(job->initiator()))
            return job->fail(QWebEngineUrlRequestJob::RequestDenied);
        if (const QUrl wanted = WebSchemes::wantedOfClient(url); !wanted.isEmpty())
            return fetch(job, wanted.toEncoded());
        const QString file = WebSchemes::fileOf(url);
        job->reply(QMimeDatabase().mimeTypeForFile(file).name().toUtf8(), new QFile(file, job));
    }

  private:
    void fetch(QPointer<QWebEngineUrlRequestJob> job, const QByteArray& address) {
        client_.fetch(address.toStdString(), [job](const std::string& type, const std::string& body) {
            if (!job) return;
            if (type.empty()) return job->fail(QWebEngineUrlRequestJob::RequestFailed);
            reply(*job, QByteArray::fromStdString(type), QByteArray::fromStdString(body));
        });
    }

    BrowserCookies& client_;
};

}  // namespace

void WebSchemes::registerSchemes() {
    QWebEngineUrlScheme markup(markupScheme);
    markup.setSyntax(QWebEngineUrlScheme::Syntax::Host);
    markup.setFlags(QWebEngineUrlScheme::LocalAccessAllowed | QWebEngineUrlScheme::SecureScheme |
                    QWebEngineUrlScheme::CorsEnabled);
    QWebEngineUrlScheme::registerScheme(markup);
    for (const char* name : callSchemes) {
        QWebEngineUrlScheme call(name);
        call.setFlags(QWebEngineUrlScheme::SecureScheme | QWebEngineUrlScheme::CorsEnabled);
        QWebEngineUrlScheme::registerScheme(call);
    }
}

void WebSchemes::serve(QWebEngineProfile& profile, BrowserCookies& client) {
    auto* const server = new Server(&profile, client);
    profile.installUrlSchemeHandler(markupScheme, server);
    for (const char* name : callSchemes) profile.installUrlSchemeHandler(name, server);
}

QUrl WebSchemes::keepMarkup(std::function<std::string()> html) {
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    pages()[id] = std::move(html);
    return QUrl(QString(markupScheme) + "://" + id + "/");
}

QUrl WebSchemes::markupOrigin() {
    return QUrl(QString(markupScheme) + "://markup");
}

void WebSchemes::dropMarkup(const QUrl& address) {
    pages().erase(address.host());
}

bool WebSchemes::liesInMarkup(const QUrl& url) {
    return url.scheme() == markupScheme && pages().contains(url.host());
}

bool WebSchemes::isMarkup(const QUrl& url) {
    return liesInMarkup(url) && url.path() == "/" && !url.hasQuery();
}

QUrl WebSchemes::throughClient(const QUrl& url, const QUrl& markup) {
    return markup.resolved(QUrl(QString(clientPath) + "?" + url.toEncoded().toHex()));
}

QUrl WebSchemes::wantedOfClient(const QUrl& url) {
    const bool isOne = liesInMarkup(url) && url.path() == clientPath;
    return isOne ? QUrl::fromEncoded(QByteArray::fromHex(url.query().toLatin1())) : QUrl();
}

QUrl WebSchemes::ofMarkup(const QUrl& file, const QUrl& markup) {
    QUrl address = markup;
    address.setPath(file.path());
    return address;
}

QString WebSchemes::fileOf(const QUrl& url) {
    if (url.isLocalFile()) return url.path().isEmpty() ? "/" : url.path();
    return liesInMarkup(url) && QFileInfo(url.path()).isFile() ? url.path() : QString();
}

bool WebSchemes::isMessage(const QUrl& url) {
    if (url.scheme() == markupScheme)
        return !isMarkup(url) && fileOf(url).isEmpty() && !(liesInMarkup(url) && url.path() == clientPath);
    return std::ranges::any_of(callSchemes, [&](const char* name) { return url.scheme() == name; });
}
