// Who hears what the push module has done for it: the "PushManager" object of a page's script.
#pragma once

#include "os/db/PnsPushMsgInfo.h"

class PushCaller {
  public:
    /// False once its page has gone.
    virtual bool isListening() const = 0;
    /// Whether messages for that app are its page's own. Those for none are everybody's.
    virtual bool isOf(const JRef<String*>& appId) const = 0;
    /// Whether its page is before the user, or coming in.
    virtual bool isSeen() const = 0;
    /// The channels are in Global::getChangeList. The push type is missing when the server names none.
    virtual void onGetChannelCallback(bool success, const JRef<String*>& pushType) = 0;
    virtual void onSubscribeCallback(bool success) = 0;
    virtual void onRegisterCallback(bool success) = 0;
    virtual void onGetListCallback() = 0;
    /// Whether it has a function for that.
    virtual bool showsLists() const = 0;
    /// A message is there, with its attachment if it has one. False when the script has no function for it.
    virtual bool onGetOnePushMsgCallback(const JRef<PnsPushMsgInfo*>& message) = 0;

  protected:
    ~PushCaller() = default;
};
