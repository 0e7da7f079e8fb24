// Shows the list of messages, and a message as a page of its app. The page comes with the attachment, so it
// may have to be waited for.
#include "conn/ConnectDelegate.h"
#include "conn/Faults.h"
#include "conn/events/ExecuteScriptEvent.h"
#include "event/Alerts.h"
#include "event/OpenPageEvent.h"
#include "markup/MarkupWriter.h"
#include "os/base/Texts.h"
#include "os/db/PushMessages.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "view/push/PushManagerModule.h"
#include "view/push/PushStore.h"

namespace {

constexpr NSTimeInterval WaitInterval = 2;
constexpr std::string_view PushScheme = "push:";

// A request is "docid&page&app&title&channel". Lists write "&" and "%" within a part as "%26" and "%25";
// pages may leave those of a title as they are.

JRef<PnsPushMsgInfo*> messageOf(std::string request) {
    const auto decoded = [](const std::string& part) {
        return newString(replaced(replaced(part, "%26", "&"), "%25", "%"));
    };
    const JRef<PnsPushMsgInfo*> message = new PnsPushMsgInfo();
    for (JRef<String*>* part : {&message->docid, &message->nextaction, &message->appid}) {
        const size_t end = request.find('&');
        *part = decoded(request.substr(0, end));
        request.erase(0, end == std::string::npos ? end : end + 1);
    }
    const size_t last = request.rfind('&');
    message->title = decoded(request.substr(0, last));
    if (last != std::string::npos) message->channelid = decoded(request.substr(last + 1));
    return message;
}

/// Without "push:" the message's folder itself; empty when it would lie outside that. What the page is told
/// behind a "?" goes into the map.
std::string pagePathOf(const PnsPushMsgInfo& message, HashMap& params) {
    const std::string folder = PushStore::folderOf(message.docid);
    JRef<String*> page = message.nextaction;
    Utils::getPageParameter(page, params);
    const size_t scheme = page->str().find(PushScheme);
    if (folder.empty() || scheme == std::string::npos) return folder;
    const std::string path = Utils::normalizedPath(folder + page->str().substr(scheme + PushScheme.size()));
    return path.starts_with(Utils::normalizedPath(folder)) ? path : std::string();
}

/// Instead of a page that comes with it a message may lead anywhere in its app, or beyond.
bool leadsElsewhere(const PnsPushMsgInfo& message) {
    const std::string& page = message.nextaction->str();
    return page.find(':') != std::string::npos && page.find(PushScheme) == std::string::npos;
}

void follow(const PnsPushMsgInfo& message, const JRef<String*>& appId) {
    const JRef<String*> link = UrlUtil::withPlainScheme(message.nextaction->trim());
    for (const char* program : {"browser:", "tel:", "sendsms:", "open:"})  // its app would only be in the way
        if (link->startsWith(program))
            return EventManager::postEvent(ModuleLogic, new ExecuteScriptEvent(link, appId));
    Utils::followNextAction(message.nextaction, appId, nullptr, ConnectDelegate::current()->seenNow());
}

/// Whether it leads to a page of an app that has to be installed first.
bool lacksItsApp(const PnsPushMsgInfo& message, const JRef<String*>& appId) {
    return UrlUtil::withPlainScheme(message.nextaction)->startsWith("res:") && !isEmpty(appId) &&
           !Utils::isAppExist(appId);
}

bool isPageThere(const std::string& path) {
    return NSFileManager::fileExistsAtPath(path) && !NSFileManager::isFolder(path);
}

/// Whether an attachment is still to come.
bool isAwaited(const JRef<String*>& docid) {
    const JRef<PnsPushMsgInfo*> message = PushStore::find(docid);
    return message && message->isgetattach == 1;
}

/// Which its app may show without a page.
bool hasFiles(const JRef<String*>& docid) {
    const JRef<PnsPushMsgInfo*> message = PushStore::find(docid);
    return message && message->hasattach;
}

void showTitle(const PnsPushMsgInfo& message) {
    Utils::showAlert(AlertPlain, ResMng::getResVal("common.tip"), message.title);
}

void tellAppIsMissing() {
    Utils::showAlertTexts(AlertError, "common.tip", "common.openappnosetup");
}

}  // namespace

std::string PushManagerModule::requestOf(const PnsPushMsgInfo& message) {
    std::string request = message.docid->str();
    for (const JRef<String*>& part : {message.nextaction, message.appid, message.title, message.channelid})
        request += "&" + replaced(replaced(part->str(), "%", "%25"), "&", "%26");
    return request;
}

// ---- The list

void PushManagerModule::showPushListPage(Asking asking) {
    if (stopWaiting()) presenter_->hideWaiting();
    if (showCustomPushPage()) return;
    processGetPushListRequest(asking);
    presenter_->showList();
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(0);
}

JRef<String*> PushManagerModule::pushPageOf(const JRef<String*>& appId) {
    const JRef<DomElement*> config =
        Utils::isSingleName(appId)
            ? DomParser::parseXmlFile(newString(Utils::getCurrentAppPath(appId) + "/config.xml"))
            : nullptr;
    const JRef<DomElement*> page = config ? config->selectChildNode("pushpage") : nullptr;
    return page ? page->getAttribute("src") : String::nullString();
}

bool PushManagerModule::showCustomPushPage() {
    const Global& global = *Global::getGlobal();
    if (!global.isDirectLoadApp()) return false;
    const JRef<String*> appId = global.getDirectLoadAppId();
    const JRef<String*> page = pushPageOf(appId);
    if (isEmpty(page)) return false;
    const JRef<String*> link = page->startsWith("res:") ? page : newString("res:" + page->str());
    aSend(ModuleWindows, OpenPageEvent::ofFile(Utils::getAbsolutionPathByappid(link, appId), appId));
    return true;
}

JRef<String*> PushManagerModule::getLocalPushList() const {
    const JRef<ArrayList*> messages =
        Utils::getPushInfo(newString("select * from pushmessage order by rid desc"));
    MarkupWriter rows;
    for (int i = 0; i < messages->length(); ++i) {
        const PnsPushMsgInfo& message = *messages->at<PnsPushMsgInfo*>(i);
        rows.open("listitem").attribute("type", "twoline").attribute("caption", message.title);
        rows.attribute("sndcaption", message.updatetime);
        rows.attribute("href", "script:openpushpage?" + requestOf(message)).close();
    }
    HashMap values;
    values.put("messages", rows.finish()->c_str());
    return Utils::processHtmlFile(ResMng::getXmlVal("pushlist", "xhtml"), values);
}

// ---- One message

void PushManagerModule::showPushPage(const JRef<String*>& request) {
    const JRef<PnsPushMsgInfo*> message = messageOf(cText(request));
    const JRef<HashMap*> params = new HashMap();
    const std::string path = pagePathOf(*message, *params);
    if (path.empty()) return;
    if (stopWaiting()) presenter_->hideWaiting();

    const bool hasPage = !isEmpty(message->nextaction);
    if (!hasPage && !hasFiles(message->docid)) {  // its title is all that it has to say
        Utils::deletePushMsgByID(message->docid);
        presenter_->showList();
        return showTitle(*message);
    }
    if (lacksItsApp(*message, Utils::appIdFrom(message->appid))) {
        presenter_->refreshList();  // where the tap has made it look read
        return tellAppIsMissing();
    }
    if (leadsElsewhere(*message)) {
        follow(*message, Utils::appIdFrom(message->appid));
        PushStore::markRead(message->docid);
        return;
    }
    if (!isPageThere(path) && !(hasPage && isAwaited(message->docid))) {  // no page has come with it
        PushStore::markRead(message->docid);
        presenter_->refreshList();
        return showTitle(*message);
    }
    if (!isPageThere(path)) {
        pendingPageRequest_ = request;
        awaitedPagePath_ = path;
        presenter_->showWaiting(*this);
        presenter_->refreshList();  // where the tap has made it look read
        waitTimer_ = NSTimer::scheduledTimerWithTimeInterval(
            WaitInterval, this, [this](NSTimer&) { callBackTimeProc(); }, /*repeats=*/true);
        return;
    }
    OpenPageEvent* page = OpenPageEvent::ofFile(newString(path), Utils::appIdFrom(message->appid));
    page->params = params;
    page->pushId = message->docid->parseToLong(0);
    page->pushText = message->channelid;
    page->askedOver = askedOver_;
    aSend(ModuleWindows, page);
    PushStore::markRead(message->docid);
}

void PushManagerModule::callBackTimeProc() {
    if (isPageThere(awaitedPagePath_) || !isAwaited(messageOf(cText(pendingPageRequest_))->docid))
        showPushPage(JRef<String*>(pendingPageRequest_));
}

bool PushManagerModule::stopWaiting() {
    if (!waitTimer_) return false;
    std::exchange(waitTimer_, nullptr)->invalidate();
    return true;
}

void PushManagerModule::openPushPage(const JRef<String*>& docid, const JRef<String*>& appId) {
    const JRef<PnsPushMsgInfo*> message = PushStore::find(docid);
    const JRef<HashMap*> params = new HashMap();
    const std::string path = message ? pagePathOf(*message, *params) : std::string();
    if (path.empty()) return;
    if (lacksItsApp(*message, Utils::appIdFrom(appId))) return tellAppIsMissing();
    PushStore::markRead(docid);
    if (leadsElsewhere(*message)) return follow(*message, Utils::appIdFrom(appId));
    if (!isPageThere(path) && !isAwaited(docid)) return showTitle(*message);
    OpenPageEvent* page = OpenPageEvent::ofFile(newString(path), Utils::appIdFrom(appId));
    page->params = params;
    page->pushId = docid->parseToLong(0);
    aSend(ModuleWindows, page);
}
