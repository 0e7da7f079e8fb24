// One entry of a select, a menu or a grid: what it shows, what it stands for and what it opens.
#pragma once

#include "os/base/ArrayList.h"
#include "os/base/JRef.h"
#include "os/base/Object.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class View;

class Option : public Object {
  public:
    Option() = default;
    /// Whether the user may not choose it.
    bool isLocked() const { return disabled || readonly; }

    JRef<String*> caption = new String;
    JRef<String*> value = new String;
    JRef<String*> style = new String;
    JRef<String*> onclick = new String;
    JRef<String*> method = new String("get");
    JRef<String*> target = new String;
    JRef<String*> id = new String;
    JRef<String*> urltype = new String;
    JRef<String*> filename = new String;
    int index = 0;
    bool selected = false;
    bool defaultSelected = false;
    bool disabled = false;
    bool readonly = false;
    bool persistNormal = false;  // keeps its normal colours while disabled
    bool display = false;
    WeakRef<View> owner;  // the select or menu whose entry it is: an OptionOwner
    ArrayList options;    // entries below this one
};
