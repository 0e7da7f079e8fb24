// What happens when a link of a page is followed: its kind decides which event goes where. And the touches,
// draws and shakes that the page's own native view reports.
#include "conn/events/ConnentURLEvent.h"
#include "conn/events/DownloadEvent.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/CallBackManager.h"
#include "event/EventManager.h"
#include "event/OpenLinkEvent.h"
#include "event/OpenPageEvent.h"
#include "event/SmartReqEvent.h"
#include "event/ViewEvents.h"
#include "html/AlertPage.h"
#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/PageLinks.h"
#include "html/PageUse.h"
#include "html/ViewRoles.h"
#include "html/js/engine/JScript.h"
#include "html/preview/PreviewManager.h"
#include "html/view/core/RowsAtWork.h"
#include "markup/HtmlDocument.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/MarkupFault.h"
#include "platform/loop/RunLoop.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/PageCallBack.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr const char* DefaultCharset = "GB2312";

/// For the log: queries and arguments carry what users typed, and numbers tell whom they call.
std::string nameOfLink(const JRef<String*>& link) {
    const std::string text = UrlUtil::withPlainScheme(link->str());
    for (const char* scheme : {"tel:", "sendsms:"})
        if (text.starts_with(scheme)) return scheme;
    JRef<String*> unused;
    const int kind = UrlUtil::parseUrl(link, unused);
    const bool isCall = kind == LinkCommand || kind == LinkScript || kind == LinkServer;
    return text.substr(0, text.find_first_of(isCall ? "?=( " : "?"));
}

/// "#part" of a page: it is open already, and links can't scroll.
bool leadsWithin(const HtmlPage& page, const JRef<String*>& link) {
    const size_t mark = link->str().find('#');
    const std::string address = UrlUtil::baseIn(cText(page.pageFolder), cText(Utils::addressOf(page)));
    return mark != std::string::npos && link->str().substr(0, mark) == address;
}

JRef<String*> fileNameOf(const View* view) {
    return view && view->filename ? view->filename : String::nullString();
}

/// Commands that take the values of the page's form. No other asks for them: a form that isn't complete would
/// hold up somebody who only wants to leave the page.
bool takesForm(const JRef<String*>& command) {
    const JRef<String*> lower = command->toLowerCase();
    for (const char* start : {"script:savesetting", "script:saveuserinfo", "script:subscribe"})
        if (lower->startsWith(start)) return true;
    return false;
}

/// Commands that show one of the client's own screens, or another app.
bool showsScreen(const JRef<String*>& command) {
    const JRef<String*> lower = command->toLowerCase();
    for (const char* start :
         {"script:gosetting", "script:gouserdefinesetting", "script:goregister", "script:goabout",
          "script:gohelp", "script:announce", "script:gohome", "script:goswitchapp", "script:godownload",
          "script:loadapplist", "script:enterdemo", "script:record", "script:openapplication",
          "script:showpushlist", "script:srvmng.list", "script:srvmng.open", "sendsms:"})
        if (lower->startsWith(start)) return true;
    return false;
}

/// The page that a pop-up floats over. For an alert that is the page that it answers, or else the one that
/// its app shows.
HtmlPage* pageBelow(HtmlPage& popup) {
    JRef<Window*> window = popup.window.get();
    int index = window ? window->getPageIndex(&popup) - 1 : -1;
    if (const auto* alert = dynamic_cast<const AlertPage*>(&popup)) {
        const WinManagerModule& windows = *WinManagerModule::instance();
        if (const JRef<HtmlPage*> asker = windows.findPage(alert->askerId)) return asker->gettoppage();
        window = windows.findWindow(alert->appId);
        index = window ? window->getActivePageIndex() : -1;
    }
    for (; index >= 0; index--)
        if (!window->pageAt(index)->isPopup) return window->pageAt(index)->gettoppage();
    return nullptr;
}

}  // namespace

int HtmlPage::handleLinkOpen(const JRef<AttributeLink*>& link, View* view, bool fromView) {
    if (!link || isEmpty(link->link)) return 0;
    KEST_LOG(LogInfo, "link is %s", nameOfLink(link->link).c_str());
    const JRef<HtmlPage*> kept = this;
    JRef<String*> target;
    // The end of an edit still computes what "onstop" then saves.
    if (window && window->isEnding && UrlUtil::parseUrl(link->link, target) != LinkScript) return 0;
    link->link = UrlUtil::withPlainScheme(link->link);
    if (leadsWithin(*this, link->link)) {
        KEST_LOG(LogWarn, "%s: a link can't scroll to a part of its page",
                 Utils::nameForAuthors(link->link).c_str());
        return 0;
    }

    if (isPopup) {
        if (centred && fromView) closePage();
        if (link->link->equals("script:dd")) {
            closePage();
            return 0;
        }
        if (panelOf) return followInOwner(link, view, fromView);
    }

    const std::string base = cText(basePath);
    if (UrlUtil::parseUrl(link->link, target) == LinkLocal && base.find("://") != std::string::npos &&
        base.find("://") > 0 && link->link->indexOf(Utils::rootPath().c_str()) < 0)
        link->link = newString(UrlUtil::merged(base, link->link->str()));

    const int kind = UrlUtil::parseUrl(link->link, target);
    if (kind != LinkScript && kind != LinkServer) target = UrlUtil::withPlainScheme(target);
    switch (kind) {
        case LinkNetwork:
            requestPage(link, view, fromView);
            return 0;
        case LinkLocal:
        case LinkResource:
            return openLocalPage(link, fromView);
        case LinkCommand:
            sendCommand(link->link);
            return 0;
        case LinkScript: {
            const RowsAtWork rows(view);
            runLinkScript(target);
            return 0;
        }
        case LinkServer:
            requestServerScript(target, view);
            return 0;
        case LinkDownload:
        case LinkOpenFile:
            requestFile(target, kind == LinkOpenFile, view);
            return 0;
        case LinkPreview:
        case LinkSignature:
        case LinkSignPreview: {
            const JRef<PreviewDataInfo*> preview = PreviewManager::requestFor(*this, target, link->target);
            preview->isSignature = kind != LinkPreview;
            preview->isReadonly = kind == LinkSignPreview;
            preview->showLoading = true;
            preview->fileName = fileNameOf(view);
            PreviewManager::getInstance()->processPreviewRequest(preview);
            return 0;
        }
        default:
            return 0;
    }
}

int HtmlPage::followInOwner(const JRef<AttributeLink*>& link, View* view, bool fromView) {
    const JRef<HtmlPage*> owner = panelOf.get();
    const RowsAtWork rows(rootView.get());  // also when the opener has gone with its row
    closePage();
    // A script may have removed the opener meanwhile.
    View* opener = openerView && openerView->getPage() ? openerView.get() : nullptr;
    if (opener && view && view->filename) opener->filename = view->filename;
    return owner->handleLinkOpen(link, opener, fromView);
}

void HtmlPage::requestFile(const JRef<String*>& address, bool opensIt, View* view) {
    auto* download = new DownloadEvent(opensIt ? DownloadEvent::Purpose::Open : DownloadEvent::Purpose::Keep,
                                       appId, address);
    download->charset = charset;
    download->fileName = fileNameOf(view);
    download->pageId = uniqueId;
    aSend(ModuleLogic, download);
}

void HtmlPage::requestPage(const JRef<AttributeLink*>& link, View* view, bool fromView) {
    asksServer = true;
    CallBackManager::getInstance()->put(this);
    const auto* alert = dynamic_cast<const AlertPage*>(this);
    auto* event = new ConnentURLEvent(appId, RequestUrl);
    event->page = this;
    event->pageUrl = alert ? alert->idOfAsker(link->target) : uniqueId;
    event->callerView = view;
    event->target = link->target;
    event->fromView = fromView;
    if (const JRef<Object*> opened = PageCallBack::of(*link)) {
        event->extra = new HashMap();
        event->extra->put(newString(OpenPageEvent::Opened), opened);
    }
    event->pageLocation = Utils::getPageLocation(link->link);
    event->pushIdentifier = carriedNumber;
    event->channelId = carriedText;
    event->params->put("url", cText(link->link));
    event->params->put("appid", cText(appId));
    event->params->put("charset", isEmpty(charset) ? DefaultCharset : charset->c_str());
    event->sourceModule = ModuleWindows;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

int HtmlPage::openLocalPage(const JRef<AttributeLink*>& link, bool fromView) {
    JRef<HashMap*> query = new HashMap();
    JRef<String*> address = newString(link->link->str());
    Utils::getPageParameter(address, *query);
    JRef<String*> file = Utils::withoutQuery(Utils::getAbsolutionPath(address, this));
    if (!Utils::isFileExist(file)) {
        // An alert, by which messages lead to their pages, has no window of its own.
        const JRef<Window*> app = window ? window.get() : WinManagerModule::instance()->findWindow(appId);
        const JRef<String*> replacement = app ? app->pageNoExistSrc : nullptr;
        if (!isEmpty(replacement)) {
            query = new HashMap();
            file = newString(replacement->str());
            Utils::getPageParameter(file, *query);
        }
    }
    if (!Utils::isFileExist(file)) {
        Utils::logUnreadableFile(pageUrl, file);
        Utils::showAlertTexts(AlertError, "common.tip", "http.readurlfail");
        return -1;
    }
    auto* event = new OpenLinkEvent();
    event->url = file;
    event->target = Utils::targetInTime(*this, link->target);
    event->fromView = fromView;
    event->appId = isEmpty(link->param) ? appId : link->param;
    event->senderId = uniqueId;
    event->opened = PageCallBack::of(*link);
    event->params = query;
    event->pushId = carriedNumber;
    event->pushText = carriedText;
    event->basePath = Utils::getPageLocation(file);
    aSend(ModuleWindows, event);
    JScript::pageOpened();
    return 0;
}

bool Utils::isPutOff(HtmlPage& page, const JRef<String*>& command) {
    if (isInFront(page) || !showsScreen(command)) return false;
    // Who works in another app isn't led home, and who comes back even less.
    if (!command->equalsIgnoreCase("script:gohome"))
        showInFront(&page, [appId = page.appId, command] {
            EventManager::postEvent(ModuleLogic, new ExecuteScriptEvent(command, appId));
        });
    return true;
}

char Utils::targetInTime(const HtmlPage& page, char target) {
    return page.script && page.script->isLeftBehind() ? char{LinkTargetBlank} : target;
}

void HtmlPage::sendCommand(const JRef<String*>& command) {
    const auto* alert = dynamic_cast<AlertPage*>(this);
    // Nobody has tapped an alert that isn't shown: it speaks for its app.
    const JRef<Window*> app =
        alert && !alert->needShow ? WinManagerModule::instance()->findWindow(appId) : nullptr;
    const JRef<HtmlPage*> asker = app ? app->getActivePage() : this;
    if (asker && Utils::isPutOff(*asker, command)) return;
    // A message that asks something closes with its button. The page below is somebody else's.
    const bool isOfNoPage = alert && alert->needShow && isEmpty(alert->askerId) &&
                            WinManagerModule::instance()->findPage(uniqueId);
    if (isOfNoPage && command->equalsIgnoreCase("script:close")) return;
    const JRef<LinkerHashMap*> values = takesForm(command) ? getPostParams(nullptr) : nullptr;
    // A field has told what is wrong with it. With the others alone the command would erase what is kept.
    if (values && !Global::getGlobal()->getCanFormSubmitData()) return;
    auto* event = new ExecuteScriptEvent(command, appId);
    event->postParam = values;
    // What an alert asks for is meant for the page that it answers, or for the one below it.
    if (alert)
        event->param = alert->askerId;
    else if (!centred)
        event->param = uniqueId;
    if (command->startsWith("script:dlmng.")) {
        closePage();
        aSend(ModuleWindows, event);
        return;
    }
    aSend(ModuleLogic, event);
}

void HtmlPage::runLinkScript(const JRef<String*>& text) {
    errorFunctionText = text;
    if (!script) script = new JScript(this);
    JRef<JScript*> kept = script;
    if (centred) {
        // What an alert opens or closes is meant from its own place; only the page's own functions run there.
        const JRef<String*> called = newString(text->str().substr(0, text->str().find('(')))->trim();
        const JRef<HtmlPage*> below = kept->globalFunction(called) ? nullptr : pageBelow(*this);
        const auto* alert = dynamic_cast<const AlertPage*>(this);
        if (alert && below && isWrittenSince(*below, alert->askerId)) return;
        if (below && below->script && below->script->globalFunction(called)) kept = below->script;
    }
    kept->callFunction(text);
}

void HtmlPage::requestServerScript(const JRef<String*>& text, View* view) {
    const JRef<String*> id = isEmpty(serverPageId) ? Utils::addressOf(*this) : serverPageId;
    if (isEmpty(serverPageId) && !UrlUtil::isOnNetwork(id->str())) return;
    auto* event = new SmartReqEvent(appId);
    const auto attribute = [view](int id) { return view ? view->getAttribute(id) : String::nullString(); };
    event->params->put("appid", cText(appId));
    event->params->put("pageid", cText(id));
    event->params->put("ctrlid", cText(attribute(AttrId)));
    event->params->put("ctrlname", cText(attribute(AttrName)));
    event->params->put("actionid", 0);
    event->params->put("script", cText(text));
    event->page = this;
    aSend(ModuleLogic, event);
}

JRef<String*> HtmlPage::getUrlPath(const JRef<String*>& address) {
    if (isEmpty(address)) return String::nullString();
    const JRef<String*> link = UrlUtil::withPlainScheme(address);
    if (UrlUtil::staysOnPages(link->str())) return link;
    if (link->startsWith(Utils::rootPath().c_str())) return link;
    if (link->startsWith("theme:")) return Utils::getThemeImageAbsolutePath(this, link);
    if (link->startsWith("file:")) return link->substring(5);
    return Utils::getAbsolutionPath(link, this);
}

JRef<LinkerHashMap*> HtmlPage::getPostParams(const JRef<String*>& formId) {
    for (View* view : viewsByTag.views(newString("form"))) {
        auto* form = dynamic_cast<FormRole*>(view);
        if (form && (isEmpty(formId) || formId->equals(view->getID()))) return form->getPostParams();
    }
    return nullptr;
}

void HtmlPage::closePage() {
    if (!centred && life_ == Life::Coming && !getSysView() && !std::exchange(endsUnseen, true)) {
        // What its script opens in the same breath comes first, also if it does so afterwards.
        RunLoop::main().callAfter(0, this, [this] { closePage(); });
        return;
    }
    auto* event = new ClosePageEvent();
    event->appId = appId;
    event->pageId = uniqueId;
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

int HtmlPage::handleRefreshEvent(RefreshEvent&) {
    const JRef<String*> text = document ? document->getText() : nullptr;
    if (!text) return 0;
    const JRef<HtmlPage*> kept = this;
    focusedView = nullptr;
    state<PageUse>() = {};
    if (life_ == Life::Awake) stopViews();
    loadFromXhtml(text, false);
    if (life_ == Life::Awake) startViews();
    return 1;
}

int HtmlPage::handleUIEvent(EventObj& event) {
    return handleEvent(event);
}

int HtmlPage::handleEvent(EventObj& event) {
    const JRef<HtmlPage*> kept = this;
    switch (event.typeId) {
        case EventPenDown:
            handlePenDown(static_cast<PenDownEvent&>(event));
            return 0;
        case EventPenUp:
            if (rootView) rootView->handleEvent(event);
            return 0;
        case EventDraw: {
            // What only slides by is drawn again and again, too.
            const bool isNew = std::exchange(needsDisplay, false);
            draw(static_cast<DrawEvent&>(event));
            // Not now: in the middle of a drawing nothing that a script opens would be seen.
            if (isNew) RunLoop::main().callAfter(0, this, [this] { onLoaded(); });
            return 1;
        }
        case EventShake:
            onAccelerate();
            return 1;
        default:
            KEST_LOG(LogDebug, "unhandle event!");
            return 0;
    }
}

void HtmlPage::handlePenDown(PenDownEvent& event) {
    if (!getSysView() || event.source) {  // what dims the page around a pop-up has none
        if (rootView) rootView->handleEvent(event);
        return;
    }
    ClosePageEvent closing;
    closing.appId = appId;
    const JRef<ArrayList*> views = getAllClildViews();
    for (int i = 0; i < views->length(); i++) views->at<View*>(i)->handleEvent(closing);
    setFocus(nullptr);
    if (isPopup) {
        if (closeOnOutsideTap) closePage();
    } else if (progressFocus) {
        if (const JRef<View*> bar = getSingleView(TagProgressbar)) bar->setFocus(false);
    }
}

void HtmlPage::draw(DrawEvent& event) {
    const RectExt area = event.clipRect();
    if (isPopup) event.graphics->fillRectangle(backgroundColour, area);
    if (rootView && !rootView->sysView) rootView->handleEvent(event);
}
