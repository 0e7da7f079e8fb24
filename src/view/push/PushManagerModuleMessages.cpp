// Fetches the list of messages from the position reached, stores them, fetches their attachments and tells
// whoever waits. The position moves only when the messages are stored for good: a client that is killed asks
// for the same ones again, and the store drops those that it has.
#include "conn/Http.h"
#include "conn/events/HttpRspEvent.h"
#include "event/Alerts.h"
#include "event/PushEvent.h"
#include "os/base/Logger.h"
#include "os/db/PushMessages.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Archives.h"
#include "os/utils/Text.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIApplication.h"
#include "platform/notices/Notifications.h"
#include "view/push/PushCaller.h"
#include "view/push/PushManagerModule.h"
#include "view/push/PushStore.h"

using PushProtocol::childText;

namespace {

constexpr char IntervalKey[] = "PUSH interval";  // seconds; 0: never ask
constexpr int UsualInterval = 30;
constexpr char PositionServerKey[] = "PUSH DOC ip";

/// Each server counts its messages itself: the position reached at another one would skip some.
void forgetPositionOfOtherServer() {
    Global& global = *Global::getGlobal();
    OaSetInfo& server = *global.getOaSetInfo();
    const std::string counted = std::as_const(global.getKESTDictionary())[PositionServerKey].text();
    if (!PushStore::isMessageId(server.pushDocId_) || (!counted.empty() && counted != server.ip_->str()))
        server.pushDocId_ = newString("0");
}

void keepPosition(const JRef<String*>& position) {
    Global& global = *Global::getGlobal();
    global.getOaSetInfo()->pushDocId_ = position;
    global.getKESTDictionary().set(PositionServerKey, global.getOaSetInfo()->ip_->str());
    global.saveSetting();
}

bool isUnderWay(PushReplyKind kind, const JRef<String*>& tag = nullptr) {
    return bool(Http::getInstance()->findRequest([&](const HttpReqInfo& request) {
        return request.directRequest && request.responseEventType == kind &&
               (!tag || tag->equals(cText(request.tagText)));
    }));
}

void setBadge(int number) {
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(number);
}

}  // namespace

// ---- Asking

void PushManagerModule::startPolling() {
    if (pollTimer_) std::exchange(pollTimer_, nullptr)->invalidate();
    const PropertyList& settings = Global::getGlobal()->getKESTDictionary();
    const int seconds = Utils::parseToInt(newString(settings[IntervalKey].text()), UsualInterval);
    if (seconds <= 0) return;
    pollTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        seconds, this, [this](NSTimer&) { poll(); }, /*repeats=*/true);
}

void PushManagerModule::poll() {
    if (isUnderWay(isRegistered_ ? PushReplyList : PushReplyRegister)) return;
    if (isRegistered_)
        processGetPushListRequest(Asking::Poll);
    else
        registerDevice(Asking::Poll);
}

bool PushManagerModule::processGetPushListRequest(Asking asking, const Caller& caller) {
    if (isEmpty(Global::getGlobal()->getOaSetInfo()->ip_)) return false;
    forgetPositionOfOtherServer();
    auto request = serviceRequest("getList", PushReplyList, asking, caller);
    if (!request) return false;
    aSend(ModuleConnect, request.release());
    return true;
}

// ---- The list

void PushManagerModule::processGetPushListResponse(HttpRspEvent& answer) {
    KEST_LOG(LogDebug, "The list of push messages has %d bytes", answer.body->getLength());
    const JRef<ArrayList*> pending = PushStore::pending();
    for (int i = 0; i < pending->length(); ++i)
        processGetPushRequest(pending->at<PnsPushMsgInfo*>(i)->docid, answer.formView);

    const JRef<DomElement*> root = DomParser::parseXmlText(answer.body->toString());
    if (!root) return;
    if (root->getName()->equalsIgnoreCase("pushlist")) {
        takeList(*root, answer);
    } else if (root->getName()->equalsIgnoreCase("result") && isEmpty(answer.tagText)) {
        const bool isRefusal = childText(*root, "resultcode")->equals("1");
        Utils::showAlert(AlertError, ResMng::getResVal(isRefusal ? "common.tip" : "common.ok"),
                         childText(*root, "msg"));
    }
}

void PushManagerModule::takeList(const DomElement& list, const HttpRspEvent& answer) {
    const bool isPolled = isPoll(answer);
    Global& global = *Global::getGlobal();
    const std::vector<PushProtocol::Entry> entries = PushProtocol::parseList(list);
    JRef<String*> position = global.getOaSetInfo()->pushDocId_;
    std::vector<JRef<PnsPushMsgInfo*>> stored;
    if (!entries.empty()) {
        PushStore::Batch batch;
        for (const PushProtocol::Entry& entry : entries) {
            const PnsPushMsgInfo& message = *entry.message;
            // A replacement that comes a second time spares itself: it would be unread again.
            if (entry.deletes() || entry.replaces())
                batch.withdraw(message.appid, message.identifier, entry.replaces() ? message.docid : nullptr);
            if (entry.deletes() || !PushStore::isMessageId(message.docid)) continue;
            position = message.docid;
            if (entry.isComplete && batch.savePushMsg(message)) stored.push_back(entry.message);
        }
        if (!batch.commit()) {
            KEST_LOG(LogError, "%zu push messages can't be stored", entries.size());
            return;
        }
        std::erase_if(stored, [&](const auto& message) { return batch.hasWithdrawn(message->docid); });
    }
    for (const JRef<PnsPushMsgInfo*>& message : stored)
        if (message->hasattach) processGetPushRequest(message->docid, answer.formView);

    // The same position would only bring the same answer.
    if (!position->equals(global.getOaSetInfo()->pushDocId_)) {
        keepPosition(position);
        if (list.getAttribute("hasmore")->equals("true"))
            processGetPushListRequest(isPolled ? Asking::Poll : Asking::Background, answer.formView);
    }

    if (!global.isDirectLoadApp() && !entries.empty()) presenter_->refreshList();
    if (isPolled && stored.empty()) return;
    if (isPolled) announce(*stored.back());
    PushCaller* script = callerOf(answer);
    if (global.isDirectLoadApp() && script && !isEmpty(pushPageOf(global.getCurrentAppId())))
        script->onGetListCallback();
}

/// Does what the carrier's notification would have done.
void PushManagerModule::announce(const PnsPushMsgInfo& newest) {
    if (!UIApplication::sharedApplication().isActive()) {
        UILocalNotification notice;
        notice.alertBody = newest.title->str();
        notice.alertAction = ResMng::getResVal(std::string("upload.open"));
        Notifications::shared().scheduleLocalNotification(notice);
    }
    if (presenter_->isListInFront()) return;
    setBadge(PushStore::unreadCount());
    // A page that takes messages itself hears of each when its attachment is there.
    if (!Global::getGlobal()->hasPagePushCallback) offerList();
}

/// By its command, of which the window module shows one question at a time.
void PushManagerModule::offerList() {
    Utils::showAlert(AlertAsk, ResMng::getResVal("common.ask"), ResMng::getResVal("common.newmessage"),
                     newString("script:showpushlist"));
}

// ---- Attachments

void PushManagerModule::processGetPushRequest(const JRef<String*>& docid, const Caller& caller) {
    if (!PushStore::isMessageId(docid) || isUnderWay(PushReplyAttachment, docid)) return;
    auto request = serviceRequest("getDoc/" + docid->str(), PushReplyAttachment, Asking::Background, caller);
    if (!request) return;
    request->tagText = docid;
    aSend(ModuleConnect, request.release());
}

void PushManagerModule::processGetPushResponse(HttpRspEvent& answer) {
    const JRef<PnsPushMsgInfo*> message = PushStore::find(answer.tagText);
    // It may have been deleted meanwhile, or fetched by an earlier request.
    if (answer.status != 200 || !message || message->isgetattach != 1) return;
    const std::string folder = PushStore::folderOf(message->docid);
    NSFileManager::removeItem(folder);  // what another server's message of that number has left
    if (!Utils::doGzipFile(answer.filePath, new ByteStream(folder.c_str()))) return;
    if (!PushStore::markFetched(message->docid)) return;
    message->isgetattach = 0;
    presenter_->refreshList();
    if (waitTimer_) callBackTimeProc();
    tellOfMessage(message, callerOf(answer));
}

void PushManagerModule::tellOfMessage(const JRef<PnsPushMsgInfo*>& message, PushCaller* caller) {
    if (caller) return caller->onGetOnePushMsgCallback(message);
    if (!Global::getGlobal()->hasPagePushCallback) return;
    auto* event = new onPushcallbackEvent();
    event->message = message;
    aSend(ModuleWindows, event);
}

// ---- Deleting

void PushManagerModule::delApp(const JRef<String*>& appId) {
    PushStore::deleteApp(appId);
    setBadge(0);
}

void PushManagerModule::clearPushMsg() {
    const bool isCleared = Utils::deleteAllPushMsg();
    presenter_->showList();
    if (!isCleared) return;
    presenter_->showCleared();
    setBadge(0);
}
