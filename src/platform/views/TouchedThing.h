// What lies under a finger, from the inside out. Compared with what lies there a moment later, it tells
// whether the second tap of a double tap would reach another thing than the first.
#pragma once

#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "platform/base/CGGeometry.h"
#include "platform/base/WeakRef.h"

class UIView;

struct TouchedThing {
    /// The object itself; none where a list shows one row after the other in the same views.
    WeakRef<const Weakable> self;
    WeakRef<const UIView> view;  // the same object, if it is a native view
    const std::type_info* kind = nullptr;
    /// It is never made anew in its place: another object there is another thing.
    bool isUnique = false;
    /// It can be pushed to the left (-1) or to the right (1), as a switch: nothing around it may take that
    /// finger for its own drag.
    int push = 0;
    // Its place among its like, and what can be read on it and on the two beside it.
    int before = 0, behind = 0;
    std::string words, wordsBefore, wordsBehind;
};
using TouchedThings = std::vector<TouchedThing>;

/// A view that shows several things.
class TouchedThingSource {
  public:
    /// Adds what is at a point of the screen, and answers the native view that holds all of it; none when
    /// there is no more to say than that it is this view.
    virtual const UIView* addTouchedThings(CGPoint point, TouchedThings& things) const = 0;

  protected:
    ~TouchedThingSource() = default;
};

/// From the view that is hit there outwards.
TouchedThings touchedThings(const UIView* hit, CGPoint point);

/// Whether the same thing is meant. One that was made anew in the same place, as pages do that write their
/// markup again after each tap, is the same; one that stood beside it, and has moved up, isn't.
bool isSameThing(const TouchedThings& then, const TouchedThings& now);
