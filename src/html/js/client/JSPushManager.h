// "PushManager" for page scripts: lists channels, subscribes, registers the device and fetches messages. The
// push module does the work and tells the outcome here.
#pragma once

#include <memory>

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/ScriptClass.h"
#include "view/push/PushCaller.h"

class PushEvent;

class JSPushManager : public JSCtrlValue, public PushCaller {
  public:
    /// One kind of work that the script can start.
    struct Task {
        ScriptFunction callback;
        bool showsProgress = false;
        bool succeeded = false;  // the last one that was answered
    };

    explicit JSPushManager(HtmlPage* page) : JSCtrlValue(page) {}

    void startGetChannel();
    void startSubscribe(ScriptCall& call);
    /// Subscribes to no channel at all, so the answer is that of a subscription.
    void startUnSubscribe();
    void startRegister(ScriptCall& call);
    void startGetList();

    bool isListening() const override { return getWindow(); }
    void onGetChannelCallback(bool success, const JRef<String*>& pushType) override;
    void onSubscribeCallback(bool success) override;
    void onRegisterCallback(bool success) override { finish(registration, success); }
    void onGetListCallback() override { finish(listing, true); }
    void onGetOnePushMsgCallback(const JRef<PnsPushMsgInfo*>& message) override;

    Task channels, subscription, cancellation, registration, listing, oneMessage;
    JRef<String*> channelType;  // of the last list of channels

    static const ScriptClass pushManagerClass_;

  private:
    void post(std::unique_ptr<PushEvent> event, const Task& task);
    void finish(Task& task, bool success, const std::vector<ScriptValue>& arguments = {});

    bool isKeptByPage_ = false;
    bool isCancelling_ = false;  // the last subscription was one
};
