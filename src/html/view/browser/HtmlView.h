// The "browser" element: a web page inside an app's page, from an address, a file of the app, or markup. In
// direct mode the web view fetches everything itself. In adapter mode the client fetches the page through its
// server and adapts it first (AdaptedContent.h), so that it reaches only what the server lets through and can
// talk to the page around it (HtmlViewDelegate.h).
#pragma once

#include "conn/RequestOwners.h"
#include "html/ViewRoles.h"
#include "html/js/data/JSLocalCacheValue.h"
#include "html/view/core/View.h"

struct NSURLRequest;
class HtmlViewDelegate;
class UIWebView;

class HtmlView : public View, public BrowserRole, public LocalCacheMirror, public AjaxView {
  public:
    explicit HtmlView(Element* element);
    ~HtmlView() override;

    /// Without force, an address that is shown already isn't loaded, nor any while another load has begun.
    void loadUrl(const JRef<String*>& url, const JRef<String*>& baseUrl, bool force);
    void loadData(const JRef<String*>& content, const JRef<String*>& baseUrl, bool adapter);
    void processHttpResponse(const JRef<String*>& text);
    /// The next direct load of exactly this address is a post with this "Cookie" header.
    void setCookie(const JRef<String*>& url, const JRef<String*>& cookie);
    /// Adapted pages have the client's session at its server, the others don't.
    void initcookie() override;
    bool hasInput() const override;

    /// False when there is no such page.
    bool goBack();
    bool goForward();
    void stop();
    void refresh();

    JRef<String*> getUrl() const;
    JRef<String*> getBaseUrl() const { return newString(baseUrl_); }
    /// Links stay in the view instead of opening outside the client.
    bool getIsLink() const;
    void setIsLink(bool isLink);
    bool isAdapter() const { return adapter_; }
    /// Links are followed at all.
    bool isAction() const { return action_; }
    void setAction(bool action) { action_ = action; }
    /// Once, for what the bridge answers.
    void tellWebPage(const std::string& script);
    /// None before the first paint or load.
    const std::shared_ptr<UIWebView>& webView() const { return webView_; }

    /// The text with its addresses rewritten; its "base" becomes the view's.
    std::string stringByReplaceFilter(const JRef<String*>& text);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override { return DeadPart; }
    void removeView() override;

  private:
    friend class HtmlViewDelegate;
    struct AdaptedPage;
    void runInWebPage(const std::string& script) override;
    void webPageHasCome();
    void processAjaxResponse(int status, const JRef<String*>& text) override;
    /// The text with its base, the bridge's scripts and the page's local cache as it is now.
    std::string stringByAppendJS(const std::shared_ptr<AdaptedPage>& page);
    void goByShownPage();
    bool isAdaptedShown() const;
    void endRequest();

    void setPropertiesFromAttributes();
    void init();
    void placeWebView();
    void loadFile(const std::string& address, const JRef<String*>& baseUrl, bool force);
    void loadWebAddress(const std::string& address, const JRef<String*>& baseUrl, bool force);
    void loadRequest(const std::string& url, bool force);
    void load(NSURLRequest request);
    void loadMarkup(const std::string& markup, const std::string& baseUrl);
    void showData(const JRef<String*>& content, const JRef<String*>& baseUrl, bool adapter);
    void processHttpRequest(const std::string& url);
    /// The folder of the page at this address.
    void setWebBaseurl(const std::string& address);
    void setLocalBaseurl(const std::string& path);
    void takeAdapterBase(const JRef<String*>& baseUrl);

    const JRef<String*> appId_;  // also of one that was taken out of its page
    std::string inlineContent_;
    std::string baseUrl_;
    std::string ownAddress_;  // in adapter mode, where the engine gets markup: what its links go by
    std::string requested_;   // what the server was asked for, if the page comes from there
    std::string anchor_;      // where an adapted page opens
    std::shared_ptr<AdaptedPage> shown_;
    std::shared_ptr<AdaptedPage> refreshed_;  // the one whose text is on its way once more
    bool adapter_ = false;
    bool action_ = false;
    bool loadStarted_ = false;
    bool isStepping_ = false;  // back or forward by the app; the engine tells late of it
    /// What has run since an adapted page was made: it may have met the one before. None when the page is
    /// there.
    std::optional<std::vector<std::string>> missed_;
    bool hasContent_ = false;  // or has asked for it: scripts may steer it before the first paint
    std::unique_ptr<HtmlViewDelegate> delegate_;
    std::shared_ptr<UIWebView> webView_;
};
