// What the shared state of the client sets going in windows and connections.
#include "event/CallBackManager.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "os/global/Global.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "view/window/AppActions.h"

void Global::setAnotherAppParameter(const JRef<String*>& query, bool isEncoded) {
    anotherAppParameters_.clear();
    if (isEmpty(query)) return;
    const JRef<ArrayList*> pairs = Utils::splitStr(query, "&");
    for (int i = 0; i < pairs->length(); ++i) {
        const JRef<String*> pair = pairs->at<String*>(i);
        const int equals = pair->indexOf('=');
        if (equals < 1) continue;
        const JRef<String*> name = pair->substring(0, equals);
        JRef<String*> value = pair->substring(equals + 1);
        if (isEncoded) value = Utils::base64Decode(value);
        anotherAppParameters_.put(JRef<Object*>(name), JRef<Object*>(value));
        if (!name->equalsIgnoreCase("vantroappid")) continue;

        directLoadAppId_ = Utils::base64Decode(value);
        if (!(*currentAppId_ == HomeAppId)) needCloseLastViewController_ = true;
        if (!currentAppId_->equals(directLoadAppId_)) {
            needCloseLastViewController_ = true;
            Utils::openApp(directLoadAppId_);
        }
    }
}

void Global::sendUserDefRequest(int requestType, Object* callback, const JRef<ArrayList*>& parameters,
                                bool isQuiet) {
    CallBackManager::getInstance()->put(callback);
    auto* request = new HttpReqEvent(newString(HomeAppId), requestType);
    request->storeCallback = callback;
    if (parameters) request->storeParams = parameters;
    request->background = isQuiet;
    request->method = 1;
    request->useOwnServer = true;
    EventManager::getInstance()->postEvent(ModuleConnect, request);
}
