// Joins the push module to the list of messages and to the progress box.
#pragma once

#include "view/push/PushPresenter.h"

class PushScreens final : public PushPresenter {
  public:
    void showList() override;
    void refreshList() override;
    bool isListInFront() override;
    bool isTakenByPage(const JRef<String*>& appId) override;
    void showCleared() override;
    void closeOffer() override;
    void showWaiting(Module& module) override;
    void hideWaiting() override;
};
