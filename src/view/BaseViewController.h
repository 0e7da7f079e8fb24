// The screen that shows one page of an app's window. It bears the orientations that the app allows, tells the
// engine the size after each turn, and lays dimming layers under dialogs and pop-ups.
#pragma once

#include "html/js/ScriptValue.h"
#include "platform/screens/UIViewController.h"

class HtmlPage;
class UIButton;
class View;
class Window;

class BaseViewController : public UIViewController {
  public:
    explicit BaseViewController(Window* window, const std::string& nibName = "BaseViewController");
    ~BaseViewController() override;

    Window* window() const { return window_.get(); }
    int setland() const { return setland_; }
    /// The orientations of the page, an AppOrientation.
    void setSetland(int orientation) { setland_ = orientation; }
    /// Whether the view has appeared once.
    bool isShow() const { return isShow_; }
    bool isUIInterfaceOrientationLands() const { return landscape_; }

    /// A black layer over the screen; a tap on it goes to the view that asked, or to the page on top.
    void readyGrayBG(float alpha, View* fromView);
    void setGrayBgHidden();
    void onGrayBgClick();
    void readyTransparentBG(float alpha, View* fromView);
    void readyTransparentBG(float alpha, View* fromView, const std::shared_ptr<UIView>& showOnView);
    void setTransparentBgHidden();
    void onTransparentBgClick();

    /// Fits the screen and all pages of the client into the area.
    void resetSize(const CGRect& area);
    static void setDeviceOrientation(int orientation);
    /// The usable screen in that orientation, in points.
    static CGSize screenSize(int orientation);

    // ---- VPN, for scripts: the callback gets 0 ended, 1 start failed, 2 login refused.
    void startvpn();
    void stopvpn();
    int getSangforVpnStatus();
    void setVpncallback(const ScriptFunction& function, HtmlPage* page);
    void onCallBack(int result, int authType);

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    bool shouldAutorotate() override { return true; }
    unsigned supportedInterfaceOrientations() override;
    bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) override;
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override;
    void willRotateToInterfaceOrientation(UIInterfaceOrientation to, double duration) override;

  private:
    struct Layer {
        std::shared_ptr<UIView> view;
        std::shared_ptr<UIButton> button;
        WeakRef<View> fromView;
    };
    void showLayer(Layer& layer, const CGRect& frame, float alpha, View* fromView, UIView& on,
                   void (BaseViewController::*onTap)());
    void layerTapped(const Layer& layer);
    void setLandscape(bool landscape);
    void startOtherAuth(int authType);
    void callbackfun(int code);

    WeakRef<Window> window_;
    int setland_ = 2;
    bool landscape_ = false;
    bool isShow_ = false;
    Layer gray_;
    Layer transparent_;
    ScriptFunction vpncallback_;
    WeakRef<HtmlPage> vpncallbackPage_;
};
