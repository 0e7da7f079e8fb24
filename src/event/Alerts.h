// Telling the user something, from anywhere in the engine. The window module shows it.
#pragma once

#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class JsCallBack;

/// Only AlertAsk has two buttons.
enum AlertType { AlertPlain = 1, AlertAlarm = 2, AlertError = 3, AlertAsk = 4 };

/// A native object that hears which button of its alert was chosen: 1 OK, 0 Cancel.
class AlertDelegate {
  public:
    virtual void alertClickedButtonAtIndex(int index) = 0;

  protected:
    ~AlertDelegate() = default;
};

/// What brings alerts and toasts to the screen. Without one nothing is shown.
class AlertPresenter {
  public:
    /// Not owned.
    static void setCurrent(AlertPresenter* presenter);

    virtual void showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                           const JRef<String*>& okAction, JsCallBack* callBack,
                           const JRef<String*>& cancelAction, const WeakRef<AlertDelegate>& delegate,
                           bool unused) = 0;
    virtual void showToast(const JRef<String*>& text, int seconds, int top) = 0;

  protected:
    ~AlertPresenter() = default;
};

namespace Utils {

/// Shows an alert. The actions are links that its buttons follow ("script:..." or a page); a missing message
/// shows nothing. The callback's functions run instead of the actions, and the delegate instead of both.
void showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
               const JRef<String*>& okAction = nullptr, JsCallBack* callBack = nullptr,
               const JRef<String*>& cancelAction = nullptr, const WeakRef<AlertDelegate>& delegate = nullptr,
               bool unused = false);
/// The same with the texts of two keys.
void showAlertTexts(int type, const char* titleKey, const char* messageKey, const char* okAction = nullptr);

/// A short message that goes by itself after so many seconds. Top is in points, -1 the usual place.
void showToast(const JRef<String*>& text, int seconds, int top = -1);

}  // namespace Utils
