// A layer of the whole screen: the client's own window, and those of alerts and notices above it. The
// application knows which windows are shown, and in which order.
#pragma once

#include <memory>

#include "platform/views/UIView.h"

class UIViewController;

constexpr CGFloat UIWindowLevelNormal = 0;
constexpr CGFloat UIWindowLevelStatusBar = 1000;
constexpr CGFloat UIWindowLevelAlert = 2000;

class UIWindow : public UIView {
  public:
    /// A window as large as the screen fills it in every orientation.
    explicit UIWindow(const CGRect& frame);
    ~UIWindow() override;

    CGFloat windowLevel() const { return level_; }
    void setWindowLevel(CGFloat level);
    /// The screen that fills the window; may be replaced while it is shown.
    const std::shared_ptr<UIViewController>& rootViewController() const { return rootViewController_; }
    void setRootViewController(const std::shared_ptr<UIViewController>& controller);
    /// Shows the window and gives it the keyboard.
    void makeKeyAndVisible();
    bool isKeyWindow() const;
    /// What a screen covers: the status bar stays free unless the screen wants all of the window.
    CGRect areaForScreen(const UIViewController& screen) const;
    /// A screen that doesn't bear the way the interface stands turns it: to the way that it prefers, if it
    /// bears that one, else to the first that it does.
    static void turnFor(UIViewController& screen);
    /// What a screen has presented is covered together with it, as it stands, and comes back with it.
    static void coverPresented(UIViewController& by);
    static void uncoverPresented(UIViewController& by);
    /// Shows a view over all screens, also over those that are presented later. It goes with the root screen.
    void addOverScreens(const std::shared_ptr<UIView>& view);
    /// Takes it off the screen; the key window before it becomes key again.
    void close();

  private:
    friend class Display;
    friend class UIViewController;
    /// Fits window and root screen into the turned device.
    void screenTurned();
    void placeRoot();
    void didAddSubview(UIView& view) override;
    CGFloat level_ = UIWindowLevelNormal;
    std::shared_ptr<UIViewController> rootViewController_;
    std::weak_ptr<UIView> overScreens_;
    bool fillsScreen_;
    bool shown_ = false;
};
