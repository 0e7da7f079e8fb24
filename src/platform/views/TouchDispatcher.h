// Brings each finger to the view that it hit, lets recognisers and scroll views watch, and takes the touch
// away from the view when one of them makes it its own. Whoever is further inside decides first. What comes,
// goes or is exchanged gets no touches, nor does the second tap of a double tap reach what has come under the
// finger since the first.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "platform/loop/RunLoop.h"
#include "platform/views/TouchedThing.h"
#include "platform/views/UITouch.h"

class UIGestureRecognizer;
class UIResponder;
class UIScrollView;

class TouchDispatcher {
  public:
    /// Answers whether a view was hit. The time, in seconds on any clock, tells double taps and how long one
    /// lasts.
    bool touch(UITouchPhase phase, CGPoint point, int finger, double time);
    /// Whether a press there is the second one of a double tap, of which the first has taken away what it
    /// hit.
    bool isMeantForWhatHasGone(CGPoint point, double time) const;
    void wheel(CGPoint at, CGPoint way);
    /// Scales what lies at the point, if that can be zoomed.
    void zoom(CGPoint at, CGFloat factor);
    /// Every finger that is down is cancelled: the screen turns.
    void cancelAll();
    /// A finger that came down on the view, or in it, may still tap there.
    bool isPressed(const UIView& view) const;
    /// Whether the screen around the view is being exchanged, or has been covered or closed: a finger that is
    /// still down there does nothing more.
    static bool hasScreenLeft(const UIView& view);
    /// The view that a finger would hit; none also where something comes or goes.
    static std::shared_ptr<UIView> viewAt(CGPoint point);
    /// Whether what happens now answers the second tap of a double tap.
    static bool isSecondTapAnswered();
    /// Whether this is one of several quick taps, of which an earlier one was dropped: the finger hasn't seen
    /// yet what has come. Ask once for each.
    static bool goesOnTapping();
    /// Calls when a finger has rested for so many seconds. After work that has held the client up, it hears
    /// first whether the finger was lifted meanwhile. Answers the present call in the last argument.
    static void whenHeld(double seconds, RunLoop::Target target, RunLoop::Call held,
                         RunLoop::CallId* call = nullptr);
    /// Seconds from press to press, as the desktop has it. It lengthens only the time in which a second tap
    /// doesn't reach what has come under the finger; each tap on the same thing counts as ever.
    inline static double longestDoubleClick = 0;

  private:
    struct Watcher {  // one of both
        std::shared_ptr<UIGestureRecognizer> recognizer;
        std::shared_ptr<UIScrollView> scroller;
    };
    struct Finger {
        std::shared_ptr<UITouch> touch;
        CGPoint start;
        double startTime = 0;           // on the window system's clock
        TouchedThings things;           // what it came down on
        std::vector<Watcher> watchers;  // from the view that was hit outwards
        /// That view, those around it and their screens. It may call any of them, so they stay until the
        /// finger lifts, though they may have left the screen long before.
        std::vector<std::shared_ptr<UIResponder>> surroundings;
        std::shared_ptr<UIScrollView> dragged;
        std::shared_ptr<UIScrollView> stopped;  // was moving when the finger came down
        std::shared_ptr<UIGestureRecognizer> recognized;
        bool delivers = true;   // the view still gets the touch
        bool hasMoved = false;  // away from its start, perhaps back to it
    };
    struct Pinch {
        std::shared_ptr<UIScrollView> scroller;
        int fingers[2];
        CGPoint middle;  // between them, on the screen
        CGFloat distance;
    };
    bool began(CGPoint point, int finger, double time);
    /// So near the last tap, and so soon after it or after what the client has done for it, that both are
    /// meant for the same thing.
    bool followsLastTap(CGPoint point, double pause, double longest) const;
    bool isSecondPress(CGPoint point, double time) const;
    /// Something else lies where the last tap was than when its finger came down.
    bool hasLastTapBeenAnswered() const;
    void awaitLongPress(const std::shared_ptr<UIGestureRecognizer>& recognizer, int number,
                        const std::shared_ptr<UITouch>& touch);
    bool beginPinch(int first, int second);
    bool followPinch(int finger, UITouchPhase phase);
    static std::shared_ptr<UIScrollView> heirOf(const Finger& finger, const UIScrollView& scroller,
                                                CGPoint way);
    void moved(Finger& finger);
    void ended(Finger& finger, double time);
    /// For the tap of that time, whose work began at "start". The event queue opens apps and pages for it, so
    /// some turns of the loop count, too.
    void noteBusy(double tap, double start, int turns);
    void letWatch(Finger& finger);
    void deliver(Finger& finger);
    void takeAway(Finger& finger);

    std::map<int, Finger> fingers_;
    std::optional<Pinch> pinch_;
    CGPoint lastTap_;
    TouchedThings lastThings_;
    double lastTapBegan_ = -1e9, lastTapTime_ = -1e9;
    double lastTapBusy_ = 0;  // how long the client saw no touches for it, in seconds
    int lastTapCount_ = 0;
    int arrivalsAtLastTap_ = 0;
    std::weak_ptr<UIView> lastTapped_;
};
