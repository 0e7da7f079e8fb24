#include "platform/web/engine/ClientsWay.h"

#include <openssl/x509v3.h>

#include <QRegularExpression>
#include <QSslCertificate>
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
    const std::string host = error.url().host(QUrl::FullyEncoded).toStdString();
    if (!error.isOverridable() || error.type() != QWebEngineCertificateError::CertificateAuthorityInvalid ||
        host.empty())
        return false;
    X509_STORE* const authorities = X509_STORE_new();
    X509_STORE_set_default_paths(authorities);
    if (!authorityFile.empty()) X509_STORE_load_file(authorities, authorityFile.c_str());
    const QList<QSslCertificate> chain = error.certificateChain();
    STACK_OF(X509)* const sent = sk_X509_new_null();
    for (const QSslCertificate& one : chain) sk_X509_push(sent, static_cast<X509*>(one.handle()));

    X509_STORE_CTX* const check = X509_STORE_CTX_new();
    X509_STORE_CTX_init(check, authorities, sk_X509_value(sent, 0), sent);
    // A company's authority also vouches for its users, and theirs are no servers.
    X509_STORE_CTX_set_default(check, "ssl_server");
    // It may have one above it that the machine doesn't know.
    X509_STORE_CTX_set_flags(check, X509_V_FLAG_PARTIAL_CHAIN);
    X509_VERIFY_PARAM* const wanted = X509_STORE_CTX_get0_param(check);
    if (!X509_VERIFY_PARAM_set1_ip_asc(wanted, host.c_str()))
        X509_VERIFY_PARAM_set1_host(wanted, host.c_str(), host.size());
    const bool isVouchedFor = X509_verify_cert(check) == 1;
    X509_STORE_CTX_free(check);
    sk_X509_free(sent);
    X509_STORE_free(authorities);
    return isVouchedFor;
}
