// Telling the user something, from anywhere in the engine. The window module shows it.
#pragma once

#include <functional>

#include "os/base/String.h"

class JsCallBack;

/// Only AlertAsk has two buttons.
enum AlertType { AlertPlain = 1, AlertAlarm = 2, AlertError = 3, AlertAsk = 4 };

/// Hears once which button of its alert was chosen: true for OK. An alert that goes without a choice says
/// nothing.
using AlertAnswer = std::function<void(bool isOk)>;

/// What brings alerts and toasts to the screen. Without one nothing is shown.
class AlertPresenter {
  public:
    /// Not owned.
    static void setCurrent(AlertPresenter* presenter);

    virtual void showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                           const JRef<String*>& okAction, JsCallBack* callBack,
                           const JRef<String*>& cancelAction, const AlertAnswer& answer,
                           const JRef<String*>& askerId) = 0;
    virtual void showToast(const JRef<String*>& text, int seconds, int top) = 0;

  protected:
    ~AlertPresenter() = default;
};

namespace Utils {

/// Shows an alert of a page, a script or the server. The actions are links that its buttons follow
/// ("script:..." or a page); a missing message shows nothing. The callback's functions run instead of the
/// actions, and the answer instead of both. A command like "script:close" means the page of that number, or
/// without one the page on top.
void showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
               const JRef<String*>& okAction = nullptr, JsCallBack* callBack = nullptr,
               const JRef<String*>& cancelAction = nullptr, const AlertAnswer& answer = nullptr,
               const JRef<String*>& askerId = nullptr);

/// Asks the user something for the client's own code, and calls the function of the button that he chooses.
/// It is called late: capture what may go by then as a WeakRef.
void ask(const JRef<String*>& question, std::function<void()> yes, std::function<void()> no = nullptr);
/// Tells the texts of two keys, and goes on with the function once they were read.
void showAlertTexts(int type, const char* titleKey, const char* messageKey,
                    const std::function<void()>& then = nullptr);

/// A short message that goes by itself after so many seconds. Top is in points, -1 the usual place.
void showToast(const JRef<String*>& text, int seconds, int top = -1);

}  // namespace Utils
