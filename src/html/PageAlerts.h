// Alerts and toasts as pages of the window module, and the alerts that servers send as markup.
#pragma once

#include "event/Alerts.h"

class AlertPage;
class Element;

class PageAlerts final : public AlertPresenter {
  public:
    /// From now on the engine's alerts and toasts are shown by this one.
    static void install();

    void showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                   const JRef<String*>& okAction, JsCallBack* callBack, const JRef<String*>& cancelAction,
                   const AlertAnswer& answer, const JRef<String*>& askerId) override;
    void showToast(const JRef<String*>& text, int seconds, int top) override;
};

namespace Utils {

/// Asks about something that was opened over the page in front. The question goes with that page.
void askOverPage(const JRef<String*>& question, std::function<void()> yes,
                 std::function<void()> no = nullptr);
/// The empty page that every alert loads.
JRef<String*> createAlertString(int type, const JRef<String*>& title, const JRef<String*>& message,
                                const JRef<String*>& action);
/// The alert that a page's markup describes; none when it holds no "alert" element.
JRef<AlertPage*> createAlertPage(const JRef<Element*>& root, const JRef<String*>& appId,
                                 const JRef<String*>& pageUrl);

}  // namespace Utils
