#include "html/view/notices/StatusBarNotificationCenter.h"

#include "platform/dialogs/Toast.h"

StatusBarNotificationCenter* StatusBarNotificationCenter::getInstance() {
    static StatusBarNotificationCenter center;
    return &center;
}

void StatusBarNotificationCenter::postMessage(const std::string& message, bool autoHide) {
    StatusBarNotice::show(message, autoHide);
}
