#include "platform/web/UIWebView.h"

#include "support/TestScreen.h"

using WebView = TestScreen;

TEST_F(WebView, AsksBeforeEveryNavigationAndAnswersScripts) {
    struct Delegate : Weakable, UIWebViewDelegate {
        bool webViewShouldStartLoadWithRequest(UIWebView&, const std::string& url,
                                               UIWebViewNavigationType kind) override {
            asked.emplace_back(url.substr(url.rfind('/') + 1), kind);
            return url.find("refused") == std::string::npos;
        }
        void webViewDidFinishLoad(UIWebView&) override { ++finished; }
        void webViewDidFailLoad(UIWebView&, const std::string&) override { ++failed; }
        std::vector<std::pair<std::string, UIWebViewNavigationType>> asked;
        int finished = 0, failed = 0;
    } delegate;
    const auto web = add<UIWebView>({0, 20, 320, 300});
    web->setDelegate(&delegate);
    web->loadHTMLString(
        "<body style='margin:0;background:#f00'><a id='a' href='refused.html'>link 链接</a></body>");
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return delegate.finished == 0; }, 120));
    EXPECT_EQ(web->stringByEvaluatingJavaScriptFromString("document.body.innerText"), "link 链接");
    EXPECT_EQ(web->stringByEvaluatingJavaScriptFromString("document.getElementById('a').click(); 6 * 7"),
              "42");
    RunLoop::main().runWhile([&] { return delegate.asked.size() < 2; }, 120);
    RunLoop::main().runWhile([] { return true; }, 0.2);
    ASSERT_EQ(delegate.asked.size(), 2u);
    EXPECT_EQ(delegate.asked[1],
              std::pair(std::string("refused.html"), UIWebViewNavigationType::LinkClicked));
    EXPECT_EQ(delegate.failed, 0) << "a refused page isn't a failed one";
    EXPECT_EQ(colorAt(300, 300), 0xFFFF0000) << "the page is part of the composed screen";
}
