#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>

#include "platform/device/NSFileManager.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/net/HttpRequest.h"
#include "tests/platform/net/socket_server.h"

namespace {

struct Identity {
    QByteArray certificate, key;  // PEM
};

QByteArray text(BIO* bio) {
    char* bytes = nullptr;
    const long length = BIO_get_mem_data(bio, &bytes);
    const QByteArray result(bytes, length);
    BIO_free(bio);
    return result;
}

/// A server at 127.0.0.1 that vouches for itself.
Identity makeIdentity() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 86400);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Test"), -1,
                               -1, 0);
    X509_set_issuer_name(certificate, name);
    for (const auto& [kind, value] : {std::pair(NID_basic_constraints, "critical,CA:TRUE"),
                                      std::pair(NID_subject_alt_name, "IP:127.0.0.1")}) {
        X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
        X509_add_ext(certificate, extension, -1);
        X509_EXTENSION_free(extension);
    }
    X509_sign(certificate, key, EVP_sha256());
    BIO* certificateText = BIO_new(BIO_s_mem());
    BIO* keyText = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(certificateText, certificate);
    PEM_write_bio_PrivateKey(keyText, key, nullptr, nullptr, 0, nullptr, nullptr);
    X509_free(certificate);
    EVP_PKEY_free(key);
    return {text(certificateText), text(keyText)};
}

QSslConfiguration configurationOf(const Identity& identity) {
    QSslConfiguration configuration;
    configuration.setLocalCertificate(QSslCertificate(identity.certificate));
    configuration.setPrivateKey(QSslKey(identity.key, QSsl::Ec));
    return configuration;
}

TEST(HttpCertificates, AnUnknownServerIsRefusedUnlessItsAuthorityIsTrusted) {
    QtLoopHost::install();
    const Identity identity = makeIdentity();
    QSslServer server;
    server.setSslConfiguration(configurationOf(identity));
    ASSERT_TRUE(server.listen(QHostAddress::LocalHost));
    QObject::connect(&server, &QTcpServer::pendingConnectionAvailable, [&server] {
        QTcpSocket* client = server.nextPendingConnection();
        QObject::connect(client, &QTcpSocket::readyRead, [client] {
            client->readAll();
            client->write("HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\nok");
            client->disconnectFromHost();
        });
    });
    const std::string address = "https://127.0.0.1:" + std::to_string(server.serverPort()) + "/";
    const std::string authority = NSFileManager::temporaryFolder() + "/kest-authority.pem";
    NSFileManager::writeFile(authority, identity.certificate.toStdString());
    const struct {
        std::string authority;
        bool validates;
        HttpError error;
    } cases[] = {
        {"", true, HttpErrorCertificate}, {authority, true, HttpErrorNone}, {"", false, HttpErrorNone}};
    for (const auto& row : cases) {
        HttpRequest::setExtraAuthorityFile(row.authority);
        const auto request = HttpRequest::requestWithURL(*NSURL::URLWithString(address));
        request->setValidatesSecureCertificate(row.validates);
        request->startAsynchronous();
        ASSERT_TRUE(RunLoop::main().settle(120));
        EXPECT_EQ(request->error(), row.error) << request->errorText();
        EXPECT_EQ(request->responseString(), row.error ? "" : "ok");
    }
    HttpRequest::setExtraAuthorityFile("");
    NSFileManager::removeItem(authority);
}

/// A proxy, and behind it every server: the first one sends on to the next.
class Proxy : public QTcpServer {
    void incomingConnection(qintptr handle) override {
        auto* client = new QSslSocket(this);
        client->setSslConfiguration(configurationOf(makeIdentity()));
        client->setSocketDescriptor(handle);
        connect(client, &QSslSocket::readyRead, [client] {
            const QByteArray request = client->readAll();
            if (request.startsWith("CONNECT")) {
                client->write("HTTP/1.1 200 Connected\r\n\r\n");
                client->flush();
                return client->startServerEncryption();
            }
            client->write(request.startsWith("GET /first")
                              ? "HTTP/1.1 302 X\r\nLocation: https://next.test/\r\nContent-Length: 0\r\n"
                              : "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n");
            client->write(request.startsWith("GET /first") ? "Connection: close\r\n\r\n"
                                                           : "Connection: close\r\n\r\nok");
            client->disconnectFromHost();
        });
    }
};

TEST(HttpProxy, ItsOwnAnswersAreNotTakenForThoseOfServers) {
    struct : HttpRequestDelegate, Weakable {
        std::vector<int> statuses;
        void requestReceivedResponseHeader(HttpRequest& request) override {
            statuses.push_back(request.responseStatusCode());
        }
    } listener;
    QtLoopHost::install();
    Proxy proxy;
    ASSERT_TRUE(proxy.listen(QHostAddress::LocalHost));
    setenv("https_proxy", ("http://127.0.0.1:" + std::to_string(proxy.serverPort())).c_str(), 1);
    const auto request = HttpRequest::requestWithURL(*NSURL::URLWithString("https://own.test/first"));
    request->setValidatesSecureCertificate(false);
    request->setDelegate(&listener);
    request->startAsynchronous();
    EXPECT_TRUE(RunLoop::main().settle(120));
    unsetenv("https_proxy");
    EXPECT_EQ(request->responseString(), "ok") << request->errorText();
    EXPECT_EQ(listener.statuses, std::vector{200});
}

TEST(HttpProxy, IsNotAskedForServersThatNeedNone) {
    int asked = 0;
    SocketServer proxy([&asked](const SocketServer::Client& client, const std::string&) {
        ++asked;
        client.answer("ok");
        return true;
    });
    setenv("http_proxy", proxy.address("").c_str(), 1);
    for (const char* exceptions : {"others", "no_proxy", "NO_PROXY"}) {
        setenv(exceptions, "127.0.0.2", 1);
        const auto request = HttpRequest::requestWithURL(*NSURL::URLWithString("http://127.0.0.2:9/"));
        request->startAsynchronous();
        EXPECT_TRUE(RunLoop::main().settle(120));
        unsetenv(exceptions);
        EXPECT_EQ(asked, 1) << exceptions;
    }
    unsetenv("http_proxy");
}

}  // namespace
