#include "platform/web/engine/ClientsWay.h"

#include <QRegularExpression>
#include <QSslCertificate>
#include <QSslConfiguration>
#include <QStringList>
#include <QWebEngineCertificateError>

namespace {

constexpr int usualPort = 1080;  // where the client's own requests look for a proxy without a port

/// By the names that the client's own requests go by.
QUrl proxyOf(const QString& scheme) {
    QStringList names{scheme + "_proxy", "all_proxy", "ALL_PROXY"};
    if (scheme == "https") names.insert(1, "HTTPS_PROXY");
    for (const QString& name : names)
        if (const QString text = qEnvironmentVariable(name.toLatin1()); !text.isEmpty())
            return QUrl(text.contains("://") ? text : "http://" + text);
    return {};
}

/// To the engine a name stands for that host alone, in the environment for those below it, too.
QString directHosts() {
    const QString names = qEnvironmentVariable("no_proxy", qEnvironmentVariable("NO_PROXY"));
    QStringList hosts;
    for (QString name : names.split(QRegularExpression("[,\\s]"), Qt::SkipEmptyParts)) {
        if (name.startsWith('.')) name.remove(0, 1);
        hosts << name;
        if (name.contains(QRegularExpression("[a-zA-Z]"))) hosts << "*." + name;
    }
    return hosts.join(';');
}

}  // namespace

void ClientsWay::nameProxy() {
    QStringList proxies;
    for (const QString scheme : {"http", "https"}) {
        const QUrl proxy = proxyOf(scheme);
        if (!proxy.host().isEmpty())
            // Its SOCKS proxies always look up the names themselves, as "socks5h" says.
            proxies << scheme + "=" + proxy.scheme().replace("socks5h", "socks5") + "://" +
                           proxy.host(QUrl::FullyEncoded) + ":" + QString::number(proxy.port(usualPort));
    }
    if (proxies.isEmpty()) return;
    const QString options = "--proxy-server=" + proxies.join(';') + " --proxy-bypass-list=" + directHosts();
    const QString own = qEnvironmentVariable("QTWEBENGINE_CHROMIUM_FLAGS");
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", (options + " " + own).toLocal8Bit());
}

QAuthenticator ClientsWay::proxyLogin(const QUrl& address) {
    const QUrl proxy = proxyOf(address.scheme());
    QAuthenticator login;
    if (proxy.userName().isEmpty()) return login;
    login.setUser(proxy.userName(QUrl::FullyDecoded));
    login.setPassword(proxy.password(QUrl::FullyDecoded));
    return login;
}

bool ClientsWay::isVouchedFor(const QWebEngineCertificateError& error, const std::string& authorityFile) {
    if (!error.isOverridable() || error.type() != QWebEngineCertificateError::CertificateAuthorityInvalid)
        return false;
    QList<QSslCertificate> authorities = QSslConfiguration::systemCaCertificates();
    if (!authorityFile.empty())
        authorities += QSslCertificate::fromPath(QString::fromStdString(authorityFile));
    QSslConfiguration trusting = QSslConfiguration::defaultConfiguration();
    trusting.setCaCertificates(authorities);
    QSslConfiguration::setDefaultConfiguration(trusting);
    return QSslCertificate::verify(error.certificateChain(), error.url().host(QUrl::FullyEncoded)).isEmpty();
}
