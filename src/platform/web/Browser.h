// Between a web view and the browser behind it. The browser's engine is larger than all the rest of the
// client, so it is a module of its own that is loaded for the first web page, and the two sides know of each
// other only what stands here. For sources inside src/platform/web/ only.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/net/CookieStore.h"
#include "platform/web/UIWebView.h"

class QWidget;

/// The web view that a browser belongs to.
class BrowserOwner {
  public:
    /// The origin is that of the document that asks, where it is known.
    virtual bool mayNavigate(const std::string& url, UIWebViewNavigationType type,
                             const std::string& origin) = 0;
    virtual bool mayReadFile(const std::string& path) = 0;
    /// A file with authorities that are trusted besides the system's; empty: none.
    virtual std::string authorityFile() = 0;
    /// Asked again when it is known which document leads there.
    virtual bool mayComeFrom(const std::string& origin, const std::string& url, bool isOfFrame) = 0;
    /// A script's alert or question; true when the user agrees. With a text the user can change it.
    virtual bool ask(const std::string& host, const std::string& message, bool canRefuse,
                     std::string* text) = 0;
    /// For a call that waits for the user. The view may be let go meanwhile, but its browser is still in the
    /// middle of this.
    virtual void stayDuring(const std::function<void()>& call) = 0;
    /// The page leads to a file that the browser doesn't show.
    virtual void metFile(const std::string& url) = 0;
    /// The page has made a file itself, or it answers a form. It lies there until this returns, if there was
    /// room for it. False when it couldn't be kept.
    virtual bool madeFile(const std::string& path, FileOfWebPage how) = 0;
    /// A page can't be had, and nothing else tells so: the one before is still there.
    virtual void keptPage() = 0;
    virtual void loadStarted() = 0;
    virtual void loadFinished(bool succeeded) = 0;
    /// The page's process has ended, or its script leaves it no time to answer; or it answers again.
    virtual void stopped(bool isStopped) = 0;

  protected:
    ~BrowserOwner() = default;
};

/// The cookies that the client's own requests use; the browser's follow them.
class BrowserCookies {
  public:
    virtual std::vector<NSHTTPCookie> all() = 0;
    virtual void add(const NSHTTPCookie& cookie) = 0;
    /// See NSHTTPCookieStorage.
    virtual void setChangeHandler(std::function<void(bool hasEnded)> handler) = 0;
    /// A request of the client's own, and so with them. The type is empty when it has failed.
    using Fetched = std::function<void(const std::string& contentType, const std::string& body)>;
    virtual void fetch(const std::string& url, Fetched done) = 0;
    /// Another number stands for another user, who finds nothing that web pages have kept for the one before.
    virtual int user() = 0;

  protected:
    ~BrowserCookies() = default;
};

class Browser {
  public:
    /// The widget stays until its host lets it go.
    virtual ~Browser() = default;
    virtual QWidget* widget() = 0;
    virtual void load(const NSURLRequest& request) = 0;
    /// Without a base the markup gets an address of its own, which ends with the anchor, and is made anew
    /// each time that is loaded.
    virtual void loadMarkup(std::function<std::string()> html, const std::string& baseUrl,
                            const std::string& anchor) = 0;
    enum Command { Stop, Reload, Back, Forward };
    /// False when nothing comes of it.
    virtual bool run(Command command) = 0;
    virtual bool canRun(Command command) const = 0;
    /// In place of a page that has stopped: with a process of its own.
    virtual void startAnew() = 0;
    virtual std::string url() const = 0;
    virtual bool hasInput() const = 0;
    virtual void evaluate(const std::string& script, std::function<void(const std::string&)> answer) = 0;
    virtual void setLocalPagesReachNetwork(bool reach) = 0;
    virtual void shareCookies(const std::string& host, bool shared) = 0;
    /// As a "Cookie" header names them.
    virtual void setCookies(const std::string& url, const std::string& cookies) = 0;
    /// Pixels of a point; a page wider than the width, if one is given, is made smaller to fit.
    virtual void setZoom(double zoom, double width) = 0;
};

/// What the module offers under this name.
using MakeBrowser = Browser*(BrowserOwner&, BrowserCookies&);
inline constexpr const char* makeBrowserName = "makeKestBrowser";
