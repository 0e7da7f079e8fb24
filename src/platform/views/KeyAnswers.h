// Keys on the boxes that tell or offer something: on a desktop they answer as a tap does. They agree to no
// question.
#pragma once

#include <functional>
#include <string>

class UIView;

class KeyAnswers {
  public:
    /// Counts while the view can be touched and nothing covers it, and before those that were set earlier. An
    /// action that is missing leaves its key to others. Without any, it only keeps what is typed from the web
    /// pages below: whatever covers a page until the user is done with it says so here.
    static void set(const UIView& box, std::function<void()> onReturn, std::function<void()> onEscape);
    /// The same for all of these keys: "Return", "Escape", "Up" and "Down", and if it says so "Tab" and
    /// "Backtab". False leaves the key to others.
    static void set(const UIView& box, std::function<bool(const std::string& key)> onKey,
                    bool takesTab = false);
    static void forget(const UIView& box);
    /// Any other key: who goes on typing, as a box comes that nobody has called, doesn't mean to answer it.
    static void typed();
    /// The user has turned from the keys to the mouse: what comes now he has called, and may answer at once.
    static void clicked();
    /// Whether a web page under a box would hear letters, but no "Return": what a scanner types there would
    /// be sent as one word later.
    static bool keepsTyping();
    /// False when no box on the screen takes the key.
    static bool press(const std::string& key);
};
