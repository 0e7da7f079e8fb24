// The tab key goes round the controls of a page that are typed into, in the order of the markup.
#pragma once

#include "event/Module.h"
#include "platform/base/WeakRef.h"

class View;

class TabStop {
  public:
    /// Whether the user may type into the control now.
    virtual bool takesKeys() const = 0;
    /// Scrolls the control into sight and opens its editor.
    virtual void startTyping() = 0;

    /// Goes on from the control that is being edited to the next or the previous one. Stays among those that
    /// are seen together, side panels included: in a dialog, or on one of several pages. False when there is
    /// no other.
    static bool leave(const WeakRef<Module>& edited, bool forward);
    /// The same from whatever control the user has used last, be it a box that he has ticked, if that one
    /// stands beside the given one. Else begins with the first control, or the last, beside that.
    static bool goOn(const View& first, bool forward);
    /// Whether the user sees the control, or gets to it by scrolling alone: it isn't hidden, and on no other
    /// tab.
    static bool isInReach(const View& control);

  protected:
    ~TabStop() = default;
};
