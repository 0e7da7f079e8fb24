// The screen that shows one page of an app's window. It bears the orientations that the app allows, tells the
// engine the size after each turn, and lays dimming layers under dialogs and pop-ups.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "platform/screens/UIViewController.h"
#include "platform/services/AuthHelper.h"
#include "view/screens/TypedInto.h"

class HtmlPage;
class UIButton;
class View;
class Window;

class BaseViewController : public UIViewController, public AuthHelperDelegate {
  public:
    explicit BaseViewController(Window* window);
    ~BaseViewController() override;

    Window* window() const { return window_.get(); }
    int setland() const { return setland_; }
    /// Which ways the page may be held, an AppOrientation.
    void setSetland(int orientation) { setland_ = orientation; }
    /// A pop-up floats over a picture of the page below, which looks different once the device was turned, or
    /// once that page has come in.
    void renewPicture();
    /// Whether the view has appeared once.
    bool isShow() const { return isShow_; }

    TypedInto typedInto;
    void typeOn();

    /// A black layer over the screen; a tap on it goes to the view that asked, or closes the pop-up on top.
    /// Answers whether it has come to the top. Else it is there already, and what lies over it stays there.
    bool readyGrayBG(float alpha, View* fromView);
    void setGrayBgHidden();
    /// The layer of a pop-up, directly below it.
    void dimAround(HtmlPage& popup);
    /// The same without a colour of its own, over this screen's view or another one.
    void readyTransparentBG(float alpha, View* fromView);
    void readyTransparentBG(float alpha, View* fromView, const std::shared_ptr<UIView>& showOnView);
    void setTransparentBgHidden();

    /// Fits the screen and all pages of the client into the area.
    void resetSize(const CGRect& area);
    /// The usable screen in that orientation, in points.
    static CGSize screenSize(int orientation);

    // ---- VPN, for scripts. The callback gets 0 for success, 1 when the VPN can't start, 2 when it refuses.
    void startvpn();
    void stopvpn();
    /// 0 connected, 1 not connected, 2 connecting.
    int getSangforVpnStatus();
    void setVpncallback(const ScriptObject& function) { vpncallback_ = function; }
    void onCallBack(int result, int authType) override;

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewDidAppear(bool) override { typeOn(); }
    void viewWillDisappear(bool animated) override;
    unsigned supportedInterfaceOrientations() override;
    bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) override;
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;
    void willRotateToInterfaceOrientation(UIInterfaceOrientation to, double duration) override;

  private:
    struct Layer {
        std::shared_ptr<UIButton> button;  // fills the layer and is the layer
        WeakRef<View> fromView;
    };
    bool show(Layer& layer, float alpha, View* fromView, UIView& on);
    void layerTapped(const Layer& layer);
    HtmlPage* topPage() const;
    /// The place of the page that menus, boxes and other pop-ups stand over.
    int belowPopups() const;
    void startOtherAuth(int authType);
    void callbackfun(int outcome);

    WeakRef<Window> window_;
    int setland_ = 2;
    bool isShow_ = false;
    Layer gray_;
    Layer transparent_;
    ScriptObject vpncallback_;
};
