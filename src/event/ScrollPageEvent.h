// Scrolls a page: to a control, to a position, or by an amount.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

enum ScrollPageType { ScrollToControl = 0, ScrollToPosition = 1, ScrollByAmount = 2 };
enum ScrollPagePosition { ScrollPageTop = 4, ScrollPageMiddle = 5, ScrollPageBottom = 6 };

class ScrollPageEvent : public EventObj {
  public:
    ScrollPageEvent() : EventObj(EventScrollPage) {}
    int scrollValue = -1;     // the offset, or the amount
    int scrollPosition = -1;  // a ScrollPagePosition; -1: scrollValue says where
    int scrollType = ScrollToControl;
    JRef<String*> ctrlId = newString("");
    WeakRef<HtmlPage> page;  // none: the active page
};
