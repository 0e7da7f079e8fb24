#include "html/js/controls/notices/JSToastValue.h"

#include "html/view/notices/ToastView.h"
#include "os/utils/Text.h"
#include "view/window/WinManagerModule.h"

namespace {

JRef<ToastView*> sharedToast() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? dynamic_cast<ToastView*>(windows->toastView().get()) : nullptr;
}

JRef<Object*> construct(ScriptCall&) {
    if (WinManagerModule* windows = WinManagerModule::instance()) windows->createToastPage();
    return sharedToast();
}

void setText(ScriptCall& call) {
    if (const JRef<ToastView*> toast = sharedToast()) toast->setText(call[0].text());
}

void setDuration(ScriptCall& call) {
    const int duration = Utils::parseToInt(call[0].text(), 0);
    if (const JRef<ToastView*> toast = sharedToast(); toast && duration > 0) toast->setDuration(duration);
}

void setStyle(ScriptCall& call) {
    if (const JRef<ToastView*> toast = sharedToast()) toast->setStyle(call[0].text());
}

void show(ScriptCall& call) {
    const JRef<ToastView*> toast = sharedToast();
    if (!toast) return;
    toast->stayOnTap = call[0].boolean(true);
    WinManagerModule::instance()->showToastPage();
}

}  // namespace

const ScriptClass JSToastValue::toastClass_{
    .name = "Toast",
    .construct = construct,
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "toast"}},
    .methods = {{"setText(text)", setText},
                {"setDuration(milliseconds)", setDuration},
                {"show(staysOnTap?)", show},
                {"setStyle(styles) // toast.setStyle('location:owndefine(20,40)')", setStyle}},
};
