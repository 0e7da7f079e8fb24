#include "conn/events/ConnentURLEvent.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "event/PopupPageEvent.h"
#include "html/HtmlPage.h"
#include "html/js/controls/containers/ScrollRequest.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/window/WindowMethods.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/TopLevelContainerView.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/animation/ViewAnimator.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/UIView.h"
#include "platform/views/ViewPainter.h"
#include "view/screens/BaseViewController.h"
#include "view/window/AppActions.h"
#include "view/window/PageCallBack.h"
#include "view/window/Window.h"

namespace {

void post(int module, EventObj* event) {
    EventManager::getInstance()->postEvent(module, event);
}

// ---- opening

/// An address or markup; empty, with a line in the log, when the call names none.
JRef<String*> targetOf(const ScriptCall& call) {
    const bool isNamed = !call[0].isUndefined() && !call[0].isNull();
    const JRef<String*> target = isNamed ? call[0].text() : String::nullString();
    if (!isEmpty(target->trim())) return target;
    noteScriptFault("The script names nothing to open");
    return String::nullString();
}

/// The arguments of open and openData.
struct OpenCall {
    JRef<String*> target = String::nullString();  // an address, or the markup itself
    bool isNewPage = true;
    bool isPopup = false;
    JRef<String*> style = String::nullString();
    JRef<String*> params = String::nullString();  // empty, or with a leading "?"

    explicit OpenCall(ScriptCall& call) {
        if (call.count() < 1 || call.count() > 5) {
            Utils::showAlert(AlertError, newString("error"), newString("openData execute error"));
            return;
        }
        target = targetOf(call);
        // The place of a page that has come since isn't the caller's to give away.
        isNewPage = call[1].boolean(true) || (call.script() && call.script()->isLeftBehind());
        isPopup = call[2].boolean(false);
        if (call.count() > 3) style = call[3].text();
        if (call.count() > 4) params = call[4].text();
        if (call.count() > 4 && !params->startsWith("?")) params = newString("?" + params->str());
    }

    JRef<HashMap*> parameterMap() const {
        JRef<HashMap*> map = new HashMap;
        JRef<String*> query = params;
        Utils::getPageParameter(query, *map);
        return map;
    }

    JRef<String*> withParameters(const JRef<String*>& link) const {
        const bool goesOn = link->indexOf('?') >= 0 && !isEmpty(params);
        return newString(link->str() + (goesOn ? "&" + params->str().substr(1) : params->str()));
    }
};

/// A pop-up's own markup says best how it looks.
JRef<String*> popupStyle(const JRef<String*>& markup, const JRef<String*>& otherwise) {
    HtmlDocument document(nullptr);
    if (!document.loadXHtml(markup) || !document.getRootElement()) return otherwise;
    const JRef<AttributeSet*>& attributes = document.getRootElement()->getAttributes();
    const JRef<String*> style = attributes->getAttribute_Str(AttrStyle, "");
    const bool isPopup = attributes->getAttribute_Str(AttrType, "")->equalsIgnoreCase("pop");
    return isPopup && !isEmpty(style) ? style : otherwise;
}

/// The file is where the markup comes from, if it comes from one.
void openPopup(HtmlPage& page, const OpenCall& open, const JRef<HashMap*>& params,
               const JRef<String*>& markup, const JRef<String*>& file) {
    auto* event = new PopupPageEvent;
    event->params = params;
    event->content = markup;
    event->showOverCurrent = open.isNewPage;
    event->scriptsInPageBelow = true;
    event->appId = page.appId;
    event->pageId = page.uniqueId;
    event->pageUrl = file;
    event->pageFolder = isEmpty(file) ? page.pageFolder : Utils::getPageLocation(file);
    event->style = popupStyle(markup, open.style);
    post(ModuleWindows, event);
}

void openFromServer(HtmlPage& page, const OpenCall& open, const JRef<String*>& address) {
    page.asksServer = true;
    auto* event = new ConnentURLEvent(page.appId, RequestUrl);
    event->params->put(newString("url"), address);
    event->params->put(newString("appid"), page.appId);
    event->target = open.isNewPage ? LinkTargetBlank : LinkTargetSelf;
    event->fromView = open.isNewPage;
    event->pageLocation = Utils::getPageLocation(address);
    event->pageUrl = page.uniqueId;
    event->sourceModule = ModuleWindows;
    post(ModuleConnect, event);
}

void openAddress(HtmlPage& page, ScriptCall& call) {
    const OpenCall open(call);
    if (isEmpty(open.target) || (page.window && page.window->isEnding)) return;
    // "preview:" and the like name no file of the page.
    JRef<String*> address = UrlUtil::withPlainScheme(open.target->trim());
    const bool isFile = !UrlUtil::staysOnPages(address->str());
    if (isFile) address = Utils::getAbsolutionPath(address, &page);
    if (address->startsWith("http")) return openFromServer(page, open, address);
    if (isFile && open.isPopup) {
        JRef<String*> file = page.getUrlPath(address);
        const JRef<HashMap*> params = open.parameterMap();
        Utils::getPageParameter(file, *params);
        if (!Utils::isFileExist(file)) Utils::logUnreadableFile(page.pageUrl, file);
        return openPopup(page, open, params, Utils::readTxtFile(file), file);
    }
    const JRef<String*> path = page.getUrlPath(open.withParameters(address));
    const char target = open.isNewPage ? LinkTargetBlank : LinkTargetSelf;
    page.handleLinkOpen(new AttributeLink(path, target, page.appId), nullptr, false);
}

void openData(HtmlPage& page, ScriptCall& call) {
    const OpenCall open(call);
    if (isEmpty(open.target) || (page.window && page.window->isEnding)) return;
    if (open.isPopup) return openPopup(page, open, open.parameterMap(), open.target, String::nullString());
    JScript::pageOpened();
    auto* event = new OpenPageEvent;
    event->content = open.target;
    event->params = open.parameterMap();
    event->isNewPage = open.isNewPage;
    event->basePath = page.basePath;
    event->url = page.pageFolder;
    event->referrerId = page.uniqueId;
    event->appId = page.appId;
    post(ModuleWindows, event);
}

void openPage(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> path = page.getUrlPath(targetOf(call)->trim());
    if (isEmpty(path)) return;
    const JRef<PageCallBack*> opened = new PageCallBack([function = call[1].function()] { function.call(); });
    page.handleLinkOpen(new PageCallBack::Link(path, page.appId, opened), nullptr, false);
}

// ---- the page on top of the app

void closeTopPage(ScriptCall& call) {
    const JRef<HtmlPage*> page = Utils::topPageFor(call.page());
    if (!page) return;
    auto* event = new ClosePageEvent;
    event->appId = page->appId;
    if (page->centred) event->pageId = page->uniqueId;  // without it the page below is meant
    EventManager::getInstance()->handleEvent(ModuleWindows, event);
}

JRef<String*> topTitle(ScriptCall& call) {
    const JRef<HtmlPage*> page = Utils::topPageFor(call.page());
    return page ? page->getName() : String::nullString();
}

TopLevelContainerView* topBody(const ScriptCall& call) {
    const JRef<HtmlPage*> page = Utils::topPageFor(call.page());
    return page ? dynamic_cast<TopLevelContainerView*>(page->getSingleView(TagBody).get()) : nullptr;
}

int screenHeight() {
    return static_cast<int>(Global::getGlobal()->getCurrentScreenSize().height);
}

int topBodyHeight(ScriptCall& call) {
    TopLevelContainerView* body = topBody(call);
    return body ? body->getHeight() : screenHeight();
}

int topBodyContentHeight(ScriptCall& call) {
    TopLevelContainerView* body = topBody(call);
    if (!body) return screenHeight();
    const View* shown = body->shownPageView();
    return (shown ? shown : body)->rect.height;
}

void saveScreenTo(HtmlPage& page, ScriptCall& call) {
    const JRef<HtmlPage*> top = Utils::topPageFor(&page);
    const std::shared_ptr<UIView> view = top ? top->getSysView() : nullptr;
    if (!view || call.count() == 0) return;
    const ViewPainter::KeepingPictures keeping;
    const ViewAnimator::AtRest atRest;  // without the menu that has led here
    const std::shared_ptr<UIImage> picture = view->snapshotImage();
    const JRef<String*> path = page.getUrlPath(call[0].text());
    Utils::createFolder(Utils::getFileDirectory(path)->c_str());
    if (!picture || !Utils::writeTxtFile(path, picture->jpegData(1.0)))
        noteScriptFault("saveScreenTo can't write \"" + call[0].text()->str() + "\"");
}

// ---- scrolling

template <ScrollPageType Type>
void scroll(HtmlPage& page, ScriptCall& call) {
    ScrollPageEvent* event = newScrollRequest(Type, call.text(0, 1));
    if (!event) return;
    event->page = &page;
    post(ModuleWindows, event);
}

void scrollTopTo(HtmlPage& page, ScriptCall& call) {
    const JRef<HtmlPage*> top = Utils::topPageFor(&page);
    ScrollPageEvent* event =
        top && call.count() > 0 ? newScrollRequest(ScrollToPosition, call[0].text()) : nullptr;
    if (!event) return;
    event->page = top.get();
    EventManager::getInstance()->handleEvent(ModuleWindows, event);
    call[1].function().call();
}

}  // namespace

std::vector<ScriptMethod> windowPageMethods() {
    return {
        {"open(link, isNewPage?, isPopup?, style?, query?) // open('sea.xhtml', true, false, '', "
         "'name=sea')",
         openAddress},
        {"openData(markup, isNewPage?, isPopup?, style?, query?)", openData},
        {"openPage(link, opened()?) // opened runs once the new page is there", openPage},
        {"close()", [](HtmlPage& page) { page.closePage(); }},
        {"closeTopPage() // whichever is on top of the app by then: the caller itself, where the user has "
         "closed its pop-up before, and in the `onchange` of a select or date its open list. Close a pop-up "
         "with an id by util.getWindowById('wait')?.close()",
         closeTopPage},
        {"getTopTitle() -> text", topTitle},
        {"getTopBodyHeight() -> number", topBodyHeight},
        {"getTopBodyContentHeight() -> number // without its margins, however long the content is",
         topBodyContentHeight},
        {"saveScreenTo(path) // a JPEG of what can be seen of the top page", saveScreenTo},
        {"scrollTo(place) // 'top', 'middle', 'bottom' or a number", scroll<ScrollToPosition>},
        {"scrollBy(distance)", scroll<ScrollByAmount>},
        {"scrollToCtrl(id)", scroll<ScrollToControl>},
        {"scrollTopTo(place, done()?) // scrolls the top page", scrollTopTo},
    };
}
