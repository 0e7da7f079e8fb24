// A stack of screens of which the top one is seen, under a bar that most of the client keeps hidden.
#pragma once

#include <vector>

#include "platform/screens/UINavigationBar.h"
#include "platform/screens/UIViewController.h"

class UINavigationController : public UIViewController {
  public:
    explicit UINavigationController(const std::shared_ptr<UIViewController>& root = {});
    ~UINavigationController() override;

    virtual void pushViewController(const std::shared_ptr<UIViewController>& screen, bool animated);
    /// None when only the root is left.
    virtual std::shared_ptr<UIViewController> popViewControllerAnimated(bool animated);
    void popToViewController(const std::shared_ptr<UIViewController>& screen, bool animated);

    /// A copy, the root first.
    std::vector<std::shared_ptr<UIViewController>> viewControllers() const { return stack_; }
    void setViewControllers(const std::vector<std::shared_ptr<UIViewController>>& stack,
                            bool animated = false);
    int viewControllerCount() const { return static_cast<int>(stack_.size()); }
    std::shared_ptr<UIViewController> topViewController() const;
    /// The top one, or what is presented over it.
    std::shared_ptr<UIViewController> visibleViewController() const;

    void setNavigationBarHidden(bool hidden);
    void setBarStyle(UIBarStyle style);
    /// 44, or 0 while the bar is hidden.
    CGFloat navigationBarHeight() const { return barHidden_ ? 0 : 44; }

    bool shouldAutorotate() override;
    unsigned supportedInterfaceOrientations() override;
    bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) override;
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;

  protected:
    void loadView() override;
    void appear(bool animated, bool done) override;
    void disappear(bool animated, bool done) override;
    void rotate(UIInterfaceOrientation orientation, double duration, bool done) override;

  private:
    /// Brings the new top screen in; the stack has changed already.
    void show(const std::shared_ptr<UIViewController>& from, bool forward, bool animated);
    void leavePresentedTo(UIViewController& covered);
    void takePresentedFrom(UIViewController& uncovered);
    void placeScreen();
    void showItemOfTopScreen();

    std::vector<std::shared_ptr<UIViewController>> stack_;
    std::shared_ptr<UIViewController> shown_;  // whose view is in ours
    std::shared_ptr<UIView> holder_;
    std::shared_ptr<UINavigationBar> bar_;
    UIBarStyle barStyle_ = UIBarStyle::Default;
    bool barHidden_ = false;
};
