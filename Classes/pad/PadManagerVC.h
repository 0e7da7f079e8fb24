// The tablet's management screen: a menu column, the entry screen with the installed apps, a middle panel
// that slides in from the left with one of the phone's management screens, and a detail panel from the right.
// Screens that the client doesn't have leave their place empty.
#pragma once

#include <vector>

#include "Classes/bridge/BridgeDelegates.h"
#include "Classes/pad/PadBaseVC.h"
#include "view/progress/ScreenWithPanels.h"
#include "view/screens/Screens.h"

/// What the container tells the screens in it; they answer through PadManagerVC::getInstance().
class PadManagedScreen {
  public:
    /// To the entry screen: its dimming mask goes or comes.
    virtual void isHideZheZhaoView(bool /*hidden*/) {}
    /// To the menu column: no entry is chosen any more.
    virtual void backToAppManager() {}
    /// To the menu column: the screen of this entry shows, whoever asked for it.
    virtual void markIndex(int /*index*/) {}

  protected:
    ~PadManagedScreen() = default;
};

class PadManagerVC : public PadBaseVC, public PushListHolder, public ScreenWithPanels {
  public:
    /// Lives while somebody shows it, and no longer than until backHome.
    static std::shared_ptr<PadManagerVC> getInstance();

    void setIsDemoCenter(bool demo) { isDemoCenter_ = demo; }
    /// An entry of the menu, from 1 on; the last one leads back home.
    void selectIndex(int index, bool isForMessage = false);
    void showMiddleView(const std::shared_ptr<UIViewController>& screen);
    void showDetailView(const std::shared_ptr<UIViewController>& screen);
    void hideDetailView();
    /// A tap on the entry screen's mask: takes the keyboard away, or else the middle panel.
    void zheZhaoClicked();
    void showPushView() override { selectIndex(3, true); }
    bool isPushViewShown() const override { return selected_ == 3; }
    std::shared_ptr<UIViewController> getPushView() const override;
    void showToastWithTitle(const std::string& text);
    void backHome();
    CGRect panelInUse() const override;

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;

  private:
    using Screen = std::shared_ptr<UIViewController>;
    Screen place(ScreenId id, CGFloat x);
    std::shared_ptr<UIView> addPanel(const CGRect& frame);
    /// Takes the keyboard away, or else both panels.
    void closePanels();
    /// What follows is left out when the panel has turned back meanwhile.
    static void slide(const std::shared_ptr<UIView>& panel, CGFloat x, std::function<void()> then = {});

    Screen menu_, entry_, detail_;
    std::vector<Screen> middleScreens_;  // by menu entry; some may be missing
    std::shared_ptr<UIView> middlePanel_, detailPanel_;
    int selected_ = -1;
    bool isForMessage_ = false;  // a message has brought the middle panel, not the user
    bool isDemoCenter_ = false;
};
