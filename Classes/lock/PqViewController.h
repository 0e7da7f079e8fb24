// The pattern lock: the user draws a new pattern twice, or the stored one to see the app again. It has a
// window of its own above all others, so that no alert shows through and no screen that closes takes it
// along.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "Classes/lock/PqPasswordView.h"
#include "html/js/engine/ScriptValue.h"
#include "os/db/PatternLock.h"
#include "platform/loop/RunLoop.h"
#include "view/screens/Screens.h"

class PatternPanel;
class UIWindow;

class PqViewController : public DeviceViewController,
                         public PatternLockScreen,
                         public PqPasswordViewDelegate {
  public:
    /// The one that shows, else a new one.
    static std::shared_ptr<PqViewController> getInstance();

    void show(bool isSet, const ScriptObject* callback) override;
    void closeself() override;
    bool isGuarding() const override { return !isset_; }
    void hold(std::function<void()> show) override { held_.push_back(std::move(show)); }

    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskBothPortraits; }
    void viewDidLoad() override;
    void leftBarButtonItemDown() override { closeself(); }
    void passwordView(const std::string& pattern) override;

  private:
    enum class State { SetFirst, SetConfirm, SetDiffered, SetStored, CheckFirst, CheckWrong };

    void openself();
    void loadSkin();
    void takeNewPattern(const std::string& pattern);
    void checkPattern(const std::string& pattern);
    void updateInfoLabel();
    void succeedSoon();
    /// The user has come back. If the pattern was right just before he left, this may be somebody else.
    void askAnew();
    /// Tells the page, with true when a pattern was set.
    void callbackfun();
    /// Within the lock, as it lies over all alerts. Its button may come under a finger that meant the page.
    void askToForget();
    /// The pattern is forgotten, or the tries are used up: the user has to log in to the app anew.
    void clearPassword();
    void leaveLoggedOut();

    PatternLockSettings settings_;
    JRef<String*> appId_;  // that it guards, whatever comes to the front behind it
    bool isset_ = false;
    State state_ = State::SetFirst;
    std::string firstDrawing_;
    int triesLeft_ = 0;
    RunLoop::CallId success_ = 0;  // while the user sees that the pattern was right
    ScriptObject callback_;
    bool hasCallback_ = false;                          // also when its page has gone since
    std::vector<std::function<void()>> held_;           // until the pattern has been drawn
    std::optional<UIInterfaceOrientation> turnedFrom_;  // how the app stood, if the lock had to turn
    UIColor tipcolor_;
    UIColor tiperrorcolor_;
    std::shared_ptr<PatternPanel> panel_;
    std::shared_ptr<UIWindow> window_;  // while it shows, window and screen keep each other
};
