// Asks the logic module to run a page's own logic on the server.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

class SmartReqEvent : public EventObj {
  public:
    explicit SmartReqEvent(const JRef<String*>& id)
        : EventObj(EventSmartReq), appId(id ? newString(id->str()) : newString("")) {}
    JRef<LinkerHashMap*> params = new LinkerHashMap();
    WeakRef<HtmlPage> page;
    JRef<String*> appId;
};
