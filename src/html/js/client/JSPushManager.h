// "PushManager" for page scripts: lists channels, subscribes, registers the device and fetches messages. The
// push module does the work and tells the outcome here.
#pragma once

#include <memory>

#include "html/js/client/ScriptTask.h"
#include "html/js/dom/JSCtrlValue.h"
#include "view/push/PushCaller.h"

class PushEvent;

class JSPushManager : public JSCtrlValue, public PushCaller {
  public:
    explicit JSPushManager(HtmlPage* page) : JSCtrlValue(page) {}

    void startGetChannel();
    void startSubscribe(ScriptCall& call);
    /// Subscribes to no channel at all, so the answer is that of a subscription.
    void startUnSubscribe();
    void startRegister(ScriptCall& call);
    void startGetList();

    bool isListening() const override { return getWindow(); }
    bool isOf(const JRef<String*>& appId) const override;
    bool isSeen() const override;
    void onGetChannelCallback(bool success, const JRef<String*>& pushType) override;
    void onSubscribeCallback(bool success) override;
    void onRegisterCallback(bool success) override { registration.finish(success); }
    void onGetListCallback() override { listing.finish(true); }
    bool showsLists() const override { return bool(listing.callback); }
    bool onGetOnePushMsgCallback(const JRef<PnsPushMsgInfo*>& message) override;

    ScriptTask channels, subscription, cancellation, registration, listing, oneMessage;
    JRef<String*> channelType;  // of the last list of channels

    static const ScriptClass pushManagerClass_;

  private:
    void post(std::unique_ptr<PushEvent> event, const ScriptTask& task);

    bool isKeptByPage_ = false;
    bool isCancelling_ = false;  // the last subscription was one
};
