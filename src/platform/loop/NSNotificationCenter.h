// Notices by name, from anyone to whoever observes that name. Observers are always called on the main
// thread: a notice that a worker posts is handed over there.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "platform/base/WeakRef.h"
#include "platform/device/PropertyList.h"

struct NSNotification {
    std::string name;
    PropertyList userInfo;         // a dictionary, or none
    const void* object = nullptr;  // who posted it, where there are several (players); only to compare
};

// The notices that the platform layer itself posts.
inline constexpr const char* UIDeviceOrientationDidChangeNotification =
    "UIDeviceOrientationDidChangeNotification";
inline constexpr const char* UIApplicationDidEnterBackgroundNotification =
    "UIApplicationDidEnterBackgroundNotification";
inline constexpr const char* UIApplicationWillEnterForegroundNotification =
    "UIApplicationWillEnterForegroundNotification";
inline constexpr const char* UIApplicationDidBecomeActiveNotification =
    "UIApplicationDidBecomeActiveNotification";
/// User info: "height", the keyboard's height in points (0 without an on-screen keyboard).
inline constexpr const char* UIKeyboardWillShowNotification = "UIKeyboardWillShowNotification";
inline constexpr const char* MPMoviePlayerPlaybackDidFinishNotification =
    "MPMoviePlayerPlaybackDidFinishNotification";

class NSNotificationCenter {
  public:
    using Handler = std::function<void(const NSNotification&)>;
    static NSNotificationCenter& defaultCenter();

    /// The observer is held weakly and stops observing when it dies. Main thread.
    void addObserver(WeakRef<const Weakable> observer, const std::string& name, Handler handler);
    void removeObserver(const Weakable* observer, const std::string& name);
    /// On the main thread the observers are called at once, from another thread on the next turn.
    void postNotificationName(const std::string& name, PropertyList userInfo = {},
                              const void* object = nullptr);
    /// On the next turn, once for all who ask for that name till then. Main thread.
    void postSoon(const std::string& name);

  private:
    struct Observer {
        WeakRef<const Weakable> observer;
        std::string name;
        Handler handler;
        uint64_t id;
    };
    void deliver(const NSNotification& notice);
    std::vector<Observer> observers_;
    uint64_t lastId_ = 0;
    std::set<std::string> soon_;
};
