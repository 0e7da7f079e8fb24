// Base of the client's native screens: a title bar with a way back and a worded action, and under it what the
// screen puts there. A screen builds itself in viewDidLoad from the parts in this folder, and lays itself out
// at any size, so the same class serves a phone and a panel of a tablet. It stands upright only.
#pragma once

#include "Classes/common/Column.h"
#include "Classes/common/Icon.h"
#include "os/base/JRef.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/screens/UINavigationBar.h"
#include "platform/screens/UIViewController.h"

class ActionButton;
class Bridge;
class UISegmentedControl;

class ClientViewController : public UIViewController {
  public:
    ClientViewController();
    ~ClientViewController() override;

    /// The screen's own way to the engine.
    Bridge& bridge() const;

    const std::shared_ptr<UINavigationBar>& getNavigationBar() const { return navigationBar_; }
    void hiddenNavigationBar();
    void setTitle(const std::string& title) override;
    /// In place of "Back"; without a title there is nothing on the left.
    void setLeftBarItem(const std::string& title, Icon icon = Icon::None);
    std::shared_ptr<ActionButton> setRightBarItem(const std::string& title, Icon icon = Icon::None);
    /// A picture in place of the word, for a bar in an app's theme.
    void setLeftBarItemWithImage(const std::shared_ptr<UIImage>& image,
                                 const std::shared_ptr<UIImage>& clickImage);
    void setRightBarItemWithImage(const std::shared_ptr<UIImage>& image,
                                  const std::shared_ptr<UIImage>& clickImage);

    /// Closes the screen, unless a subclass knows better.
    virtual void leftBarButtonItemDown() { close(); }
    virtual void rightBarButtonItemDown() {}
    /// Leaves the way it came: from the navigation stack, from being presented, or as its host says.
    void close();
    /// A screen that shows this one in a panel of its own. What it leaves out goes the usual way.
    struct Host {
        std::function<void()> close = {};
        std::function<void(const std::shared_ptr<UIViewController>&)> push = {};
    };
    void setHost(Host host) { host_ = std::move(host); }
    /// Alerts and the next page are laid out for the screen as it stands now.
    static void tellEngineOfSize();

    bool shouldAutorotate() override { return false; }
    unsigned supportedInterfaceOrientations() override { return UIInterfaceOrientationMaskPortrait; }
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override {
        return UIInterfaceOrientationPortrait;
    }

  protected:
    /// For a screen of which there is one, as long as somebody shows it.
    template <class Screen>
    static std::shared_ptr<Screen> sharedInstance() {
        static std::weak_ptr<Screen> instance;
        auto screen = instance.lock();
        if (!screen) instance = screen = std::make_shared<Screen>();
        return screen;
    }

    void loadView() override;
    void appear(bool animated, bool done) override;
    void rotate(UIInterfaceOrientation orientation, double duration, bool done) override;

    /// The title bar and what is added under it.
    Column& column() const { return *column_; }
    /// Makes the view that takes the height which bar, tabs and footer leave.
    template <class View, class... Arguments>
    std::shared_ptr<View> makeBody(Arguments&&... arguments) {
        const auto body = column_->make<View>(std::forward<Arguments>(arguments)...);
        column_->setFilling(body);
        return body;
    }
    /// A white strip with tabs, the first one chosen.
    std::shared_ptr<UISegmentedControl> addTabs(const std::vector<std::string>& titles,
                                                std::function<void(int)> chosen);
    /// A white strip that stays at the bottom; add it after the body.
    std::shared_ptr<Column> addFooter();
    /// Pushes another screen: over this one, or over the screen that holds this one as a panel.
    void push(const std::shared_ptr<UIViewController>& screen);
    /// Until the screen goes.
    void observe(const std::string& name, std::function<void(const NSNotification&)> handler);

  private:
    JRef<Bridge*> bridge_;
    std::shared_ptr<Column> column_;
    std::shared_ptr<UINavigationBar> navigationBar_;
    std::shared_ptr<UINavigationItem> titleBarItem_ = std::make_shared<UINavigationItem>();
    Host host_;
};
