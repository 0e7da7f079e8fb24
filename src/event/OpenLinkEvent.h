// Asks the window module to open a page's file that a link of another page names.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/HashMap.h"
#include "os/global/AttributeLink.h"

class OpenLinkEvent : public EventObj {
  public:
    OpenLinkEvent() : EventObj(EventOpenLink) {}
    JRef<String*> url;  // the file
    char target = LinkTargetSelf;
    bool fromView = false;
    JRef<String*> appId;
    JRef<String*> senderId;  // the uniqueId of the page with the link
    int kind = 0;
    JRef<String*> basePath = newString("");  // the file's folder
    JRef<HashMap*> params = new HashMap();   // the query of the link
    int64_t pushId = 0;
    JRef<String*> pushText = newString("");
    JRef<Object*> opened, askedOver;  // see OpenPageEvent
};
