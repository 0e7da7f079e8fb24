// The root screen of the client, one for the whole run. It opens the start screen, turns a swing of the
// device into a shake, opens the camera and the album for views, and knows which screen is on top.
#pragma once

#include "platform/notices/UIAccelerometer.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/UIGestureRecognizer.h"

class HtmlPage;
class UIWindow;
class View;

/// What the user is to pick for a view.
enum ImagePickerType {
    PickPhotoFromCamera = 0,
    PickFilmFromCamera = 1,
    PickFilmWithSoundFromCamera = 2,
    PickFromLibrary = 3,
    PickFromAlbum = 4
};

class kestViewController : public UIViewController,
                           public UIAccelerometerDelegate,
                           public UIGestureRecognizerDelegate {
  public:
    static const std::shared_ptr<kestViewController>& getInstance();
    static void releaseInstance();

    /// The client's own window, or none before the launch.
    std::shared_ptr<UIWindow> getVantroKeyWindow() const { return window_.lock(); }
    void setVantroKeyWindow(const std::shared_ptr<UIWindow>& window) { window_ = window; }
    /// The screen over which pickers, composers and alerts are presented.
    std::shared_ptr<UIViewController> getTopViewControllerWithinAllChildsIncludeSelf() const;

    /// The client's own screens are seen, and no app's.
    bool isInFront() const;

    /// A desktop of the client's own.
    static bool hasNativeHome();
    /// Without a native desktop an app stands in for it: opens that app.
    void openStartApp();
    /// Listens to the motion of the device, or stops.
    void setAccelerometerStatus(bool on);
    /// Opens the camera or the album until the page that asks closes; the view gets a PickerImageEvent. False
    /// when the device has none.
    bool startImagePicker(View* requester, HtmlPage* asker, int type, int quality);
    /// Notes where touches begin and end, for the horizontal swipes of pages.
    void addPanGesture();
    void removePanGesture();

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) override;

  private:
    kestViewController();
    void firstStart();
    void accelerometerDidAccelerate(const UIAcceleration& sample) override;
    bool gestureRecognizerShouldReceiveTouch(UIGestureRecognizer& recognizer, UITouch& touch) override;
    void handlePan(UIGestureRecognizer& pan);

    std::weak_ptr<UIWindow> window_;
    std::vector<std::shared_ptr<UIGestureRecognizer>> recognizers_;
    CGPoint beginPoint_;

    // A shake is a swing beyond 1 g and, within half a second, one back.
    float smoothedX_ = 0;
    double swing_ = 0;      // how far the first swing went; 0 while there is none
    double swingTime_ = 0;  // when it began, or until when samples are ignored
};
