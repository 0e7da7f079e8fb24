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
                      const AlertAnswer& answer, const JRef<String*>& askerId) {
    if (current) current->showAlert(type, title, message, okAction, callBack, cancelAction, answer, askerId);
}

void Utils::ask(const JRef<String*>& question, std::function<void()> yes, std::function<void()> no) {
    showAlert(AlertAsk, ResMng::getResVal("common.ask"), question, nullptr, nullptr, nullptr,
              [yes = std::move(yes), no = std::move(no)](bool isOk) {
                  if (const auto& chosen = isOk ? yes : no) chosen();
              });
}

void Utils::showAlertTexts(int type, const char* titleKey, const char* messageKey,
                           const std::function<void()>& then) {
    showAlert(type, ResMng::getResVal(titleKey), ResMng::getResVal(messageKey), nullptr, nullptr, nullptr,
              then ? [then](bool) { then(); } : AlertAnswer());
}

void Utils::showToast(const JRef<String*>& text, int seconds, int top) {
    if (current) current->showToast(text, seconds, top);
}
