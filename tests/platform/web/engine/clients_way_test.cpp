#include "platform/device/NSFileManager.h"
#include "platform/net/HttpRequest.h"
#include "platform/web/UIWebView.h"
#include "support/TestScreen.h"
#include "tests/platform/net/secure_server.h"

using WebPages = TestScreen;

TEST_F(WebPages, GoThroughTheProxyWithItsLoginToServersThatTheDeploymentVouchesFor) {
    struct : Weakable, UIWebViewDelegate {
        void webViewDidFinishLoad(UIWebView&) override { result = "shown"; }
        void webViewDidFailLoad(UIWebView&, const std::string&) override { result = "failed"; }
        std::string result;
    } delegate;
    const Identity identity("DNS:own.test"), ofUser("DNS:own.test", "clientAuth");
    SecureProxy proxy(identity, [](const QByteArray&) {
        return "HTTP/1.1 200 OK\r\nContent-Type: text/html\r\nContent-Length: 18\r\n\r\n<title>own</title>";
    });
    proxy.login = "Basic YW5uYTpwYSBzcw==";
    const std::string port = std::to_string(proxy.serverPort());
    setenv("https_proxy", ("http://anna:pa%20ss@127.0.0.1:" + port).c_str(), 1);
    // The desktop's own settings name none.
    const std::string home = NSFileManager::temporaryFolder() + "/kest-web-home";
    const std::string authority = home + "/authority.pem";
    NSFileManager::createFolder(home + "/.config");
    NSFileManager::writeFile(home + "/.config/kioslaverc", "[Proxy Settings]\nProxyType=0\n");
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CURRENT_DESKTOP", "KDE", 1);
    setenv("KDE_SESSION_VERSION", "5", 1);
    NSFileManager::writeFile(authority, (identity.certificate + ofUser.certificate).toStdString());

    const auto web = add<UIWebView>({0, 0, 320, 300});
    web->setDelegate(&delegate);
    const struct {
        std::string address, authority;
        Identity identity;
        QByteArray login;
        std::string result;
    } cases[] = {{"https://own.test/", "", identity, proxy.login, "failed"},
                 {"https://own.test/", authority, identity, proxy.login, "shown"},
                 {"https://other.test/", authority, identity, proxy.login, "failed"},
                 {"https://own.test/", authority, ofUser, proxy.login, "failed"},
                 {"https://own.test/", authority, identity, "none is right", "failed"},
                 {"https://own.test/", authority, identity, proxy.login, "shown"}};
    for (const auto& row : cases) {
        HttpRequest::setExtraAuthorityFile(row.authority);
        proxy.identity = row.identity;
        proxy.login = row.login;
        delegate.result.clear();
        NSURLRequest request;
        request.url = row.address;
        web->loadRequest(request);
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return delegate.result.empty(); }, 120));
        EXPECT_EQ(delegate.result, row.result) << row.address;
    }
    EXPECT_EQ(proxy.refusals, 3) << "the login is known, but at first, and while and after it is refused";
    HttpRequest::setExtraAuthorityFile("");
    NSFileManager::removeItem(home);
}
