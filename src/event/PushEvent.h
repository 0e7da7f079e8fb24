// Work for the push module, and the news of a received message on its way to the page on top.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/ArrayList.h"
#include "os/base/HashMap.h"
#include "os/base/String.h"

enum PushEventKind {
    PushGetParams = 1,
    PushRegister = 2,
    PushSubscribe = 3,
    PushGetChannelList = 4,
    PushDeleteAppMessages = 5,
    PushGetMessages = 6,
    PushServerChanged = 7,
    PushShowList = 8,
    PushShowMessage = 9,
    PushClearMessages = 10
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
    JRef<String*> request = newString("");  // the message to show, for PushShowMessage
    bool alerts = true;
    bool background = true;
    void* callbackHolder = nullptr;  // checked with CallBackManager before it is called
};

/// One push message, its fields as the message store names them.
class onPushcallbackEvent : public EventObj {
  public:
    onPushcallbackEvent() : EventObj(EventPushCallback) {}
    JRef<String*> rid = newString("");
    JRef<String*> docid = newString("");
    JRef<String*> title = newString("");
    JRef<String*> appid = newString("");
    bool hasattach = false;
    JRef<String*> nextaction = newString("");
    JRef<String*> updatetime = newString("");
    bool isgetattach = false;
    JRef<String*> channelid = newString("");
    bool isread = false;
    JRef<String*> identifier = newString("");
    JRef<String*> operator_ = newString("");
    JRef<String*> parameter = newString("");
};
