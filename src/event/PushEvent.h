// Work for the push module, and the news of a received message on its way to the page on top.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/ArrayList.h"
#include "os/base/HashMap.h"
#include "os/base/String.h"
#include "os/db/PnsPushMsgInfo.h"
#include "platform/base/WeakRef.h"

enum PushEventKind {
    PushGetParams = 1,
    PushRegister = 2,
    PushSubscribe = 3,
    PushGetChannelList = 4,
    PushDeleteAppMessages = 5,
    PushGetMessages = 6,
    PushShowList = 8,
    PushShowMessage = 9,
    PushClearMessages = 10
};

/// What the module's requests ask for: goes out with each and comes back with its answer.
enum PushReplyKind {
    PushReplyParams = 2,
    PushReplyChannelList = 3,
    PushReplyRegister = 4,
    PushReplySubscribe = 5,
    PushReplyList = 6,
    PushReplyAttachment = 7
};

class PushEvent : public EventObj {
  public:
    explicit PushEvent(int pushKind = 0) : EventObj(EventPush), kind(pushKind) {}
    int kind;  // a PushEventKind
    JRef<ArrayList*> channels;
    JRef<ArrayList*> tokens = new ArrayList();
    JRef<HashMap*> params;
    JRef<String*> text = newString("");
    JRef<String*> appId = newString("");
    JRef<String*> pushType = newString("");
    JRef<String*> request = newString("");  // the message to show, or the "rid" of the newest to clear
    bool alerts = true;
    bool background = true;
    WeakRef<Object> callbackHolder;  // a PushCaller
};

/// A message that has arrived. To the push module it only says that there is something to fetch.
class onPushcallbackEvent : public EventObj {
  public:
    onPushcallbackEvent() : EventObj(EventPushCallback) {}
    JRef<PnsPushMsgInfo*> message = new PnsPushMsgInfo();
};
