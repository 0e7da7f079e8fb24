#include "platform/device/NSFileManager.h"
#include "platform/net/HttpRequest.h"
#include "platform/web/UIWebView.h"
#include "support/TestScreen.h"
#include "tests/platform/net/secure_server.h"

using WebPages = TestScreen;

TEST_F(WebPages, GoThroughTheProxyWithItsLoginToServersThatTheDeploymentVouchesFor) {
    struct : Weakable, UIWebViewDelegate {
        void webViewDidFinishLoad(UIWebView&) override { ++ended; }
        void webViewDidFailLoad(UIWebView&, const std::string&) override { ++ended; }
        int ended = 0;
    } delegate;
    const Identity identity("DNS:own.test");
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
    NSFileManager::writeFile(authority, identity.certificate.toStdString());

    const auto web = add<UIWebView>({0, 0, 320, 300});
    web->setDelegate(&delegate);
    const struct {
        std::string address, authority, title;
    } cases[] = {{"https://own.test/", "", ""},
                 {"https://own.test/", authority, "own"},
                 {"https://other.test/", authority, ""}};
    for (const auto& row : cases) {
        HttpRequest::setExtraAuthorityFile(row.authority);
        delegate.ended = 0;
        NSURLRequest request;
        request.url = row.address;
        web->loadRequest(request);
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return delegate.ended == 0; }, 120));
        const std::string title = web->stringByEvaluatingJavaScriptFromString("document.title");
        EXPECT_EQ(title == "own", row.title == "own") << row.address << " is called " << title;
    }
    EXPECT_EQ(proxy.refusals, 1) << "the login is known from then on";
    HttpRequest::setExtraAuthorityFile("");
    NSFileManager::removeItem(home);
}
