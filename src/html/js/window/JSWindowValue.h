// The native side of a window object: the page that scripts reach through it, and that page's timers.
#pragma once

#include <memory>

#include "html/js/dom/JSCtrlValue.h"
#include "html/js/engine/JScript.h"

class JSWindowValue;
class NSTimer;

/// One timer that a script has set. A page keeps its timers in HtmlPage::timers, by id; taken out of there
/// the timer stops by itself.
class TimeInfo : public Object {
  public:
    ~TimeInfo() override;
    void stop();

    JRef<JSWindowValue*> window;  // whose script set it
    int id = 0;
    int milliseconds = 0;
    bool once = false;  // setTimeout: ends after its first firing
    JScript::Start start = JScript::Start::Again;
    JRef<String*> code;     // the script text to run,
    ScriptObject function;  // or the function to call
    std::shared_ptr<NSTimer> timer;
};

class JSWindowValue : public JSCtrlValue {
  public:
    explicit JSWindowValue(HtmlPage* page) : JSCtrlValue(page) {}

    /// One firing of a timer of the page.
    virtual void onTimer(int id);
    virtual void stopTimer(int id);

    /// Answers the new timer's id, 0 without a page.
    int startTimer(const JRef<String*>& code, const ScriptObject& function, int milliseconds, bool once);
    /// Stops the timer and takes it out of the page's table.
    void removeTimer(int id);
    /// Before the page's scripts begin anew. Timers with a text go on, but not beside the same ones that the
    /// scripts set again: a page that renews itself would have more of them each time.
    static void leaveTimers(HtmlPage& page);
    /// Whether a "setInterval" runs the page's script now, and goes on. One that has been cleared was waiting
    /// for something, perhaps since a tap.
    static bool isRepeating(const HtmlPage& page);

    static const ScriptClass windowClass_;

  private:
    static void TimerCallback(void* timeInfo);

    int timerCounter_ = 0;  // the last id handed out
};
