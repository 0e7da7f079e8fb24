// What the push module asks of the screens and dialogs above it.
#pragma once

#include "os/base/String.h"

class Module;

class PushPresenter {
  public:
    virtual ~PushPresenter() = default;

    virtual void showList() = 0;
    /// Lets a list that is in front read the store again.
    virtual void refreshList() = 0;
    virtual bool isListInFront() = 0;
    /// Whether the page on top takes the messages for that app itself; of any app without an id.
    virtual bool isTakenByPage(const JRef<String*>& appId) = 0;
    virtual void showCleared() = 0;
    /// Takes back the question whether to read new messages.
    virtual void closeOffer() = 0;
    /// The box "connecting". When the user cancels it, the module gets the callback event "hudWasCancel".
    virtual void showWaiting(Module& module) = 0;
    virtual void hideWaiting() = 0;
};
