// Commands on push messages. The push module does the work.
#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/PushEvent.h"
#include "logic/LogicManagerModule.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/Logger.h"
#include "os/db/PushMessages.h"
#include "os/global/ResMng.h"
#include "os/utils/Text.h"

void LogicManagerModule::doClearPushMsg() {
    const JRef<ArrayList*> last =
        Utils::getPushInfo(newString("select * from pushmessage order by rid desc limit 1"));
    // What comes while the question is open hasn't been seen.
    const JRef<String*> newest = last->isEmpty() ? newString("0") : last->at<PnsPushMsgInfo*>(0)->rid;
    Utils::ask(ResMng::getResVal("common.ifornoclearpushmsg"), [newest] {
        auto* event = new PushEvent(PushClearMessages);
        event->request = newest;
        instance()->aSend(ModulePush, event);
    });
}

void LogicManagerModule::doClosePush(const JRef<String*>& command) {
    // "closepush(x,ID)"
    const JRef<String*> id = Utils::getMiddleString(command, ",", ")", "")->trim();
    if (isEmpty(id) || !Utils::IsNumber(id, false)) return;
    aSend(ModuleWindows, new ClosePushEvent(id->parseToLong(-1)));
    const bool isDeleted = Utils::deletePushMsgByID(id);
    KEST_LOG(LogDebug, "[closepush]...%s..", isDeleted ? "success" : "faile");
}

void LogicManagerModule::doOpenPushPage(const JRef<String*>& command) {
    auto* event = new PushEvent(PushShowMessage);
    event->request = command->substring(command->indexOf('?') + 1);
    aSend(ModulePush, event);
}

void LogicManagerModule::doPush(PushEventKind kind, ExecuteScriptEvent& event) {
    // Of a form, switches and rows that are off send nothing: that ends the subscriptions. Without one nobody
    // has been asked.
    if (kind == PushSubscribe && !event.postParam) {
        KEST_LOG(LogWarn,
                 "script:subscribe needs a <form> with \"push_channel\": a <push> has its own submit()");
        return;
    }
    auto* push = new PushEvent(kind);
    push->alerts = false;
    if (kind == PushSubscribe) {
        if (event.appId) push->appId = event.appId;  // channels are subscribed to for an app
        push->channels = new ArrayList();
        push->params = new HashMap();
        for (int i = 0; i < event.postParam->size(); ++i) {
            const JRef<String*> name = event.postParam->keyAt(i)->toString();
            const JRef<String*> value = event.postParam->valueAt(i)->toString();
            KEST_LOG(LogDebug, "key:%s", name->c_str());
            if (!name->equals("push_channel"))
                push->params->put(name, value);
            else if (!isEmpty(value))
                push->channels->addElement(value);
        }
    }
    aSend(ModulePush, push);
}
