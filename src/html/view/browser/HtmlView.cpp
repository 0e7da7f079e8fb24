#include "html/view/browser/HtmlView.h"

#include "html/HtmlPage.h"
#include "html/js/engine/JScript.h"
#include "html/js/net/AjaxManager.h"
#include "html/js/net/JSAjaxValue.h"
#include "html/view/browser/AdaptedContent.h"
#include "html/view/browser/HtmlViewDelegate.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSString.h"
#include "platform/device/NSURL.h"
#include "platform/web/UIWebView.h"

namespace {

bool isLocal(const std::string& address) {
    return address.starts_with(Utils::rootPath()) || address.starts_with("res:") ||
           address.starts_with("sys:");
}

/// The escapes it has aren't escaped again, unless a "%" of it is none.
std::string escapedAddress(const std::string& address) {
    const std::string escaped = NSString::addPercentEscapes(address, NSString::Utf8, {}, "%#[]");
    if (NSURL::URLWithString(escaped)) return escaped;
    return NSString::addPercentEscapes(address, NSString::Utf8, {}, "#");
}

std::string inlineContentOf(const std::string& markup) {
    constexpr std::string_view opening = "<![CDATA[";
    const size_t start = markup.find(opening), end = markup.find("]]>", start);
    if (end == std::string::npos) return {};
    return markup.substr(start + opening.size(), end - start - opening.size());
}

/// Pages about pictures often bear their names.
bool isPicture(const std::string& address, const std::string& text) {
    const size_t start = std::min(text.find_first_not_of(" \t\r\n\xEF\xBB\xBF"), text.size());
    return Utils::getFileKindOfAddress(address) == "pic" && text[start] != '<';
}

}  // namespace

/// Kept as long as the way back leads there.
struct HtmlView::AdaptedPage {
    std::string text, requested, baseUrl, ownAddress;
};

HtmlView::HtmlView(Element* of)
    : View(of), appId_(getAppId()), delegate_(std::make_unique<HtmlViewDelegate>(*this)) {
    parseBaseAttribute();
    setPropertiesFromAttributes();
}

HtmlView::~HtmlView() = default;

void HtmlView::setPropertiesFromAttributes() {
    adapter_ = attributes->getAttribute_Bool(AttrAdapter, false);
    action_ = getAttribute(AttrAction)->str() == "true";
    delegate_->setIsLink(attributes->getAttribute_Bool(AttrIslink, false));
    inlineContent_ = inlineContentOf(cText(toXml()));
    const JRef<String*> folder = Utils::getPageLocation(getPageLocationPath());
    if (inlineContent_.empty() || isEmpty(folder)) return;
    baseUrl_ =
        folder->startsWith("/") ? NSURL::fileURLWithPath(folder->str()).absoluteString() : folder->str();
}

// ---- Place

SizeExt HtmlView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    if (styleHeight > SizeNotSet) {
        rect.height = styleHeight;
    } else if (const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer()) {
        const int room = container->rect.height;
        rect.height = room - style.getMarginTop(room) - style.getMarginBottom(room);
    }
    rect.height = std::max(0, rect.height);
    return {rect.width, rect.height};
}

void HtmlView::createSysView() {
    View::createSysView();
    placeWebView();
}

void HtmlView::placeWebView() {
    if (!webView_) return;
    webView_->setFrame({0, 0, CGFloat(rect.width), CGFloat(rect.height)});
    if (sysView && webView_->superview() != sysView.get()) sysView->addSubview(webView_);
}

void HtmlView::init() {
    const bool isNew = !webView_;
    if (isNew) {
        webView_ = std::make_shared<UIWebView>();
        webView_->setDelegate(delegate_.get());
        webView_->setScalesPageToFit(true);
        webView_->setLocalPagesReachNetwork(true);
    }
    placeWebView();
    if (isNew) shareSession(*webView_, appId_, adapter_ && getPage());
}

void HtmlView::removeView() {
    View::removeView();
    if (!webView_) return;
    deleteNetRequest();
    webView_->endPage();
}

void HtmlView::paint(Graphics*, const RectExt&) {
    init();
    if (std::exchange(hasContent_, true)) return;
    if (!inlineContent_.empty())
        loadData(newString(inlineContent_), getBaseUrl(), adapter_);
    else if (const JRef<String*> url = getAttribute(AttrUrl); !isEmpty(url))
        loadUrl(getPath(url, nullptr), nullptr, true);
}

// ---- Loading

void HtmlView::loadUrl(const JRef<String*>& url, const JRef<String*>& baseUrl, bool force) {
    init();
    if (isEmpty(url)) return;
    hasContent_ = true;
    deleteNetRequest();
    refreshed_.reset();
    requested_.clear();
    baseUrl_.clear();
    inlineContent_.clear();
    const std::string address = UrlUtil::withPlainScheme(url->str());
    const size_t anchor = address.find('#');
    anchor_ = anchor == std::string::npos ? std::string() : address.substr(anchor + 1);
    // The links of a local page arrive in this form; the server can't fetch them.
    if (const auto link = NSURL::URLWithString(address); adapter_ && link && link->isFileURL())
        return loadFile(link->path(), baseUrl, force);
    isLocal(address) ? loadFile(address, baseUrl, force) : loadWebAddress(address, baseUrl, force);
}

void HtmlView::loadFile(const std::string& address, const JRef<String*>& baseUrl, bool force) {
    JRef<String*> file = newString(address);
    if (address.starts_with("res:"))
        file = Utils::getAppStoreFilePath(getAppId(), file);
    else if (address.starts_with("sys:"))
        file = Utils::getAbsolutionPathByappid(file, getAppId());
    // A query or an anchor is for the page, unless it is part of the file's name.
    const std::string path = cText(Utils::withoutQuery(file)),
                      rest = std::string(cText(file)).substr(path.size());
    KEST_LOG(LogDebug, "the browse request url is : [%s]", path.c_str());

    const auto text = [&] { return Utils::inUtf8(Utils::readfile(newString(path))->toString()); };
    if (adapter_) {
        ownAddress_ = NSURL::fileURLWithPath(path).absoluteString();
        baseUrl ? takeAdapterBase(baseUrl) : setLocalBaseurl(path);
        processHttpResponse(text());
    } else if (baseUrl || !Utils::isFileExist(newString(path))) {
        baseUrl_ = cText(baseUrl);
        loadMarkup(text()->str(), baseUrl_);
    } else {
        loadRequest(NSURL::fileURLWithPath(path).absoluteString() + escapedAddress(rest), force);
    }
}

void HtmlView::loadWebAddress(const std::string& address, const JRef<String*>& baseUrl, bool force) {
    if (adapter_) {
        ownAddress_ = escapedAddress(address.substr(0, address.find('#')));
        baseUrl ? takeAdapterBase(baseUrl) : setWebBaseurl(address);
        return processHttpRequest(address);
    }
    Global& global = *Global::getGlobal();
    const auto request = global.getCookieRequest();
    // Apps of the demo centre get no session that one of the company's has handed over, nor the other way.
    if (!request || address != cText(global.getCookieReqPath()) ||
        global.getServerOf(appId_) != global.getCookieReqServer())
        return loadRequest(escapedAddress(address), force);
    baseUrl_ = request->url;
    load(*request);
}

void HtmlView::loadRequest(const std::string& url, bool force) {
    baseUrl_ = url;
    if (!force && (loadStarted_ || url == webView_->currentUrl())) return;
    NSURLRequest request;
    request.url = url;
    load(request);
}

void HtmlView::load(NSURLRequest request) {
    // A timer would leave a screen that nobody touches nothing but the word.
    const HtmlPage* page = getPage();
    request.isAwaited = !page || !page->script || page->script->start() != JScript::Start::Again;
    webView_->loadRequest(request);
}

void HtmlView::loadMarkup(const std::string& markup, const std::string& baseUrl) {
    webView_->loadHTMLString(markup, baseUrl);
}

void HtmlView::setLocalBaseurl(const std::string& path) {
    baseUrl_ = NSURL::fileURLWithPath(path.substr(0, path.rfind('/') + 1)).absoluteString();
}

void HtmlView::setWebBaseurl(const std::string& address) {
    const size_t host = address.find("://"), path = address.substr(0, address.find_first_of("?#")).rfind('/');
    baseUrl_ = host == std::string::npos || path < host + 3 ? address : address.substr(0, path);
}

void HtmlView::takeAdapterBase(const JRef<String*>& baseUrl) {
    baseUrl_ =
        isLocal(baseUrl->str()) ? AdaptedContent::fileAddress(baseUrl->str(), getAppId()) : baseUrl->str();
}

void HtmlView::loadData(const JRef<String*>& content, const JRef<String*>& baseUrl, bool adapter) {
    ownAddress_.clear();
    requested_.clear();
    anchor_.clear();
    refreshed_.reset();
    showData(content, baseUrl, adapter);
}

void HtmlView::showData(const JRef<String*>& content, const JRef<String*>& baseUrl, bool adapter) {
    init();
    initcookie();
    deleteNetRequest();
    if (!content) return;
    hasContent_ = true;
    if (!isEmpty(baseUrl)) baseUrl_ = escapedAddress(baseUrl->str());
    if (!adapter) return loadMarkup(content->str(), baseUrl_);
    const std::string text = stringByReplaceFilter(content);
    // The app may have named another base, or the markup alone.
    if (!baseUrl_.empty()) ownAddress_ = UrlUtil::baseIn(baseUrl_, ownAddress_);
    if (const auto known = std::exchange(refreshed_, nullptr)) {
        known->text = text;
        if (known == shown_ && isAdaptedShown()) webView_->reload();  // else the user has gone on meanwhile
        return;
    }
    const auto page = std::make_shared<AdaptedPage>(text, requested_, baseUrl_, ownAddress_);
    const auto made = [view = WeakRef<HtmlView>(this), page] {
        return view ? view->stringByAppendJS(page) : std::string();
    };
    webView_->loadHTMLString(made, anchor_);
}

// ---- Adapter mode

void HtmlView::processHttpRequest(const std::string& url) {
    requested_ = url;
    const JRef<JSAjaxValue*> request = new JSAjaxValue;
    request->info->page = getPage();
    request->info->url = newString(url);
    request->info->method = newString("get");
    request->info->view = this;
    AjaxManager::getInstance()->processAjaxReq(request.get());
}

void HtmlView::processAjaxResponse(int status, const JRef<String*>& text) {
    if (status == 200) return processHttpResponse(text);
    KEST_LOG(LogWarn, "webView response fail ! status %d", status);
    endRequest();
}

void HtmlView::processHttpResponse(const JRef<String*>& text) {
    // A picture can't be handed on as text, but the page may show it.
    const std::string address = replaced(replaced(ownAddress_, "&", "&amp;"), "'", "%27");
    showData(isPicture(ownAddress_, cText(text))
                 ? newString("<img style=\"max-width:100%\" src=\"" + address + "\">")
                 : text,
             getBaseUrl(), true);
}

std::string HtmlView::stringByReplaceFilter(const JRef<String*>& text) {
    HtmlPage* page = getPage();
    return page ? AdaptedContent(*page, baseUrl_, ownAddress_).withAddressesRewritten(cText(text))
                : cText(text);
}

std::string HtmlView::stringByAppendJS(const std::shared_ptr<AdaptedPage>& page) {
    if (!getPage()) return page->text;
    missed_.emplace();
    delegate_->pageBegins();
    shown_ = page;
    if (sessionId < 0) goByShownPage();  // else another one is on its way already
    std::string base = page->baseUrl;
    const std::string& address = page->requested.empty() ? page->ownAddress : page->requested;
    return AdaptedContent(*getPage(), base, page->ownAddress).withBridge(page->text, address);
}

/// On the way back, too, links go by the page that is there.
void HtmlView::goByShownPage() {
    if (!shown_) return;
    baseUrl_ = shown_->baseUrl;
    ownAddress_ = shown_->ownAddress;
}

void HtmlView::runInWebPage(const std::string& script) {
    if (!adapter_) return;
    if (missed_) missed_->push_back(script);
    // The page that has met the first of them meets all.
    const bool isFirst = missed_ && missed_->size() == 1;
    tellWebPage(isFirst ? script + "; window._private_isTold = true" : script);
}

void HtmlView::tellWebPage(const std::string& script) {
    if (!webView_) return;
    // A foreign site may have come into the adapted page's place, with functions of the same names.
    webView_->evaluateJavaScript(adapter_ ? "if (location.protocol == 'applewebdata:') {" + script + "}"
                                          : script);
}

void HtmlView::webPageHasCome() {
    isStepping_ = false;
    const auto missed = std::exchange(missed_, {});
    if (!missed || missed->empty()) return;
    std::string all;
    for (const std::string& script : *missed) all += script + ";";
    tellWebPage("if (!window._private_isTold) {" + all + "}");
}

// ---- Cookies

void HtmlView::initcookie() {
    const HtmlPage* page = getPage();
    if (!webView_ || !page) return;  // one that was taken out gets nobody's session
    shareSession(*webView_, page->appId, adapter_);
}

void HtmlView::setCookie(const JRef<String*>& url, const JRef<String*>& cookie) {
    init();
    const auto request = std::make_shared<NSURLRequest>();
    request->url = escapedAddress(cText(url));
    request->method = "POST";
    std::string header = cText(cookie);
    std::erase_if(header, [](char c) { return c == '\r' || c == '\n'; });  // they would begin another header
    request->headers["Cookie"] = header;
    Global& global = *Global::getGlobal();
    global.setCookieRequest(request);
    global.setCookieReqPath(url);
    global.setCookieReqServer(global.getServerOf(appId_));
}

// ---- Steering

bool HtmlView::hasInput() const {
    return webView_ && webView_->hasInput();
}

bool HtmlView::goBack() {
    init();
    if (!webView_->canGoBack()) return false;
    endRequest();
    isStepping_ = true;
    if (webView_->goBack()) return true;
    return isStepping_ = false;
}

bool HtmlView::goForward() {
    init();
    if (!webView_->canGoForward()) return false;
    endRequest();
    isStepping_ = true;
    webView_->goForward();
    return true;
}

void HtmlView::stop() {
    init();
    endRequest();
    webView_->stopLoading();
}

bool HtmlView::isAdaptedShown() const {
    return shown_ && webView_->currentUrl().starts_with("applewebdata:");
}

/// The page that is on its way would take the place of what was asked for since.
void HtmlView::endRequest() {
    deleteNetRequest();
    refreshed_.reset();
    goByShownPage();
}

void HtmlView::refresh() {
    init();
    loadStarted_ = false;
    if (!shown_ && !requested_.empty()) {  // the first page hasn't come
        deleteNetRequest();
        return processHttpRequest(requested_);
    }
    endRequest();
    if (!isAdaptedShown() || shown_->requested.empty()) return webView_->reload();
    refreshed_ = shown_;
    processHttpRequest(shown_->requested);
}

JRef<String*> HtmlView::getUrl() const {
    return newString(webView_ ? webView_->currentUrl() : std::string());
}

bool HtmlView::getIsLink() const {
    return delegate_->isLink();
}

void HtmlView::setIsLink(bool isLink) {
    delegate_->setIsLink(isLink);
    redrawSelf();
}
