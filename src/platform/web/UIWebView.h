// A browser in a view: pages from the network or from markup, scripts, and a say in every navigation.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/net/CookieStore.h"
#include "platform/views/UIView.h"

class Browser;
class UIWebView;

enum class UIWebViewNavigationType {
    LinkClicked = 0,
    FormSubmitted = 1,
    BackForward = 2,
    Reload = 3,
    Other = 5,
    FrameLinkClicked = 6,  // within a frame of the page, such as an advertisement
    Scripted = 7,          // a script has given the page another address
    FrameFormSubmitted = 8
};

/// What has become of a file. The first of a run is to be shown.
enum class FileOfWebPage { First, Next, BrokenOff, TooLarge };

class UIWebViewDelegate {
  public:
    /// Asked before every navigation, those of scripts too. No: it doesn't happen.
    virtual bool webViewShouldStartLoadWithRequest(UIWebView&, const std::string& /*url*/,
                                                   UIWebViewNavigationType) {
        return true;
    }
    /// Whether a document of this origin may lead there, itself or in a frame. Not asked for the client's own
    /// loads.
    virtual bool webViewMayComeFrom(const std::string& /*origin*/, const std::string& /*url*/,
                                    bool /*isOfFrame*/) {
        return true;
    }
    /// A page led to a file that isn't shown here, such as an archive.
    virtual void webViewDidMeetFile(UIWebView&, const std::string& /*url*/) {}
    /// A page made a file to be saved, such as a table, or sent a form that is answered by one. It goes when
    /// this returns, and isn't there if it had no room. False when it couldn't be kept.
    virtual bool webViewDidMakeFile(UIWebView&, const std::string& /*path*/, FileOfWebPage) { return false; }
    /// A page can't be had. The one before is still there, with all that is typed, and the user waits.
    virtual void webViewDidKeepPage(UIWebView&) {}
    virtual void webViewDidStartLoad(UIWebView&) {}
    virtual void webViewDidFinishLoad(UIWebView&) {}
    virtual void webViewDidFailLoad(UIWebView&, const std::string& /*error*/) {}

  protected:
    ~UIWebViewDelegate() = default;
};

struct NSURLRequest {
    std::string url;
    std::string method = "GET";
    std::map<std::string, std::string> headers;
    std::string body;
    bool isAwaited = true;  // by the user, who is told when it fails and the page before stays
};

class UIWebView : public UIView {
  public:
    explicit UIWebView(const CGRect& frame = {});
    ~UIWebView() override;

    void setDelegate(WeakRef<UIWebViewDelegate> delegate) { delegate_ = delegate; }
    void loadRequest(const NSURLRequest& request);
    /// Relative links resolve against the base; without one against an address of the view's own. Local files
    /// can be shown either way.
    void loadHTMLString(const std::string& html, const std::string& baseUrl = {});
    /// Without a base, for markup that changes: made anew also on the way back, or when it is loaded again.
    void loadHTMLString(std::function<std::string()> html, const std::string& anchor);
    void stopLoading();
    /// For a view that is no longer shown, while somebody may know it for long: a film would play on. Its
    /// pages ask nothing more.
    void endPage();
    void reload();
    bool canGoBack() const;
    bool canGoForward() const;
    /// False when it goes nowhere.
    bool goBack();
    void goForward();
    bool isLoading() const { return loading_; }
    /// The address shown now; empty before the first page.
    std::string currentUrl() const;
    /// The user has touched the page or typed in it, or in one before it.
    bool hasInput() const;
    /// While the delegate is asked about an address that only carries a message to it: the origin of the
    /// document that sends it, which may be one in a frame. Empty when it has none to show.
    const std::string& askingOrigin() const { return askingOrigin_; }
    /// Waits for the script's result and answers it as text; empty when there is none. A page that doesn't
    /// answer is waited for once. Not for the delegate's calls: the browser stands still until they return.
    std::string stringByEvaluatingJavaScriptFromString(const std::string& script);
    /// The same without waiting. Not answered when the page goes.
    void evaluateJavaScript(
        const std::string& script,
        std::function<void(const std::string&)> answer = [](const std::string&) {});
    /// Whether the pages of this view have the client's cookies for a host, unless a foreign site leads
    /// there. If not, they have a session of their own, until the client's ends. All views have one or the
    /// other: that of the last that was told so, or that has loaded a page from there.
    void shareCookies(const std::string& host, bool shared);
    /// Which are the client's here; the company's unless set before the first page.
    void setCookieStorage(NSHTTPCookieStorage& storage) { cookieStorage_ = &storage; }
    /// Local pages can read local files, so by default they can't tell anybody.
    void setLocalPagesReachNetwork(bool reach);
    /// For a page that is no app's own: of the local files it reads only this one, or those of this folder.
    void confineTo(const std::string& path) { confinedTo_ = path; }
    /// Nothing that web pages have kept, as in their "localStorage", is there for those of later web views.
    static void forgetUser();
    static bool isAnyOpen();
    /// Decides for all web views which local files pages may read; without one, none.
    static void setFileGate(std::function<bool(const std::string& path)> gate);
    /// Large pages are scaled to the view's width.
    void setScalesPageToFit(bool fits);

    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    struct Private;
    /// Made for the first page; none where it isn't installed.
    Browser* browser();
    /// The browser, or none and the load has failed.
    Browser* beginLoad();
    void ended(bool succeeded);
    /// Asks the delegate; what no browser shows goes to other programs.
    bool mayNavigate(const std::string& url, UIWebViewNavigationType type, const std::string& origin = {});
    bool ask(const std::string& host, const std::string& message, bool canRefuse, std::string* text);
    void fitPage();
    /// Tells it in the page's place, with a way to load the page again.
    void showStopped(bool isStopped);
    void passOn(const UITouchSet& touches, int type);

    WeakRef<UIWebViewDelegate> delegate_;
    std::unique_ptr<Private> d_;
    std::string askingOrigin_;
    std::string confinedTo_;  // empty: the gate alone decides
    NSHTTPCookieStorage* cookieStorage_ = &NSHTTPCookieStorage::sharedHTTPCookieStorage();
    std::map<std::string, bool> cookieHosts_;  // what shareCookies said before there was a browser
    std::shared_ptr<UIView> stoppedNotice_;
    struct ScriptAnswer;
    std::shared_ptr<ScriptAnswer> awaited_;
    std::shared_ptr<const void> underWay_;  // from the order to load until the page is there
    bool loading_ = false;
    bool hasEnded_ = false;
    bool asksUser_ = false;  // the page waits for the answer to its alert
    bool reachesNetwork_ = false;
    bool refused_ = false;  // the last navigation didn't happen
    bool scalesToFit_ = false;
};
