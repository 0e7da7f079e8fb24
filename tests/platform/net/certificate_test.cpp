#include <gtest/gtest.h>

#include <QSslServer>

#include "platform/device/NSFileManager.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/net/HttpRequest.h"
#include "tests/platform/net/secure_server.h"
#include "tests/platform/net/socket_server.h"

namespace {

/// While it lives the client trusts what that server vouches for: itself.
class Trust {
  public:
    explicit Trust(const Identity& server) {
        NSFileManager::writeFile(file_, server.certificate.toStdString());
        HttpRequest::setExtraAuthorityFile(file_);
    }
    ~Trust() {
        HttpRequest::setExtraAuthorityFile("");
        NSFileManager::removeItem(file_);
    }
    Trust(const Trust&) = delete;
    Trust& operator=(const Trust&) = delete;

  private:
    const std::string file_ = NSFileManager::temporaryFolder() + "/kest-authority.pem";
};

TEST(HttpCertificates, AnUnknownServerIsRefusedUnlessItsAuthorityIsTrusted) {
    QtLoopHost::install();
    const Identity identity("IP:127.0.0.1");
    QSslServer server;
    QSslConfiguration configuration = identity.configuration();
    configuration.setAllowedNextProtocols(
        {"h2", "http/1.1"});  // the client has a connection for each request
    server.setSslConfiguration(configuration);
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
    for (const bool isTrusted : {false, true}) {
        const auto trust = isTrusted ? std::make_unique<Trust>(identity) : nullptr;
        const auto request = HttpRequest::requestWithURL(*NSURL::URLWithString(address));
        request->startAsynchronous();
        ASSERT_TRUE(RunLoop::main().settle(120));
        EXPECT_EQ(request->error(), isTrusted ? HttpErrorNone : HttpErrorCertificate) << request->errorText();
        EXPECT_EQ(request->responseString(), isTrusted ? "ok" : "");
    }
}

/// Any other place that it is sent on to may be a login page, or say thanks.
TEST(HttpRedirects, TakeWhatIsPostedToAServerThatHasMovedToHttps) {
    QtLoopHost::install();
    const Identity identity("IP:127.0.0.1,DNS:localhost");
    const Trust trust(identity);
    QSslServer secure;
    secure.setSslConfiguration(identity.configuration());
    ASSERT_TRUE(secure.listen(QHostAddress::LocalHost));
    std::string seen;
    QObject::connect(&secure, &QTcpServer::pendingConnectionAvailable, [&] {
        QTcpSocket* client = secure.nextPendingConnection();
        seen.clear();
        QObject::connect(client, &QTcpSocket::readyRead, [&seen, client] {
            seen += client->readAll().toStdString();
            const size_t head = seen.find("\r\n\r\n"), length = seen.find("Content-Length: ");
            if (head == std::string::npos) return;
            const size_t body = length < head ? std::stoul(seen.substr(length + 16)) : 0;
            if (seen.size() < head + 4 + body) return;
            client->write("HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\nok");
            client->disconnectFromHost();
        });
    });
    int status = 0;
    std::string place;
    SocketServer plain([&](const SocketServer::Client& client, const std::string&) {
        client.answer("", "Location: " + place + "\r\n", status);
        return true;
    });
    const std::string port = ":" + std::to_string(secure.serverPort());
    const std::string file = NSFileManager::temporaryFolder() + "/kest-order.txt";
    const std::string order = std::string(300000, 'o') + "rder";
    NSFileManager::writeFile(file, order);
    const struct {
        int status;
        const char *host, *path;
        bool isMove;
    } cases[] = {{301, "127.0.0.1", "/%e4%b8%ad?a=1", true},  // Apache writes the escapes anew
                 {302, "127.0.0.1", "/%E4%B8%AD?a=1", true},
                 {301, "localhost", "/%E4%B8%AD?a=1", false},
                 {302, "127.0.0.1", "/thanks", false}};
    for (const auto& each : cases)
        for (const char* form : {"text", "file"}) {
            SCOPED_TRACE(std::string(each.host) + each.path + " " + form);
            status = each.status;
            place = "https://" + (each.host + port) + each.path;
            const auto post =
                HttpRequest::requestWithURL(*NSURL::URLWithString(plain.address("/%E4%B8%AD?a=1")));
            post->setMethod("POST");
            post->addRequestHeader("session", "42");
            if (form == std::string("text")) post->appendPostData(order);
            if (form == std::string("file")) post->setPostBodyFilePath(file);
            post->startAsynchronous();
            ASSERT_TRUE(RunLoop::main().settle(120));
            EXPECT_EQ(post->responseString(), "ok") << post->errorText();
            EXPECT_EQ(post->hasLostItsBody(), !each.isMove);
            EXPECT_EQ(seen.starts_with("POST "), each.isMove);
            EXPECT_EQ(seen.find(order) != std::string::npos, each.isMove);
            EXPECT_EQ(seen.find("session: 42") != std::string::npos, each.host != std::string("localhost"));
        }
    NSFileManager::removeItem(file);
}

TEST(HttpProxy, ItsOwnAnswersAreNotTakenForThoseOfServers) {
    struct : HttpRequestDelegate, Weakable {
        std::vector<int> statuses;
        void requestReceivedResponseHeader(HttpRequest& request) override {
            statuses.push_back(request.responseStatusCode());
        }
    } listener;
    QtLoopHost::install();
    const Identity identity("DNS:own.test,DNS:next.test");
    const Trust trust(identity);
    SecureProxy proxy(identity, [](const QByteArray& request) -> QByteArray {
        if (!request.startsWith("GET /first")) return "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok";
        return "HTTP/1.1 302 X\r\nLocation: https://next.test/\r\nContent-Length: 0\r\n\r\n";
    });
    ASSERT_TRUE(proxy.isListening());
    setenv("https_proxy", ("http://127.0.0.1:" + std::to_string(proxy.serverPort())).c_str(), 1);
    const auto request = HttpRequest::requestWithURL(*NSURL::URLWithString("https://own.test/first"));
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
    for (const auto& [exceptions, hosts] : {std::pair("others", "127.0.0.2"),
                                            {"no_proxy", "127.0.0.2"},
                                            {"NO_PROXY", "127.0.0.2"},
                                            {"no_proxy", "*"}}) {
        setenv(exceptions, hosts, 1);
        const auto request = HttpRequest::requestWithURL(*NSURL::URLWithString("http://127.0.0.2:9/"));
        request->startAsynchronous();
        EXPECT_TRUE(RunLoop::main().settle(120));
        unsetenv(exceptions);
        EXPECT_EQ(asked, 1) << exceptions;
    }
    unsetenv("http_proxy");
}

}  // namespace
