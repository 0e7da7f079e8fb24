#include "Classes/photo/PhotoNotice.h"

#include "platform/device/NSBundle.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/loop/RunLoop.h"

void showPhotoNotice(const char* key, const std::shared_ptr<UIView>& over) {
    const auto notice = ProgressIndicator::showInView(over);
    notice->setPicture("alert_alarm_xhdpi.png");
    notice->setLetsTouchesThrough(true);
    notice->setLabelText(NSLocalizedString(key));
    RunLoop::main().callAfter(1, notice.get(), [shown = notice.get()] { shown->hide(true); });
}
