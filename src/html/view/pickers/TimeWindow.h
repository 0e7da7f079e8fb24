// Lets a script open the time panel without an element of its own and hear what was picked. It is a view that
// no page shows, because the outcome of a pop-up goes to a view.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "html/view/core/View.h"

class TimeWindow : public View {
  public:
    explicit TimeWindow(HtmlPage* page);

    /// "time" in any case, or else "date". The format follows.
    void setMode(const JRef<String*>& text);
    const char* getMode() const { return isTime_ ? "time" : "date"; }
    /// One that doesn't fit the mode gives the mode's longest.
    void setDateFormat(const JRef<String*>& text);
    const JRef<String*>& getDateFormat() const { return format_; }
    /// Written in the format; a text that can't be read gives the present.
    void setInitialValue(const JRef<String*>& text);
    /// The initial value, then the picked one.
    JRef<String*> getTimeValue() { return getValue(); }
    bool isConfirmed() const { return confirmed_; }

    void startWindow();
    int handleOtherEvent(EventObj& event) override;

    /// Called when the panel has been answered, either way.
    ScriptObject callback;

  private:
    WeakRef<HtmlPage> owner_;
    JRef<String*> format_;
    bool isTime_ = false;
    bool confirmed_ = false;
    bool isKeptByPage_ = false;
};
