#include "html/view/browser/HtmlViewDelegate.h"

#include <functional>

#include "conn/ConnectDelegate.h"
#include "conn/DeviceActions.h"
#include "conn/Faults.h"
#include "conn/Http.h"
#include "event/Alerts.h"
#include "html/HtmlPage.h"
#include "html/js/dom/JSDocumentValue.h"
#include "html/js/engine/JScript.h"
#include "html/view/browser/AdaptedContent.h"
#include "html/view/browser/HtmlView.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/net/PlatformPath.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/base/Ascii.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/NSURL.h"
#include "platform/loop/RunLoop.h"
#include "view/window/AppActions.h"
#include "view/window/PageFaults.h"

namespace {

constexpr std::string_view ScriptMark = "_objectc_webview_executescript_";
constexpr std::string_view LoadCall = "browser.load(", SetActionCall = "_private_setAction(";
constexpr size_t FunctionArguments = 9;
constexpr double stepTime = 0.01;  // seconds between two looks for messages that are on their way
constexpr int patience = 100;      // such steps

/// From a position to the last end mark; empty without one.
std::string upToLast(const std::string& text, size_t from, std::string_view end) {
    const size_t last = text.rfind(end);
    return last == std::string::npos || last < from ? std::string() : text.substr(from, last - from);
}

/// In adapter mode the server hands everything on as text, so a file has to be known by its name.
bool isFile(const std::string& url) {
    const std::string_view kind = Utils::getFileKindOfAddress(url);
    return !kind.empty() && kind != "txt" && kind != "pic";
}

std::string unescaped(const std::string& text) {
    return Utils::URLDecodedString(text).value_or(text);
}

/// The browser stands still while it waits for a decision, so what follows from one comes after it.
void later(View& view, std::function<void()> action) {
    RunLoop::main().callAfter(0, &view, [&view, action = std::move(action)] {
        const JRef<HtmlPage*> page = view.getPage();
        const JRef<View*> kept = &view;  // the script may take it out, or close the page
        if (page) action();
    });
}

void follow(View& view, const std::string& link) {
    view.getPage()->handleLinkOpen(new AttributeLink(newString(link), LinkTargetBlank), &view, false);
}

}  // namespace

void openFileOfWebPage(View& view, const std::string& url) {
    later(view, [&view, url] {
        const auto file = NSURL::URLWithString(url);
        if (file && file->isFileURL())
            Utils::openFileOrAddress(newString(file->path()), view.getPage());
        else
            follow(view, "download:" + url);
    });
}

bool keepFileOfWebPage(View& view, const std::string& path, FileOfWebPage how) {
    const std::string wanted = Utils::rootPath() + "/data/download/" + Utils::storableName(path),
                      kept = Utils::getFileName(newString(wanted))->str();
    const char* const fault = how == FileOfWebPage::BrokenOff        ? "connection.nofile"
                              : how == FileOfWebPage::TooLarge       ? "connection.largefile"
                              : !NSFileManager::moveItem(path, kept) ? "logic.noroom"
                                                                     : nullptr;
    if (fault) {
        Utils::showAlertTexts(AlertPlain, "common.tip", fault);
        return false;
    }
    ConnectDelegate::current()->downloadComplete(new String(), kept);
    if (how == FileOfWebPage::First) later(view, [&view] { follow(view, "script:godownload"); });
    return true;
}

void shareSession(UIWebView& web, const JRef<String*>& appId, bool shares) {
    const JRef<OaSetInfo*> server = Global::getGlobal()->getServerOf(appId),
                           own = Global::getGlobal()->getOaSetInfo(true);
    web.setCookieStorage(Http::cookiesOf(*server));
    std::map<std::string, bool> hosts;
    for (const JRef<String*>& host : {own->ip_, own->bcshost_}) hosts[cText(host->toLowerCase())] = false;
    for (const JRef<String*>& host : {server->ip_, server->bcshost_})
        hosts[cText(host->toLowerCase())] = shares;
    hosts.erase("");
    for (const auto& [host, isShared] : hosts) web.shareCookies(host, isShared);
}

bool HtmlViewDelegate::webViewShouldStartLoadWithRequest(UIWebView& web, const std::string& url,
                                                         UIWebViewNavigationType type) {
    const size_t colon = url.find(':');
    const std::string scheme = url.substr(0, colon), request = url.substr(colon + 1);
    const bool isCall = scheme == "callretstr" || scheme == "callbynotify";
    if (scheme == "applewebdata" || isCall) {
        if (!isTrusted(web.askingOrigin()))
            KEST_LOG(LogWarn, "A web page from \"%s\" may not call the app", web.askingOrigin().c_str());
        else if (isCall)
            later(view_, [=, this] { callFunction(request, scheme == "callbynotify"); });
        else
            later(view_, [=, this] { runScriptText(request); });
        if (!isCall) later(view_, [this] { window_nativePage_sendNeWRequest(); });
        return false;
    }
    if (scheme == "res" || scheme == "sys") {
        const bool mayShow = isTrusted(web.askingOrigin()) || isOfApp(unescaped(url));
        if (!mayShow)
            KEST_LOG(LogWarn, "A web page from \"%s\" may only open the app's own files",
                     web.askingOrigin().c_str());
        later(view_, [=, this] {
            if (view_.isAction() && mayShow) load(unescaped(url));
            if (view_.isAdapter()) window_nativePage_sendNeWRequest();
        });
        return false;
    }
    if (scheme == "webkitlog") {
        KEST_LOG(LogInfo, "%s %s", scheme.c_str(), request.c_str());
        return false;
    }
    // The page that is on its way would take the place of the one before, or of the form's answer. What is
    // sent in a frame, perhaps by a script, ends no link, only what would bring the same page anew.
    const bool isStep = type == UIWebViewNavigationType::BackForward && !view_.isStepping_,
               isSent = type == UIWebViewNavigationType::FormSubmitted ||
                        (type == UIWebViewNavigationType::FrameFormSubmitted && view_.refreshed_);
    if (isStep || isSent) view_.endRequest();
    const bool isOfFrame = type == UIWebViewNavigationType::FrameLinkClicked;
    // An adapted page can't be left by a script either without the next one being adapted, too.
    const bool isScripted = type == UIWebViewNavigationType::Scripted && view_.isAdapter();
    if (isScripted && url == "about:blank") {
        later(view_, [this] { reloadByPage(); });
        return false;
    }
    const bool isLink = type == UIWebViewNavigationType::LinkClicked || isOfFrame || isScripted;
    return !isLink || mayFollowLink(url, type);
}

/// The page wants to know what is new. It may do so again and again, which nobody wants to hear of each time
/// without a network.
void HtmlViewDelegate::reloadByPage() {
    if (view_.sessionId >= 0) return;  // the next page, or this one, is on its way already
    const auto refresh = [this] { return view_.refresh(), true; };
    const JRef<JScript*> script = view_.getPage()->script;
    script ? script->repeat(refresh, JScript::Start::Again) : refresh();
}

bool HtmlViewDelegate::mayFollowLink(const std::string& url, UIWebViewNavigationType type) {
    const bool isOfFrame = type == UIWebViewNavigationType::FrameLinkClicked;
    const size_t anchor = url.find('#');
    if (view_.isAdapter() && !isOfFrame && anchor != url.npos && url.substr(0, anchor) == view_.ownAddress_) {
        // The engine knows the page by another address.
        const std::string id = AdaptedContent::scriptString(unescaped(url.substr(anchor + 1)), '"');
        view_.tellWebPage("location.hash = " + id + "; (document.getElementById(" + id +
                          ") || document.getElementsByName(" + id + ")[0] || (/^(top)?$/.test(" + id +
                          ") && document.documentElement) || {scrollIntoView() {}}).scrollIntoView()");
        return false;
    }
    // What the page has made itself nobody else could open.
    if (url.starts_with("blob:") || url.starts_with("data:")) return view_.isAction();
    if (view_.isAction() && !isLink_ && type != UIWebViewNavigationType::Scripted) {
        Utils::browser(newString(url));
        return false;
    }
    // Only the page itself is adapted, and may call the app then.
    if (!view_.isAdapter() || (isOfFrame && !isFile(url))) return view_.isAction();
    // The server can't dial a number or write a mail.
    if (view_.isAction() && (url.starts_with("tel:") || url.starts_with("mailto:"))) return true;
    // A frame may lead the whole page. Who asks is known only when the link has become a request.
    if (view_.isAction() && url.starts_with("http") && !isFile(url)) {
        clicked_ = url;
        return true;
    }
    openAdapted(url);
    return false;
}

void HtmlViewDelegate::openAdapted(const std::string& url) {
    const auto open = [url, self = WeakRef<HtmlViewDelegate>(this)](const std::string& sent) {
        if (self) self->openAfter(std::atoi(sent.c_str()), url, patience);
    };
    later(view_, [=, this] { view_.webView()->evaluateJavaScript("window.nativePage?.sent", open); });
}

void HtmlViewDelegate::openAfter(int messages, const std::string& url, int steps) {
    const auto again = [=, this] { openAfter(messages, url, steps - 1); };
    if (heard_ < messages && steps > 0) return void(RunLoop::main().callAfter(stepTime, &view_, again));
    later(view_, [=, this] {
        if (view_.isAction() && isFile(url))
            webViewDidMeetFile(*view_.webView(), url);
        else if (view_.isAction())
            view_.loadUrl(newString(url), nullptr, true);
        window_nativePage_sendNeWRequest();
    });
}

void HtmlViewDelegate::webViewDidMeetFile(UIWebView&, const std::string& url) {
    // Only in adapter mode can a site lead there.
    const auto file = NSURL::URLWithString(url);
    if (!view_.isAdapter() || !file || !file->isFileURL() || isOfApp(file->path()))
        return openFileOfWebPage(view_, url);
    KEST_LOG(LogWarn, "An adapted web page may only open the app's own files");
}

bool HtmlViewDelegate::webViewDidMakeFile(UIWebView&, const std::string& path, FileOfWebPage how) {
    return keepFileOfWebPage(view_, path, how);
}

void HtmlViewDelegate::webViewDidKeepPage(UIWebView&) {
    later(view_, [this] { reportMissingPage(view_.getAppId()); });
}

void HtmlViewDelegate::webViewDidStartLoad(UIWebView&) {
    view_.loadStarted_ = true;
}

void HtmlViewDelegate::webViewDidFinishLoad(UIWebView&) {
    view_.webPageHasCome();
}

void HtmlViewDelegate::webViewDidFailLoad(UIWebView&, const std::string&) {
    view_.loadStarted_ = true;
}

bool HtmlViewDelegate::isTrusted(const std::string& origin) const {
    const auto asking = NSURL::URLWithString(origin);
    if (!asking) return false;
    if (asking->isFileURL() || asking->scheme() == "applewebdata") return true;
    const JRef<HtmlPage*> page = view_.getPage();
    return page && isOfServer(origin, *Global::getGlobal()->getServerOf(page->appId));
}

bool isOfServer(const std::string& origin, const OaSetInfo& server) {
    const auto asking = NSURL::URLWithString(origin);
    if (!asking) return false;
    // Whoever shares the network can answer for a server that is asked without encryption.
    const bool isSecure = asking->scheme() == "https", isPlain = asking->scheme() == "http";
    return (isSecure || (isPlain && !server.usessl_)) && Utils::isPlatformAddress(*asking, server);
}

/// Many servers read neither capitals nor what stands behind a semicolon, and take "\" for "/".
static std::string withoutParameters(const std::string& text) {
    std::string rest;
    bool isParameter = false;
    for (const char sign : text) {
        isParameter = sign == ';' || (isParameter && sign != '/' && sign != '?' && sign != '#');
        if (!isParameter) rest += sign == '\\' ? '/' : toLower(sign);
    }
    return rest;
}

static bool leadsToService(const std::string& url) {
    const auto address = NSURL::URLWithString(url);
    return address &&
           Utils::normalizedPath(withoutParameters(address->path())).starts_with(PlatformPath::Services);
}

bool leadsToServices(const std::string& origin, const std::string& url, const JRef<String*>& appId) {
    const auto address = NSURL::URLWithString(url);
    Global* const global = Global::getGlobal();
    // Nor has a demo app's page any business at the company's.
    if (!address || (!Utils::isPlatformAddress(*address, *global->getServerOf(appId)) &&
                     !Utils::isPlatformAddress(*address, *global->getOaSetInfo(true))))
        return false;
    const bool isService = leadsToService(url) || leadsToService(withoutParameters(url));
    if (isService)
        KEST_LOG(LogWarn, "A web page from \"%s\" may not lead to the platform's services", origin.c_str());
    return isService;
}

bool HtmlViewDelegate::webViewMayComeFrom(const std::string& origin, const std::string& url, bool isOfFrame) {
    // The click may have led nowhere, and a frame of the page ask for the same address later.
    const bool isClicked = !isOfFrame && !clicked_.empty() && url == clicked_;
    if (isClicked) clicked_.clear();
    if (isClicked && isTrusted(origin)) {
        openAdapted(url);
        return false;
    }
    return isTrusted(origin) || !leadsToServices(origin, url, view_.getAppId());
}

/// Local pages may call the app, so a foreign one mustn't bring up what it has had downloaded before.
bool HtmlViewDelegate::isOfApp(const std::string& link) const {
    const JRef<String*> appId = view_.getAppId();
    const std::string whole = cText(Utils::getAbsolutionPathByappid(newString(link), appId)),
                      folder = Utils::getCurrentAppPath(appId) + "/";
    const auto isInside = [&folder](const std::string& file) {
        return Utils::getFilePath(newString(file))->startsWith(folder.c_str());
    };
    // What stands behind a "?" may belong to the file's name.
    return Utils::isSingleName(appId) && isInside(whole) &&
           isInside(whole.substr(0, whole.find_first_of("?#")));
}

void HtmlViewDelegate::runScriptText(const std::string& request) {
    ++heard_;
    const size_t mark = request.find(ScriptMark);
    if (mark == std::string::npos) return;
    const std::string code =
        cText(Utils::base64Decode(newString(unescaped(request.substr(mark + ScriptMark.size())))));
    if (code.starts_with(LoadCall)) {
        if (view_.isAction()) load(upToLast(code, LoadCall.size() + 1, "\")"));
    } else if (code.starts_with(SetActionCall)) {
        view_.setAction(NSString::trim(upToLast(code, SetActionCall.size(), ")")) == "true");
    } else if (const JRef<JScript*> script = view_.getPage()->script; script && !code.empty()) {
        script->callFunction(newString(code));
    }
}

void HtmlViewDelegate::load(const std::string& link) {
    JRef<String*> target;
    const int kind = UrlUtil::parseUrl(newString(link), target);
    if (kind != LinkNetwork && kind != LinkLocal && kind != LinkResource) {
        if (const auto other = Utils::getAttributeLink(newString(link), newString("_blank"), nullptr))
            view_.getPage()->handleLinkOpen(other, &view_, false);
        return;
    }
    target = Utils::getAbsolutionPathByappid(newString(link), view_.getAppId());
    // The app knows no place for a relative link: it lies beside the web page.
    const auto base = NSURL::URLWithString(view_.baseUrl_);
    if (isEmpty(target) && kind == LinkLocal && base && !link.empty()) {
        if (!base->isFileURL())
            target = newString(UrlUtil::merged(UrlUtil::baseIn(view_.baseUrl_, view_.ownAddress_), link));
        else if (const auto beside = NSURL::URLWithString(link, *base))
            target = newString(beside->absoluteString());
    }
    view_.loadUrl(target, nullptr, true);
}

void HtmlViewDelegate::callFunction(const std::string& request, bool byNotify) {
    const JRef<JScript*> script = view_.getPage()->script;
    const std::string text = unescaped(request);
    const size_t bracket = text.find('(');
    if (!script || bracket == std::string::npos) return;

    std::vector<ScriptValue> arguments{JSDocumentValue::createNewValue(&view_)};
    if (!byNotify) arguments.emplace_back(nullptr);
    const JRef<ArrayList*> parts = Utils::splitString(newString(upToLast(text, bracket + 1, ")")), ",,.");
    for (int i = 0; i < parts->length(); ++i) {
        const JRef<String*> part = parts->at<String*>(i);
        arguments.push_back(part->equalsIgnoreCase("null") ? ScriptValue(nullptr) : part);
    }
    arguments.resize(FunctionArguments, nullptr);
    script->callJSFunction(newString(text.substr(0, bracket)), arguments);
}

void HtmlViewDelegate::window_nativePage_sendNeWRequest() {
    view_.webView()->evaluateJavaScript("window.nativePage && window.nativePage.sendNeWRequest();");
}
