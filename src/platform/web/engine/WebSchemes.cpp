#include "platform/web/engine/WebSchemes.h"

#include <QBuffer>
#include <QUuid>
#include <QWebEngineProfile>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>
#include <map>

namespace {

const char schemeName[] = "applewebdata";

std::map<QString, QByteArray>& pages() {
    static auto* kept = new std::map<QString, QByteArray>;
    return *kept;
}

class MarkupServer : public QWebEngineUrlSchemeHandler {
  public:
    using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;
    void requestStarted(QWebEngineUrlRequestJob* job) override {
        const QUrl url = job->requestUrl();
        const auto page = pages().find(url.host());
        if (page == pages().end() || url.path() != "/")
            return job->fail(QWebEngineUrlRequestJob::UrlNotFound);
        auto* const answer = new QBuffer(job);
        answer->setData(page->second);
        job->reply("text/html;charset=utf-8", answer);
    }
};

}  // namespace

void WebSchemes::registerSchemes() {
    QWebEngineUrlScheme scheme(schemeName);
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Host);
    scheme.setFlags(QWebEngineUrlScheme::LocalScheme | QWebEngineUrlScheme::LocalAccessAllowed);
    QWebEngineUrlScheme::registerScheme(scheme);
}

void WebSchemes::serve(QWebEngineProfile& profile) {
    if (!profile.urlSchemeHandler(schemeName))
        profile.installUrlSchemeHandler(schemeName, new MarkupServer(&profile));
}

std::string WebSchemes::keepMarkup(const std::string& html) {
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    pages()[id] = QByteArray::fromStdString(html);
    return std::string(schemeName) + "://" + id.toStdString() + "/";
}

void WebSchemes::dropMarkup(const std::string& address) {
    pages().erase(QUrl(QString::fromStdString(address)).host());
}
