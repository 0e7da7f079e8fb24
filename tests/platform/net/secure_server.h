// What tests of HTTPS need: servers that vouch for themselves, and a proxy before them.
#pragma once

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <QSslCertificate>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>
#include <functional>
#include <string>

/// Of a server that is its own authority.
class Identity {
  public:
    /// Such as "IP:127.0.0.1" or "DNS:a.test", and what the certificate is for.
    explicit Identity(const char* host, const char* use = "serverAuth") {
        EVP_PKEY* pair = EVP_EC_gen("P-256");
        X509* made = X509_new();
        X509_set_version(made, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
        X509_gmtime_adj(X509_getm_notBefore(made), -3600);
        X509_gmtime_adj(X509_getm_notAfter(made), 86400);
        X509_set_pubkey(made, pair);
        X509_NAME* name = X509_get_subject_name(made);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(use), -1,
                                   -1, 0);
        X509_set_issuer_name(made, name);
        // Like an authority that another one vouches for.
        X509_NAME_add_entry_by_txt(name, "O", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Test"),
                                   -1, -1, 0);
        for (const auto& [kind, value] :
             {std::pair(NID_basic_constraints, "critical,CA:TRUE"), std::pair(NID_subject_alt_name, host),
              std::pair(NID_ext_key_usage, use)}) {
            X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
            X509_add_ext(made, extension, -1);
            X509_EXTENSION_free(extension);
        }
        X509_sign(made, pair, EVP_sha256());
        certificate = textOf([made](BIO* to) { PEM_write_bio_X509(to, made); });
        key = textOf(
            [pair](BIO* to) { PEM_write_bio_PrivateKey(to, pair, nullptr, nullptr, 0, nullptr, nullptr); });
        X509_free(made);
        EVP_PKEY_free(pair);
    }
    QSslConfiguration configuration() const {
        QSslConfiguration result;
        result.setLocalCertificate(QSslCertificate(certificate));
        result.setPrivateKey(QSslKey(key, QSsl::Ec));
        return result;
    }
    QByteArray certificate, key;  // PEM

  private:
    static QByteArray textOf(const std::function<void(BIO*)>& write) {
        BIO* bio = BIO_new(BIO_s_mem());
        write(bio);
        char* bytes = nullptr;
        const long length = BIO_get_mem_data(bio, &bytes);
        const QByteArray result(bytes, length);
        BIO_free(bio);
        return result;
    }
};

/// A proxy for HTTPS on 127.0.0.1, and behind it every server. Each connection gets one answer.
class SecureProxy : public QTcpServer {
  public:
    SecureProxy(Identity identity, std::function<QByteArray(const QByteArray& request)> answer)
        : identity(std::move(identity)), answer_(std::move(answer)) {
        listen(QHostAddress::LocalHost);
    }
    Identity identity;  // of the servers
    /// What "Proxy-Authorization" has to say; empty: no login is asked for.
    QByteArray login;
    int refusals = 0;

  private:
    void incomingConnection(qintptr handle) override {
        auto* client = new QSslSocket(this);
        client->setSslConfiguration(identity.configuration());
        client->setSocketDescriptor(handle);
        connect(client, &QSslSocket::readyRead, [this, client] { serve(*client); });
    }
    void serve(QSslSocket& client) {
        const QByteArray request = client.readAll();
        if (!request.startsWith("CONNECT")) {
            client.write(answer_(request));
            return client.disconnectFromHost();
        }
        if (!request.contains(login)) {
            ++refusals;
            client.write(
                "HTTP/1.1 407 X\r\nProxy-Authenticate: Basic realm=\"a\"\r\nContent-Length: 0\r\n\r\n");
            return;
        }
        client.write("HTTP/1.1 200 Connected\r\n\r\n");
        client.flush();
        client.startServerEncryption();
    }

    const std::function<QByteArray(const QByteArray&)> answer_;
};
