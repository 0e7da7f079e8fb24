// A question of the system: title, message and buttons over a dimmed screen. One is seen at a time.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

class StyledAlertView;
class UITextField;
class UIView;

class UIAlertView : public std::enable_shared_from_this<UIAlertView> {
  public:
    using Clicked = std::function<void(int buttonIndex)>;
    /// The cancel button, if named, has index 0; the others follow in order.
    UIAlertView(const std::string& title, const std::string& message, Clicked clicked,
                const std::string& cancelButtonTitle, const std::vector<std::string>& otherButtonTitles = {});
    ~UIAlertView();

    int numberOfButtons() const { return static_cast<int>(buttons_.size()); }
    /// The alert keeps itself until it is answered.
    void show();
    /// As if the user had pressed that button.
    void dismissWithClickedButtonIndex(int index, bool animated);
    /// Nobody who is there now may read or answer what is asked: all alerts go, with -1 for the button.
    static void dismissAll();
    /// Seconds after it in which scripts that have waited for an answer come to their end.
    static constexpr double TimeOfLastScripts = 0.1;

    /// Shows it and runs the client until it is answered. Answers the button's index; the first one agrees,
    /// and -1 is no answer. With a text there is a field to change it.
    static int askAndWait(const std::string& title, const std::string& message,
                          const std::vector<std::string>& buttonTitles, std::string* text);
    /// The same for a question that may be asked again before it is answered: one answer is for all.
    /// They are known by their key, as others may have the same words.
    static int askOnceAndWait(const std::string& key, const std::string& message,
                              const std::vector<std::string>& buttonTitles);
    /// Called meanwhile, again and again, by who has stopped the clock: it brings the user's next touch.
    inline static std::function<void()> whileAsking;

  private:
    std::shared_ptr<UIView> makeBox();
    int waitForAnswer();
    std::string title_, message_;
    std::string key_;  // of a question that is asked once
    std::vector<std::string> buttons_;
    Clicked clicked_;
    int answer_ = -1;
    bool hasCancel_;
    std::shared_ptr<UITextField> field_;
    std::shared_ptr<StyledAlertView> host_;  // while it is shown or waits
    std::shared_ptr<UIAlertView> kept_;      // itself, until it is answered
};
