// A browser in a view: pages from the network or from markup, scripts, and a say in every navigation.
#pragma once

#include <map>
#include <string>

#include "platform/views/UIView.h"

class Browser;
class UIWebView;

enum class UIWebViewNavigationType {
    LinkClicked = 0,
    FormSubmitted = 1,
    BackForward = 2,
    Reload = 3,
    Other = 5
};

class UIWebViewDelegate {
  public:
    /// Asked before every navigation, those of scripts too. No: it doesn't happen.
    virtual bool webViewShouldStartLoadWithRequest(UIWebView&, const std::string& /*url*/,
                                                   UIWebViewNavigationType) {
        return true;
    }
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
    void stopLoading();
    void reload();
    bool canGoBack() const;
    bool canGoForward() const;
    void goBack();
    void goForward();
    bool isLoading() const { return loading_; }
    /// The address shown now; empty before the first page.
    std::string currentUrl() const;
    /// Waits for the script's result and answers it as text; empty when there is none.
    std::string stringByEvaluatingJavaScriptFromString(const std::string& script);
    /// Large pages are scaled to the view's width.
    void setScalesPageToFit(bool fits);
    void setOpaque(bool opaque);

    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    struct Private;
    /// Made for the first page; none where it isn't installed.
    Browser* browser();
    void ended(bool succeeded);
    /// Asks the delegate; what no browser shows goes to other programs.
    bool mayNavigate(const std::string& url, UIWebViewNavigationType type);
    void fitPage();
    void passOn(const UITouchSet& touches, int type);

    WeakRef<UIWebViewDelegate> delegate_;
    std::unique_ptr<Private> d_;
    bool loading_ = false;
    bool refused_ = false;  // the last navigation didn't happen
    bool scalesToFit_ = false;
    bool opaque_ = true;
};
