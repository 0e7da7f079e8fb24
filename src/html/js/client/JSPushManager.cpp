#include "html/js/client/JSPushManager.h"

#include "event/EventManager.h"
#include "event/PushEvent.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSPushInfoValue.h"
#include "html/js/client/JSPushRecords.h"
#include "html/js/engine/ScriptArrays.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"

using enum ScriptProperty::Access;

// ---- Asking

void JSPushManager::post(std::unique_ptr<PushEvent> event, const Task& task) {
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
        for (const auto& parameter : nativesInArray<JSPushParamInfoValue>(call, 1))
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

void JSPushManager::finish(Task& task, bool success, const std::vector<ScriptValue>& arguments) {
    task.succeeded = success;
    // A copy: the function may set another in its place, or close the page.
    const ScriptFunction callback = task.callback;
    callback.call(arguments);
}

void JSPushManager::onGetChannelCallback(bool success, const JRef<String*>& pushType) {
    if (pushType) channelType = pushType;
    finish(channels, success);
}

void JSPushManager::onSubscribeCallback(bool success) {
    if (isCancelling_) cancellation.succeeded = success;
    finish(subscription, success);
}

void JSPushManager::onGetOnePushMsgCallback(const JRef<PnsPushMsgInfo*>& message) {
    finish(oneMessage, true, {JSPNSPushInfoValue::of(message)});
}

// ---- The class

namespace {

using Kind = JSPushManager::Task JSPushManager::*;

template <Kind Task>
ScriptProperty callbackRow(const char* name, int id) {
    return {name, id, Enumerable, {}, [](JSPushManager& manager, ScriptArgument value) {
                if (const ScriptFunction function = value.function()) (manager.*Task).callback = function;
            }};
}

template <Kind Task>
ScriptProperty progressRow(const char* name, int id) {
    return {name, id, Enumerable, [](JSPushManager& manager) { return (manager.*Task).showsProgress; },
            [](JSPushManager& manager, ScriptArgument value) {
                (manager.*Task).showsProgress = value.boolean(false);
            }};
}

template <Kind Task>
bool hasSucceeded(JSPushManager& manager) {
    return (manager.*Task).succeeded;
}

ScriptValue getChannels(JSPushManager&) {
    const HashMap& channels = Global::getGlobal()->getChangeList();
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
            callbackRow<&JSPushManager::channels>(
                "onGetChannelCallback -> function() // after startGetChannel", 1),
            callbackRow<&JSPushManager::subscription>(
                "onSubscribeCallback -> function() // after startSubscribe", 2),
            {"onUnSubscribeCallback", 3, Enumerable},
            callbackRow<&JSPushManager::registration>(
                "onRegisterCallback -> function() // after startRegister", 4),
            {"onUnRegisterCallback", 5, Enumerable},
            callbackRow<&JSPushManager::listing>("onGetListCallback -> function() // after startGetList", 6),
            callbackRow<&JSPushManager::oneMessage>(
                "onGetOnePushMsgCallback -> function(PushInfo) // for each message that comes", 7),
            progressRow<&JSPushManager::channels>(
                "isGetChannelShowProgress // whether the user sees the request", 8),
            progressRow<&JSPushManager::subscription>("isSubscribeShowProgress", 9),
            progressRow<&JSPushManager::cancellation>("isUnSubscribeShowProgress", 10),
            progressRow<&JSPushManager::registration>("isRegisterShowProgress", 11),
            {"isUnRegisterShowProgress", 12, Enumerable},
            progressRow<&JSPushManager::listing>("isGetListShowProgress", 13),
        },
    .methods =
        {
            {"startGetChannel()", [](JSPushManager& manager) { manager.startGetChannel(); }},
            {"isGetChannelSuccess() -> boolean", hasSucceeded<&JSPushManager::channels>},
            {"getChannels() -> ChannelInfo[]", getChannels},
            {"getChannelType() -> text", [](JSPushManager& manager) { return manager.channelType; }},
            {"startSubscribe(channelIds[], PushParamInfo[]) // manager.startSubscribe(['news'], [])",
             [](JSPushManager& manager, ScriptCall& call) { manager.startSubscribe(call); }},
            {"isSubscribeSuccess(ignored...) -> boolean", hasSucceeded<&JSPushManager::subscription>},
            {"startUnSubscribe()", [](JSPushManager& manager) { manager.startUnSubscribe(); }},
            {"isUnSubscribeSuccess() -> boolean", hasSucceeded<&JSPushManager::cancellation>},
            {"startRegister(type, PushTypeInfo[]) // manager.startRegister('APNS', util.getPushTypes())",
             [](JSPushManager& manager, ScriptCall& call) { manager.startRegister(call); }},
            {"isRegisterSuccess() -> boolean", hasSucceeded<&JSPushManager::registration>},
            {"startGetList()", [](JSPushManager& manager) { manager.startGetList(); }},
            {"isGetListSuccess() // gives nothing", [](JSPushManager&) {}},
        },
};
