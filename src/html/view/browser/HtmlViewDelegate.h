// Decides about every navigation of a browser's web page, and carries its requests to the app's page. A
// request is a navigation that never happens:
//
//     applewebdata:..._objectc_webview_executescript_BASE64    script text
//     callretstr:name(a,,.b)    callbynotify:name(a,,.b)       calls of a function of the app's page
//
// They are taken only from the app's own content and from its server. resources/web holds the web page's
// side.
#pragma once

#include "os/base/String.h"
#include "platform/web/UIWebView.h"

class HtmlView;
class OaSetInfo;
class View;

/// A file that no browser shows: one on the device goes to another program, any other is downloaded.
void openFileOfWebPage(View& view, const std::string& url);
/// One that the page has made itself goes to the downloads, or the user reads why it didn't.
bool keepFileOfWebPage(View& view, const std::string& path, FileOfWebPage how);
/// Whether the web view's pages have the client's session at the app's server. They never have it at the
/// user's own server while the app has another.
void shareSession(UIWebView& web, const JRef<String*>& appId, bool shares);

/// Whether a page is the server's own.
bool isOfServer(const std::string& origin, const OaSetInfo& server);
/// Whether a page leads to the platform's own services. Their web proxy gives any site's page the platform's
/// name, and so the right to call the app, and all that the user may see there.
bool leadsToServices(const std::string& origin, const std::string& url, const JRef<String*>& appId);

class HtmlViewDelegate : public UIWebViewDelegate, public Weakable {
  public:
    explicit HtmlViewDelegate(HtmlView& view) : view_(view) {}
    virtual ~HtmlViewDelegate() = default;

    bool isLink() const { return isLink_; }
    void setIsLink(bool isLink) { isLink_ = isLink; }
    void pageBegins() { heard_ = 0; }

    bool webViewShouldStartLoadWithRequest(UIWebView& web, const std::string& url,
                                           UIWebViewNavigationType type) override;
    void webViewDidMeetFile(UIWebView&, const std::string& url) override;
    bool webViewDidMakeFile(UIWebView&, const std::string& path, FileOfWebPage how) override;
    void webViewDidKeepPage(UIWebView&) override;
    void webViewDidStartLoad(UIWebView&) override;
    void webViewDidFinishLoad(UIWebView&) override;
    void webViewDidFailLoad(UIWebView&, const std::string& error) override;

    bool webViewMayComeFrom(const std::string& origin, const std::string& url, bool isOfFrame) override;

  private:
    bool mayFollowLink(const std::string& url, UIWebViewNavigationType type);
    void reloadByPage();
    /// What the page has told the app before comes first: the next page may ask for it.
    void openAdapted(const std::string& url);
    void openAfter(int messages, const std::string& url, int steps);
    bool isTrusted(const std::string& origin) const;
    /// Whether a "res:" or "sys:" link leads into the app's own folder.
    bool isOfApp(const std::string& link) const;
    void runScriptText(const std::string& request);
    void load(const std::string& link);
    void callFunction(const std::string& request, bool byNotify);
    /// Tells the web page that its next request may come.
    void window_nativePage_sendNeWRequest();

    HtmlView& view_;
    bool isLink_ = false;
    int heard_ = 0;        // script texts of the page that is shown
    std::string clicked_;  // in an adapted page, until it is known who asks
};
