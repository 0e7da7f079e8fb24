#include "event/Alerts.h"

#include "os/global/ResMng.h"

namespace {
AlertPresenter* current = nullptr;
}

void AlertPresenter::setCurrent(AlertPresenter* presenter) {
    current = presenter;
}

void Utils::showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                      const JRef<String*>& okAction, JsCallBack* callBack, const JRef<String*>& cancelAction,
                      const WeakRef<AlertDelegate>& delegate, bool unused) {
    if (current) current->showAlert(type, title, message, okAction, callBack, cancelAction, delegate, unused);
}

void Utils::showAlertTexts(int type, const char* titleKey, const char* messageKey, const char* okAction) {
    showAlert(type, ResMng::getResVal(titleKey), ResMng::getResVal(messageKey),
              okAction ? newString(okAction) : nullptr);
}

void Utils::showToast(const JRef<String*>& text, int seconds, int top) {
    if (current) current->showToast(text, seconds, top);
}
