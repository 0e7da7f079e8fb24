// What can answer touches and hold the keyboard: views and screens. A touch that a responder doesn't take
// goes on to the next one, from the view that was hit up to its window.
#pragma once

#include "platform/base/WeakRef.h"
#include "platform/views/UITouch.h"

class UIResponder : public Weakable {
  public:
    UIResponder() = default;
    UIResponder(const UIResponder&) = delete;
    UIResponder& operator=(const UIResponder&) = delete;
    virtual ~UIResponder();

    virtual UIResponder* nextResponder() const { return nullptr; }

    virtual void touchesBegan(const UITouchSet& touches, UIEvent& event);
    virtual void touchesMoved(const UITouchSet& touches, UIEvent& event);
    virtual void touchesEnded(const UITouchSet& touches, UIEvent& event);
    virtual void touchesCancelled(const UITouchSet& touches, UIEvent& event);

    virtual bool canBecomeFirstResponder() const { return false; }
    /// Takes the keyboard from its present holder; false when this one can't have it, or the other one
    /// keeps it.
    virtual bool becomeFirstResponder();
    /// The same by the tab key. A page may go on to another of its fields.
    virtual bool enterByTab(bool /*forward*/) { return becomeFirstResponder(); }
    /// Gives the keyboard by the tab key to what is typed into after this one.
    virtual bool leaveByTab(bool /*forward*/) { return false; }
    /// False when this responder refuses to let go.
    virtual bool resignFirstResponder();
    bool isFirstResponder() const;
    /// Who holds the keyboard, or nobody.
    static UIResponder* firstResponder();
};
