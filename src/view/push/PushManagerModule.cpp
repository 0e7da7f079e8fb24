#include "view/push/PushManagerModule.h"

#include "event/EventTypeId.h"
#include "os/base/Logger.h"
#include "platform/notices/Notifications.h"

int PushManagerModule::handleEvent(EventObj& event) {
    switch (event.typeId) {
        case EventInit:
            Notifications::shared().registerForRemoteNotificationTypes(UIRemoteNotificationTypeBadge |
                                                                       UIRemoteNotificationTypeSound |
                                                                       UIRemoteNotificationTypeAlert);
            break;
        case EventPush:
        case EventPushCallback:
            KEST_LOG(LogWarn, "Push messages are not available: the request is dropped");
            break;
    }
    return 0;
}

JRef<String*> PushManagerModule::getLocalPushList() const {
    return String::nullString();
}
