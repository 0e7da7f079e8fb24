// Fetches the list of messages from the position reached, stores them, fetches their attachments and tells
// whoever waits. The position moves only when the messages are stored for good: a client that is killed asks
// for the same ones again, and the store drops those that it has.
#include "conn/Http.h"
#include "conn/Registration.h"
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
constexpr size_t MostNotices = 10;    // at once: a device that has slept for long may get hundreds
constexpr double LongestPause = 600;  // seconds until a missing attachment is asked for again
constexpr double LongestFaultyPause = 24 * 3600;  // it may be a film

bool isUnderWay(PushReplyKind kind, const JRef<String*>& tag = nullptr) {
    return bool(Http::getInstance()->findRequest([&](const HttpReqInfo& request) {
        return request.directRequest && request.responseEventType == kind &&
               (!tag || tag->equals(cText(request.tagText)));
    }));
}

bool isServiceSought() {
    return bool(Http::getInstance()->findRequest(
        [](const HttpReqInfo& request) { return request.requestType == RequestGetPushParams; }));
}

bool isHigher(const JRef<String*>& id, const JRef<String*>& other) {
    return std::pair(id->length(), id->str()) > std::pair(other->length(), other->str());
}

void setBadge(int number) {
    UIApplication::sharedApplication().setApplicationIconBadgeNumber(number);
}

}  // namespace

// ---- Asking

void PushManagerModule::stopPolling() {
    if (pollTimer_) std::exchange(pollTimer_, nullptr)->invalidate();
}

void PushManagerModule::startPolling(double atLeast) {
    stopPolling();
    const PropertyList& settings = Global::getGlobal()->getKESTDictionary();
    const int seconds = Utils::parseToInt(newString(settings[IntervalKey].text()), UsualInterval);
    if (seconds <= 0) return;
    pollTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        std::max<double>(seconds, atLeast), this, [this](NSTimer&) { poll(); }, /*repeats=*/true);
}

void PushManagerModule::poll() {
    const OaSetInfo& server = *Global::getGlobal()->getOaSetInfo();
    if (PushProtocol::getAbosultURL(server).empty()) {
        // The server has told of a service, and couldn't say where that is.
        if (server.serverKind_ != ServerKindPlain && !isServiceSought()) askForService();
        return;
    }
    if (isUnderWay(isRegistered_ ? PushReplyList : PushReplyRegister)) return;
    if (isRegistered_)
        processGetPushListRequest(Asking::Poll);
    else
        registerDevice(Asking::Poll);
}

bool PushManagerModule::processGetPushListRequest(Asking asking, const Caller& caller) {
    if (isEmpty(Global::getGlobal()->getOaSetInfo()->ip_)) return false;
    const bool isPlain = Global::getGlobal()->getOaSetInfo()->serverKind_ == ServerKindPlain;
    // The last user's would come, and move the position past those of the new one.
    if (!isPlain && !Registration::isHeard()) {
        if (!isServiceSought()) askForService();
        return false;
    }
    auto request = serviceRequest("getList", PushReplyList, asking, caller);
    if (!request) return false;
    aSend(ModuleConnect, request.release());
    return true;
}

// ---- The list

void PushManagerModule::processGetPushListResponse(HttpRspEvent& answer) {
    KEST_LOG(LogDebug, "The list of push messages has %d bytes", answer.body->getLength());
    if (answer.status == 200) askForMissing(answer);

    // Half a list would move the position past messages that it doesn't hold.
    const JRef<DomElement*> root = DomParser::parseWhole(answer.body->toString());
    const bool isList = root && root->getName()->equalsIgnoreCase("pushlist");
    // The service may have lost its devices.
    if (!isList && std::exchange(isRegistered_, false)) lost_ = Moment();
    if (!root) return;
    if (isList) {
        takeList(*root, answer);
    } else if (root->getName()->equalsIgnoreCase("result") && !is(Asking::Quiet, answer) &&
               !is(Asking::Poll, answer)) {
        const JRef<String*> code = childText(*root, "resultcode"), message = childText(*root, "msg");
        if (!isEmpty(message))
            Utils::showAlert(AlertError, ResMng::getResVal(code->equals("1") ? "common.tip" : "common.ok"),
                             message);
        else if (!isEmpty(code) && !code->equals("0"))
            Utils::showAlertTexts(AlertError, "common.tip", "common.pushfailed");
    }
}

/// Whether the user sees what functions of the app do with a message.
static bool isSeenByUser(const JRef<String*>& appId) {
    const bool isInFront = isEmpty(appId) || appId->equalsIgnoreCase(Global::getGlobal()->getCurrentAppId());
    return isInFront && UIApplication::sharedApplication().isActive();
}

/// Once: it comes again with each poll.
static void noteUseless(const JRef<String*>& id) {
    static std::string last;
    if (std::exchange(last, cText(id)) != cText(id))
        KEST_LOG(LogWarn,
                 "The push message \"%s\" is left out: its pushid is no number, or a part is missing",
                 cText(id));
}

bool PushManagerModule::store(const std::vector<PushProtocol::Entry>& entries,
                              std::vector<JRef<PnsPushMsgInfo*>>& stored) {
    const int unreadBefore = PushStore::unreadCount();
    PushStore::Batch batch;
    for (const PushProtocol::Entry& entry : entries) {
        PnsPushMsgInfo& message = *entry.message;
        // A replacement that comes a second time spares itself: it would be unread again.
        if (entry.deletes() || entry.replaces())
            batch.withdraw(message.appid, message.identifier, entry.replaces() ? message.docid : nullptr);
        if (entry.deletes()) continue;
        const bool isUseful = entry.isComplete && PushStore::isMessageId(message.docid);
        if (isUseful && batch.savePushMsg(message)) stored.push_back(entry.message);
        if (!isUseful) noteUseless(message.docid);
    }
    if (!batch.commit()) {
        KEST_LOG(LogError, "%zu push messages can't be stored", entries.size());
        return false;
    }
    std::erase_if(stored, [&](const auto& message) { return batch.hasWithdrawn(message->docid); });
    if (const int unread = PushStore::unreadCount(); unread < unreadBefore + int(stored.size())) {
        // Another number is an app's own.
        if (Notifications::shared().badge() == unreadBefore) setBadge(unread);
        if (unread == 0) presenter_->closeOffer();
    }
    return true;
}

void PushManagerModule::takeList(const DomElement& list, const HttpRspEvent& answer) {
    const bool isNotified = is(Asking::Notified, answer), isNews = isNotified || isUnseen(answer);
    // What a script that shows no list doesn't take either, the user has to hear of.
    const PushCaller* hearer = hearerOfLists(answer);
    const bool isForUser = isNews || (listening(answer.formView) && !(hearer && hearer->showsLists()));
    const auto askForMore = [&] {
        processGetPushListRequest(isNews ? Asking::Poll : Asking::Background, answer.formView);
    };
    // The user may have deleted since what it would bring once more.
    if (isOvertaken(answer)) return askForMore();
    const std::vector<PushProtocol::Entry> entries = PushProtocol::parseList(list);
    const JRef<String*> reached = Utils::pushPosition();
    JRef<String*> position = reached, recall = reached;
    for (const PushProtocol::Entry& entry : entries)
        if (PushStore::isMessageId(entry.message->docid))
            (entry.deletes() ? recall : position) = entry.message->docid;
    std::vector<JRef<PnsPushMsgInfo*>> stored;
    if (!entries.empty() && !store(entries, stored)) return;
    for (const JRef<PnsPushMsgInfo*>& message : stored)
        if (message->hasattach) processGetPushRequest(message->docid, answer.formView);

    const bool hasMore = list.getAttribute("hasmore")->equals("true");
    // Recalls alone leave the position, but what waits behind them would never come.
    if (hasMore && position->equals(reached) && isHigher(recall, reached)) position = recall;
    // The same position would only bring the same answer.
    if (!position->equals(reached)) {
        Utils::keepPushPosition(position);
        if (hasMore) askForMore();
    }

    if (!entries.empty()) presenter_->refreshList();
    std::vector<JRef<PnsPushMsgInfo*>> news;
    for (const JRef<PnsPushMsgInfo*>& message : stored) {
        const bool isSeen = isSeenByUser(message->appid);
        const bool isLeft = (!message->hasattach && !tell(message, answer)) || !isSeen;
        if (isNews || isLeft) news.push_back(message);
        if (message->hasattach &&
            ((isForUser && !isNews && isSeen) || presenter_->isTakenByPage(message->appid)))
            untold_.insert(message->docid->str());
    }
    if (isForUser && !news.empty()) announce(news, isNotified);
    if (PushCaller* script = hearerOfLists(answer)) script->onGetListCallback();
}

PushCaller* PushManagerModule::hearerOfLists(const HttpRspEvent& answer) {
    const Global& global = *Global::getGlobal();
    const bool hasOwnList = global.isDirectLoadApp() && !isEmpty(pushPageOf(global.getCurrentAppId()));
    return hasOwnList ? listening(answer.formView) : nullptr;
}

bool PushManagerModule::isUnseen(const HttpRspEvent& answer) {
    const bool isOfScript = answer.formView || answer.formView.isGone();
    const PushCaller* script = listening(answer.formView);
    const bool isInFront = script && script->isSeen() && script->isOf(Global::getGlobal()->getCurrentAppId());
    return is(Asking::Poll, answer) || (isOfScript && !isInFront) ||
           !UIApplication::sharedApplication().isActive();
}

/// Does what a carrier would have done. A notification has only set the number on the icon.
void PushManagerModule::announce(const std::vector<JRef<PnsPushMsgInfo*>>& news, bool isNotified) {
    if (!UIApplication::sharedApplication().isActive())
        for (size_t i = news.size() - std::min(news.size(), MostNotices); i < news.size(); ++i)
            Notifications::shared().scheduleLocalNotification({NSDate(), news[i]->title->str()});
    if (presenter_->isListInFront()) return;
    if (!isNotified) setBadge(PushStore::unreadCount());
    // A script may have taken the message and be done with it.
    const auto isTaken = [this](const auto& message) {
        return presenter_->isTakenByPage(message->appid) || !PushStore::find(message->docid);
    };
    if (!std::ranges::all_of(news, isTaken)) offerList();
}

/// One with an attachment is told when that is there.
bool PushManagerModule::tellPage(const JRef<PnsPushMsgInfo*>& message) {
    if (!presenter_->isTakenByPage(message->appid)) return false;
    auto* event = new onPushcallbackEvent();
    event->message = message;
    aSend(ModuleWindows, event);
    return true;
}

/// By its command, of which the window module shows one question at a time.
void PushManagerModule::offerList() {
    Utils::showAlert(AlertAsk, ResMng::getResVal("common.ask"), ResMng::getResVal("common.newmessage"),
                     newString("script:showpushlist"));
}

// ---- Attachments

void PushManagerModule::askForMissing(const HttpRspEvent& list) {
    const JRef<ArrayList*> pending = PushStore::pending();
    for (int i = 0; i < pending->length(); ++i) {
        const PnsPushMsgInfo& message = *pending->at<PnsPushMsgInfo*>(i);
        const auto missing = missing_.find(message.rid->str());
        if (missing == missing_.end() || missing->second.since.ago() >= missing->second.pause)
            processGetPushRequest(message.docid, list.formView);
    }
}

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
    if (!message || message->isgetattach != 1) return;
    // Until it has come.
    const auto [missing, isFirst] = missing_.try_emplace(message->rid->str());
    const bool isFaulty = answer.status == 200;
    const double longest = isFaulty ? LongestFaultyPause : LongestPause;
    missing->second = {Moment(), isFirst ? Missing().pause : std::min(2 * missing->second.pause, longest),
                       isFaulty};
    if (!isFaulty) return;
    const std::string folder = PushStore::folderOf(message->docid);
    NSFileManager::removeItem(folder);  // what another server's message of that number has left
    if (!Utils::doGzipFile(answer.filePath, new ByteStream(folder.c_str()))) {
        KEST_LOG(LogWarn,
                 "The files of push message %s can't be unpacked: is it a zip archive, with short names?",
                 message->docid->c_str());
        return;
    }
    if (!PushStore::markFetched(message->docid)) return;
    missing_.erase(missing);
    message->isgetattach = 0;
    presenter_->refreshList();
    if (waitTimer_) callBackTimeProc();
    // Who was to take it may have gone since.
    const bool isUntold = untold_.erase(message->docid->str());
    const bool isTaken =
        tell(message, answer) && (isSeenByUser(message->appid) || presenter_->isTakenByPage(message->appid));
    if (!isTaken && isUntold) announce({message});
}

// ---- Deleting

void PushManagerModule::delApp(const JRef<String*>& appId) {
    PushStore::deleteApp(appId);
    setBadge(0);
}

void PushManagerModule::clearPushMsg(const JRef<String*>& newest) {
    const bool isCleared = Utils::deleteAllPushMsg(newest);
    presenter_->showList();
    if (!isCleared) return;
    presenter_->showCleared();
    setBadge(0);
}
