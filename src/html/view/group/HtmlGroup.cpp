#include "html/view/group/HtmlGroup.h"

#include <algorithm>

#include "conn/Http.h"
#include "conn/events/ConnentURLEvent.h"
#include "event/Alerts.h"
#include "event/CallBackManager.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/css/ThemeInfo.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/group/PlaceInGroup.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Colours.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/KeyAnswers.h"
#include "view/screens/BaseViewController.h"
#include "view/window/PageFaults.h"

namespace {

constexpr GroupPageKind AllKinds[] = {GroupMainPage, GroupLeftPage, GroupRightPage};
constexpr int SidePercent = 80;

/// In place of a main page that hasn't come yet, or can't be had: nothing else would lead back.
constexpr const char* NoMainPage =
    R"(<html><head><title show="false"/></head>)"
    R"(<header><titlebar iconhref="script:close" hidericon="true"/></header><body></body></html>)";

std::optional<GroupPageKind> kindOf(const Element& element) {
    if (element.getName()->equalsIgnoreCase("main")) return GroupMainPage;
    if (element.getName()->equalsIgnoreCase("left")) return GroupLeftPage;
    if (element.getName()->equalsIgnoreCase("right")) return GroupRightPage;
    return std::nullopt;
}

void tellPageIsMissing() {
    Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail");
}

}  // namespace

HtmlGroup::HtmlGroup(const JRef<String*>& app) : HtmlPage(app) {
    inPageGroup = true;
    backgroundColour = MAKE_RGB(0, 0, 0, 255);
    for (const GroupPageKind kind : AllKinds)
        member(kind).width = new AttributeLength(kind == GroupMainPage ? 100 : SidePercent, true);
}

HtmlGroup::~HtmlGroup() = default;

int HtmlGroup::widthOf(GroupPageKind kind) {
    const AttributeLength& width = *member(kind).width;
    // One that was made for a larger screen would have its end outside.
    return std::clamp<int>(width.percent ? width.value * rect.width / 100 : width.value, 0, rect.width);
}

// ---- Loading

bool HtmlGroup::loadFromHtmlDom(const JRef<HtmlDocument*>& parsed, bool) {
    const JRef<Element*> root = parsed->getRootElement();
    if (!root) return false;
    document = parsed;
    layout(true);
    if (!coverView_) coverView_ = std::make_shared<SysblockView>(nativeView->bounds());
    coverView_->setWnd(this);
    // Not seen, but there: a web page below would take the tap.
    coverView_->setBackgroundColor(UIColor::colorWithWhite(0, 0.001));

    bool isWhole = true;
    for (int i = 0; i < root->getElementCount() && isWhole; ++i) {
        const Element& child = *root->getElement(i);
        const std::optional<GroupPageKind> kind = kindOf(child);
        if (!kind) continue;
        const JRef<AttributeLength*> width = child.getAttributes()->getAttribute_Length(AttrWidth);
        if (width && kind != GroupMainPage) member(*kind).width = width;
        isWhole = refreshPage(*kind, child.getAttribute(AttrSrc));
    }
    if (!pageOf(GroupMainPage)) replacePage(GroupMainPage, newString(NoMainPage), true);
    if (isWhole && !root->getAttributes()->getAttribute_Str(AttrIsscroll, "true")->equals("false"))
        nativeView->setrecognizer();
    return true;
}

bool HtmlGroup::refreshPage(GroupPageKind kind, const JRef<String*>& address) {
    // "res:" keeps to the folder of one app here.
    const bool isOfApp = UrlUtil::withPlainScheme(address)->startsWith("res:");
    JRef<String*> path = isOfApp ? address : getUrlPath(address), rest;
    const int linkKind = UrlUtil::parseUrl(path, rest);
    if (linkKind == LinkNetwork) requestpagebytype(kind, path);
    if (linkKind != LinkLocal && linkKind != LinkResource) return true;

    const JRef<HashMap*> query = new HashMap();
    Utils::getPageParameter(path, *query);
    const JRef<String*> file =
        Utils::withoutQuery(isOfApp ? newString(Utils::fileOfApp(appId->str(), path->str())) : path);
    if (!Utils::isFileExist(file)) {
        Utils::logUnreadableFile(pageUrl, file);
        tellPageIsMissing();
        return false;
    }
    member(kind).address = file;
    member(kind).params = query->size() > 0 ? query : params;
    member(kind).awaited = 0;
    replacePage(kind, Utils::readTxtFile(file), false);
    return true;
}

void HtmlGroup::requestpagebytype(GroupPageKind kind, const JRef<String*>& address) {
    member(kind).awaited = ++requests_;
    member(kind).address = address;
    member(kind).params = nullptr;
    CallBackManager::getInstance()->put(static_cast<HtmlPage*>(this));
    auto* event = new ConnentURLEvent(appId, RequestUrl);
    event->page = this;
    event->linkData = requests_;
    event->pageUrl = uniqueId;
    event->fromView = units().isNewApp;
    event->pageLocation = Utils::getPageLocation(address);
    event->pushIdentifier = carriedNumber;
    event->channelId = carriedText;
    event->params->put("url", cText(address));
    event->params->put("appid", cText(appId));
    event->params->put("charset", isEmpty(charset) ? "GB2312" : charset->c_str());
    event->sourceModule = ModuleWindows;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

void HtmlGroup::askAgainFor(GroupPageKind kind) {
    // What has been asked for in the same breath is on its way by then.
    RunLoop::main().callAfter(0.05, this, [this, kind, number = member(kind).awaited] {
        const auto isIt = [this, number](const HttpReqInfo& request) {
            return request.page.get() == this && request.linkData == number;
        };
        if (number && number == member(kind).awaited && !Http::getInstance()->findRequest(isIt))
            requestpagebytype(kind, member(kind).address);
    });
}

void HtmlGroup::pagecallback(int number, const JRef<String*>& markup) {
    for (const GroupPageKind kind : AllKinds) {
        if (member(kind).awaited != number) continue;
        member(kind).awaited = 0;
        return replacePage(kind, markup, false);
    }
}

/// A new page that belongs where the group does; null when an alert tells of it.
JRef<HtmlPage*> HtmlGroup::loadpagebydata(GroupPageKind kind, const JRef<String*>& markup, bool isGiven) {
    const JRef<HtmlDocument*> parsed = new HtmlDocument(nullptr);
    if (!parsed->loadXHtml(markup) || !parsed->getRootElement()) {
        reportBrokenPage(*parsed, isGiven ? newString("") : member(kind).address, appId);
        return nullptr;
    }
    const AttributeSet& root = *parsed->getRootElement()->getAttributes();
    if (root.getAttribute_Str(AttrType, "")->equalsIgnoreCase("alert")) {
        // A server has something to say in place of the page.
        auto* alert = new OpenPageEvent();
        alert->content = markup;
        alert->isNewPage = true;
        alert->appId = appId;
        alert->referrerId = uniqueId;
        alert->url = pageFolder;
        alert->basePath = basePath;
        alert->pushId = carriedNumber;
        alert->pushText = carriedText;
        EventManager::getInstance()->postEvent(ModuleWindows, alert);
        return nullptr;
    }
    const JRef<HtmlPage*> page = new HtmlPage(appId);
    page->window = window;
    page->theme = theme;
    page->themeName = themeName;
    page->callerView = callerView;
    page->pageFolder = pageFolder;
    page->pageUrl = isEmpty(member(kind).address) ? pageUrl : member(kind).address;
    auto& place = page->state<PlaceInGroup>();
    place.isGiven = isGiven;
    place.group = this;
    if (kind != GroupMainPage) place.keyEnd = PlaceInGroup::SideKeyEnds[kind == GroupLeftPage ? 0 : 1];
    page->basePath = basePath;
    // The links of one from a server go by its own address if that lies in the group's folder.
    if (const std::string own = cText(member(kind).address); UrlUtil::isOnNetwork(own)) {
        page->basePath = newString(UrlUtil::baseIn(cText(pageFolder), own));
        if (page->basePath->str() == own) page->pageFolder = Utils::getPageLocation(page->basePath);
    }
    page->carriedNumber = carriedNumber;
    page->carriedText = carriedText;
    page->params = member(kind).params && !isGiven ? member(kind).params : params;
    page->pageId = root.getAttribute_Str(AttrId, "");
    page->pushHandler = root.getAttribute_Str(AttrOnpush, "");
    page->isLogin = root.getAttribute_Bool(AttrIslogin, false);
    page->noStatusBarOffset = true;
    page->rect.set(0, 0, widthOf(kind), rect.height);
    page->setHostWindow(getHostWindow());
    if (page->loadFromHtmlDom(parsed, false)) return page;
    tellPageIsMissing();
    return nullptr;
}

void HtmlGroup::refreshPageByData(GroupPageKind kind, const JRef<String*>& markup) {
    member(kind).awaited = 0;
    replacePage(kind, markup, true);
}

void HtmlGroup::replacePage(GroupPageKind kind, const JRef<String*>& markup, bool isGiven) {
    const JRef<HtmlPage*> kept = this;
    const JRef<HtmlPage*> page = loadpagebydata(kind, markup, isGiven);
    if (!page) return;
    finishSlide();
    if (const JRef<HtmlPage*> old = std::exchange(member(kind).page, page)) {
        old->onDestory();
        old->getSysView()->removeFromSuperview();
        // Its own script may have asked for this, and is still running.
        RunLoop::main().post([old] {});
    }
    if (kind != GroupMainPage) KeyAnswers::set(*page->getSysView(), nullptr, nullptr);
    arrange();
    page->onLoad();
    if (kind == top_) startTop();
}

// ---- Life

HtmlPage* HtmlGroup::gettoppage() {
    HtmlPage* top = member(top_).page.get();
    return top ? top : this;
}

HtmlPage* HtmlGroup::findMember(const std::function<bool(const HtmlPage&)>& condition) {
    if (condition(*this)) return this;
    for (const Member& one : members_)
        if (one.page && condition(*one.page)) return one.page.get();
    return nullptr;
}

void HtmlGroup::setHostWindow(BaseViewController* host) {
    HtmlPage::setHostWindow(host);
    for (const Member& one : members_)
        if (one.page) one.page->setHostWindow(host);
}

void HtmlGroup::onLoad() {
    if (life_ == Life::Coming) life_ = Life::Asleep;
}

void HtmlGroup::startTop() {
    const JRef<HtmlPage*> top = pageOf(top_);
    if (top && life_ == Life::Awake) top->onResume();
}

void HtmlGroup::onStop() {
    finishSlide();
    if (life_ == Life::Awake) life_ = Life::Asleep;
    if (const JRef<HtmlPage*> top = pageOf(top_)) top->onStop();
}

void HtmlGroup::onResume() {
    if (life_ != Life::Ended) life_ = Life::Awake;
    startTop();
}

void HtmlGroup::onResume(bool wasStopped) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    resetPageSize(static_cast<int>(screen.width), static_cast<int>(screen.height), false);
    if (wasStopped && life_ != Life::Ended) life_ = Life::Awake;
    if (const JRef<HtmlPage*> top = pageOf(top_)) top->onResume(wasStopped);
}

void HtmlGroup::onactivate() {
    if (const JRef<HtmlPage*> top = pageOf(top_)) top->onactivate();
}

void HtmlGroup::oninactivate() {
    finishSlide();  // a page that is just coming in has started by then
    if (const JRef<HtmlPage*> top = pageOf(top_)) top->oninactivate();
}

void HtmlGroup::onDestory() {
    const JRef<HtmlPage*> kept = this;
    onStop();
    life_ = Life::Ended;
    for (const GroupPageKind kind : AllKinds)
        if (const JRef<HtmlPage*> page = pageOf(kind)) page->onDestory();
}

void HtmlGroup::resetPageSize(int width, int height, bool landscape) {
    if (rect.width == width || rect.height == height) return;
    const JRef<HtmlPage*> kept = this;
    finishSlide();
    HtmlPage::resetPageSize(width, height, landscape);
    for (const GroupPageKind kind : AllKinds) {
        const JRef<HtmlPage*> page = pageOf(kind);
        if (!page) continue;
        // Not by its own resetPageSize, which waits for both sides to change: a side page may keep its width.
        page->rect.setSize({widthOf(kind), height});
        page->setNeedsLayout(false);
        page->onResize();
    }
    arrange();
}
