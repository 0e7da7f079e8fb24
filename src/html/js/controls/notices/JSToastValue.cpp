#include "html/js/controls/notices/JSToastValue.h"

#include "html/css/MyStyle.h"
#include "html/view/notices/ToastView.h"
#include "os/utils/Text.h"
#include "view/window/WinManagerModule.h"

namespace {

JRef<ToastView*> sharedToast() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? dynamic_cast<ToastView*>(windows->toastView().get()) : nullptr;
}

void say(const JSToastValue& own, ToastView& toast) {
    toast.setText(own.text);
    if (own.duration > 0) toast.setDuration(own.duration);
    if (!own.styles.isEmpty()) toast.setStyle(own.styles);
}

/// What is said about the toast that is shown can be seen at once.
void changed(const JSToastValue& own) {
    if (const JRef<ToastView*> toast = sharedToast(); toast && toast->speaker == &own) say(own, *toast);
}

void setText(JSToastValue& own, ScriptArgument text) {
    own.text = text.text();
    changed(own);
}

void setDuration(JSToastValue& own, ScriptArgument milliseconds) {
    const int duration = Utils::parseToInt(milliseconds.text(), 0);
    if (duration > 0) own.duration = duration;
    changed(own);
}

void setStyle(JSToastValue& own, ScriptArgument styles) {
    own.styles.remove("location");  // without one it stands in the middle again
    own.styles.add(MyStyle::parseDeclarations(styles.text()));
    changed(own);
}

void show(JSToastValue& own, ScriptArgument staysOnTap) {
    WinManagerModule* windows = WinManagerModule::instance();
    if (!windows) return;
    windows->createToastPage();
    const JRef<ToastView*> toast = sharedToast();
    if (!toast) return;
    toast->speaker = &own;
    say(own, *toast);
    toast->stayOnTap = staysOnTap.boolean(true);
    windows->showToastPage();
}

}  // namespace

const ScriptClass JSToastValue::toastClass_{
    .name = "Toast",
    .construct = [](ScriptCall&) { return new JSToastValue; },
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "toast"}},
    .methods = {{"setText(text) // 100 characters at most", setText},
                {"setDuration(milliseconds) // whole seconds count: with 800 nothing is seen", setDuration},
                {"show(staysOnTap?)", show},
                {"setStyle(styles) // toast.setStyle('location:owndefine(20,40)')", setStyle}},
};
