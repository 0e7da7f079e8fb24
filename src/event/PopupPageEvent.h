// Asks the window module to show a page as a pop-up over the current one.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/HashMap.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/base/WeakRef.h"

class View;

class PopupPageEvent : public EventObj {
  public:
    PopupPageEvent() : EventObj(EventPopupPage) {}

    unsigned char showOverCurrent = 255;  // 0: the pop-up takes the place of the page below
    JRef<String*> content;                // the markup
    RectExt rect;
    WeakRef<View> openerView;         // gets the links and the outcome of the pop-up
    bool scriptsInPageBelow = false;  // the page below keeps running
    JRef<String*> appId = newString("");
    JRef<String*> pageId = newString("");  // the uniqueId of the opening page
    JRef<String*> pageFolder = newString("");
    JRef<String*> pageUrl = newString("");  // the pop-up's own address, if it has one
    JRef<HashMap*> params = new HashMap();
    JRef<String*> style = newString("");  // size, place and animations
};
