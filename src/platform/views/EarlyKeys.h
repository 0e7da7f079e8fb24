// What is typed while a page comes in is meant for the field that gets the caret there. A field gets the
// whole of it or nothing: who sees an empty one types again, but half an amount would be stored.
#pragma once

#include <deque>
#include <functional>
#include <memory>

#include "platform/base/WeakRef.h"
#include "platform/loop/RunLoop.h"

class QKeyEvent;

class EarlyKeys : public Weakable {
  public:
    struct Screen {
        std::function<const void*()> caret;  // who has it, or nobody
        std::function<bool()> isPutOff;      // a click or key before this one still has to be answered
        std::function<bool()> isChanging;    // something comes or goes
        std::function<void(const QKeyEvent&)> pass;  // the press, and letting go
    };
    explicit EarlyKeys(Screen screen);
    ~EarlyKeys();
    /// False: the key goes on at once. With the time at which the user struck it, in seconds: a busy client
    /// hears of it later.
    bool take(const QKeyEvent& key, double struck);
    /// What still waits was meant for what the user has left now.
    void clicked();
    /// An input method keeps its keys, and has typed a word.
    void composed() { called_ = Never; }
    static bool isReturn(const QKeyEvent& key);

  private:
    static constexpr double Never = -1e9;
    void noteCall(const QKeyEvent& key);
    void lose(const QKeyEvent& key, double struck);
    void passSoon(double pause);
    void passOn();

    const Screen screen_;
    struct Press {
        std::unique_ptr<QKeyEvent> key;
        double time;
    };
    std::deque<Press> waiting_;
    const void* left_ = nullptr;  // had the caret at the last return key, and may keep it a while
    RunLoop::CallId next_ = 0;
    // Times.
    double called_ = Never;  // a click, Return or Tab, unless something has been typed since
    double since_ = Never;   // the first of the keys that wait, or the last one that may have called a page
    double still_ = Never;   // nothing changes since then
    double lost_ = Never, lostLetter_ = Never;  // the last key that nobody heard was struck
};
