// A tree in a pop-up page tells the view that opened the page what was checked.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/String.h"

class Element;

class PopTreeFinishEvent : public EventObj {
  public:
    explicit PopTreeFinishEvent(Element* ofTree) : EventObj(EventPopTreeFinish), element(ofTree) {}
    Element* element;
    bool checked = false;  // the root item
    JRef<String*> value;   // ";a;b"; none when the page was only told to close
};
