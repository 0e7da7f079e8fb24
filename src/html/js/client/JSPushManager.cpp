#include "html/js/client/JSPushManager.h"

#include "event/EventManager.h"
#include "event/PushEvent.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSPushInfoValue.h"
#include "html/js/client/JSPushRecords.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/net/JSParamerInfo.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"

using enum ScriptProperty::Access;
using namespace TaskRows;

// ---- Asking

void JSPushManager::post(std::unique_ptr<PushEvent> event, const ScriptTask& task) {
    HtmlPage* page = getWindow();
    const bool isForApp = event->kind == PushSubscribe || event->kind == PushRegister;
    if (!page || (isForApp && isEmpty(page->appId))) return;
    // The answer must find it, also when the script has kept it in no variable.
    if (!std::exchange(isKeptByPage_, true)) page->addCallBackObj(this);
    event->appId = page->appId;
    event->background = !task.showsProgress;
    event->callbackHolder = this;
    EventManager::getInstance()->postEvent(ModulePush, event.release());
}

void JSPushManager::startGetChannel() {
    channels.succeeded = false;
    post(std::make_unique<PushEvent>(PushGetChannelList), channels);
}

void JSPushManager::startSubscribe(ScriptCall& call) {
    auto event = std::make_unique<PushEvent>(PushSubscribe);
    if (call.count() == 2) {
        event->channels = call[0].texts();
        event->params = new HashMap();
        for (const auto& parameter : nativesInArray<ParamerInfo>(call, 1))
            event->params->put(parameter->key, parameter->value);
    }
    isCancelling_ = false;
    post(std::move(event), subscription);
}

void JSPushManager::startUnSubscribe() {
    isCancelling_ = true;
    post(std::make_unique<PushEvent>(PushSubscribe), cancellation);
}

void JSPushManager::startRegister(ScriptCall& call) {
    auto event = std::make_unique<PushEvent>(PushRegister);
    if (call.count() == 2) {
        event->pushType = call[0].text();
        const JRef<LinkerHashMap*> tokens = new LinkerHashMap();
        for (const auto& token : nativesInArray<JSPushTypeInfoValue>(call, 1)) {
            tokens->put(token->type, token->parameter);
            event->tokens->addElement(tokens);
        }
    }
    post(std::move(event), registration);
}

void JSPushManager::startGetList() {
    post(std::make_unique<PushEvent>(PushGetMessages), listing);
}

// ---- Answers

void JSPushManager::onGetChannelCallback(bool success, const JRef<String*>& pushType) {
    if (pushType) channelType = pushType;
    channels.finish(success);
}

void JSPushManager::onSubscribeCallback(bool success) {
    if (isCancelling_) cancellation.succeeded = success;
    subscription.finish(success);
}

bool JSPushManager::isOf(const JRef<String*>& appId) const {
    return isEmpty(appId) || getWindow()->appId->equalsIgnoreCase(appId);
}

bool JSPushManager::isSeen() const {
    return getWindow()->life() != HtmlPage::Life::Asleep;
}

bool JSPushManager::onGetOnePushMsgCallback(const JRef<PnsPushMsgInfo*>& message) {
    if (!oneMessage.callback) return false;
    oneMessage.finish(true, {JSPNSPushInfoValue::of(message)});
    return true;
}

// ---- The class

namespace {

ScriptValue getChannels(JSPushManager& manager) {
    const HtmlPage* page = manager.getWindow();
    const HashMap& channels = Global::getGlobal()->getChangeList(page ? page->appId : nullptr);
    ScriptValue::List infos;
    channels.beginInterate();
    for (int i = 0; i < channels.size(); ++i)
        infos.push_back(JSPushChannelInfoValue::pushChannelInfoClass_.of(channels.valueAt(i)));
    channels.endInterate();
    return infos;
}

}  // namespace

const ScriptClass JSPushManager::pushManagerClass_{
    .name = "PushManager",
    .construct = [](ScriptCall& call) { return new JSPushManager(call.page()); },
    .properties =
        {
            {"objName", 0, ReadOnly, "pushmanager"},
            callback<&JSPushManager::channels>("onGetChannelCallback -> function() // after startGetChannel",
                                               1),
            callback<&JSPushManager::subscription>(
                "onSubscribeCallback -> function() // after startSubscribe", 2),
            {"onUnSubscribeCallback", 3, Enumerable},
            callback<&JSPushManager::registration>("onRegisterCallback -> function() // after startRegister",
                                                   4),
            {"onUnRegisterCallback", 5, Enumerable},
            callback<&JSPushManager::listing>(
                "onGetListCallback -> function() // after startGetList, only in a client that starts with "
                "one app alone, whose config.xml has a pushpage",
                6),
            callback<&JSPushManager::oneMessage>(
                "onGetOnePushMsgCallback -> function(PushInfo) // for each message that comes; see [who "
                "hears of it](scripts.md#push-messages)",
                7),
            progress<&JSPushManager::channels>(
                "isGetChannelShowProgress // whether the user sees the request", 8),
            progress<&JSPushManager::subscription>("isSubscribeShowProgress", 9),
            progress<&JSPushManager::cancellation>("isUnSubscribeShowProgress", 10),
            progress<&JSPushManager::registration>("isRegisterShowProgress", 11),
            {"isUnRegisterShowProgress", 12, Enumerable},
            progress<&JSPushManager::listing>("isGetListShowProgress", 13),
        },
    .methods =
        {
            {"startGetChannel()", [](JSPushManager& manager) { manager.startGetChannel(); }},
            {"isGetChannelSuccess() -> boolean", hasSucceeded<&JSPushManager::channels>},
            {"getChannels() -> ChannelInfo[]", getChannels},
            {"getChannelType() -> text // the server's word for its push service",
             [](JSPushManager& manager) { return manager.channelType; }},
            {"startSubscribe(channelIds[], PushParamInfo[]) // manager.startSubscribe(['news'], []) ends all "
             "other channels",
             [](JSPushManager& manager, ScriptCall& call) { manager.startSubscribe(call); }},
            {"isSubscribeSuccess(ignored...) -> boolean", hasSucceeded<&JSPushManager::subscription>},
            {"startUnSubscribe(ignored...) // from all channels; then onSubscribeCallback runs",
             [](JSPushManager& manager) { manager.startUnSubscribe(); }},
            {"isUnSubscribeSuccess() -> boolean", hasSucceeded<&JSPushManager::cancellation>},
            {"startRegister(type, PushTypeInfo[]) // manager.startRegister('APNS', util.getPushTypes())",
             [](JSPushManager& manager, ScriptCall& call) { manager.startRegister(call); }},
            {"isRegisterSuccess() -> boolean", hasSucceeded<&JSPushManager::registration>},
            {"startGetList()", [](JSPushManager& manager) { manager.startGetList(); }},
            {"isGetListSuccess() // gives nothing", [](JSPushManager&) {}},
        },
};
