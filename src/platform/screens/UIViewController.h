// A screen: a view made on first use, in code, with what happens when it comes and
// goes. Screens can be presented over others, and say which orientations they bear.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/device/UIApplication.h"
#include "platform/views/UIView.h"

class UINavigationController;
class UINavigationItem;

/// Orientations that a screen bears, added up.
enum UIInterfaceOrientationMask : unsigned {
    UIInterfaceOrientationMaskPortrait = 2,
    UIInterfaceOrientationMaskBothPortraits = 6,
    UIInterfaceOrientationMaskLandscape = 24,
    UIInterfaceOrientationMaskAll = 30
};

class UIViewController : public UIResponder, public std::enable_shared_from_this<UIViewController> {
  public:
    UIViewController();
    ~UIViewController() override;

    /// Made on first use.
    const std::shared_ptr<UIView>& view();
    void setView(const std::shared_ptr<UIView>& view);
    bool isViewLoaded() const { return view_ != nullptr; }

    const std::string& title() const { return title_; }
    virtual void setTitle(const std::string& title);
    /// What the bar of the navigation controller shows for this screen.
    const std::shared_ptr<UINavigationItem>& navigationItem();
    UINavigationController* navigationController() const { return navigationController_; }
    UIResponder* nextResponder() const override;

    // ---- Coming and going ----

    virtual void viewDidLoad() {}
    virtual void viewWillAppear(bool /*animated*/) {}
    virtual void viewDidAppear(bool /*animated*/) {}
    virtual void viewWillDisappear(bool /*animated*/) {}
    virtual void viewDidDisappear(bool /*animated*/) {}

    // ---- Presenting another screen over this one ----

    void presentViewController(const std::shared_ptr<UIViewController>& screen, bool animated,
                               std::function<void()> completion = {});
    /// Closes the screen presented by this one or, when there is none, this one itself.
    void dismissViewControllerAnimated(bool animated, std::function<void()> completion = {});
    const std::shared_ptr<UIViewController>& presentedViewController() const { return presented_; }
    UIViewController* presentingViewController() const { return presenting_; }
    /// The screen presented last, over all others from this one on; this one when there is none.
    std::shared_ptr<UIViewController> topmostPresentedViewController();
    /// Another number than before says that a screen has come into sight at once, without an animation.
    static int suddenArrivals() { return suddenArrivals_; }
    /// So has a part of a screen that lies over all of it.
    static void addSuddenArrival() { ++suddenArrivals_; }
    bool isBeingPresented() const { return moving_ == Moving::In; }
    bool isBeingDismissed() const { return moving_ == Moving::Out; }

    // ---- Orientation ----

    virtual bool shouldAutorotate() { return true; }
    virtual unsigned supportedInterfaceOrientations() { return UIInterfaceOrientationMaskAll; }
    virtual bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation);
    virtual UIInterfaceOrientation preferredInterfaceOrientationForPresentation();
    virtual void willRotateToInterfaceOrientation(UIInterfaceOrientation /*to*/, double /*duration*/) {}
    virtual void didRotateFromInterfaceOrientation(UIInterfaceOrientation /*from*/) {}

    /// The view reaches under the status bar.
    bool wantsFullScreenLayout() const { return fullScreen_; }
    void setWantsFullScreenLayout(bool wants);

  protected:
    friend class Display;
    friend class UINavigationController;
    friend class UIWindow;
    /// Makes the view; without one of its own a screen gets an empty one as large as the usable screen.
    virtual void loadView() {}

    /// Pass a change on to the view and to the screens inside this one.
    virtual void appear(bool animated, bool done);
    virtual void disappear(bool animated, bool done);
    virtual void rotate(UIInterfaceOrientation orientation, double duration, bool done);

  private:
    enum class Moving { No, In, Out };
    enum class Seen { No, Comes, Yes, Leaves };
    static inline int suddenArrivals_ = 0;
    std::string title_;
    std::shared_ptr<UIView> view_;
    std::shared_ptr<UINavigationItem> navigationItem_;
    UINavigationController* navigationController_ = nullptr;
    std::shared_ptr<UIViewController> presented_;
    UIViewController* presenting_ = nullptr;
    Moving moving_ = Moving::No;
    bool fullScreen_ = false;
    Seen seen_ = Seen::No;
};
