#include "html/view/core/native/KeyboardWatch.h"

#include "event/ViewEvents.h"
#include "html/view/core/native/EventSender.h"
#include "os/global/Global.h"
#include "platform/loop/NSNotificationCenter.h"

void KeyboardWatch::start(const Weakable& watcher, const WeakRef<Module>& view) {
    stop(watcher);
    NSNotificationCenter::defaultCenter().addObserver(
        &watcher, UIKeyboardWillShowNotification, [view](const NSNotification& notice) {
            const int height = static_cast<int>(notice.userInfo["height"].real());
            Global::getGlobal()->setTextViewHeight(height);
            KeyboardShowEvent event(height);
            sendEvent(view, event);
        });
}

void KeyboardWatch::stop(const Weakable& watcher) {
    NSNotificationCenter::defaultCenter().removeObserver(&watcher, UIKeyboardWillShowNotification);
}
