// The root screen of the client, one for the whole run. It starts the engine and the start screen, turns a
// swing of the device into a shake, opens the camera and the album for views, and says which screen is on
// top.
#pragma once

#include "platform/screens/UIViewController.h"

class UIImagePickerController;
class UIImage;
class UINavigationController;
class UIWindow;
class View;

/// What the user is to pick.
enum ImagePickerType {
    PickPhotoFromCamera = 0,
    PickFilmFromCamera = 1,
    PickFilmFromCameraForScript = 2,
    PickFromLibrary = 3,
    PickFromAlbum = 4
};

class kestViewController : public UIViewController {
  public:
    static const std::shared_ptr<kestViewController>& getInstance();
    ~kestViewController() override;

    /// The client's window, or none before the launch.
    std::shared_ptr<UIWindow> getVantroKeyWindow() const;
    UINavigationController* navigationController() const;
    /// The screen over which pickers, composers and alerts are presented.
    std::shared_ptr<UIViewController> getTopViewControllerWithinAllChildsIncludeSelf() const;
    static void setDeviceOrientation(int unused);

    /// Listens to the motion of the device, or stops.
    void setAccelerometerStatus(bool on);
    /// One sample: seconds, and the acceleration along x in g.
    void didAccelerate(double timestamp, double x);

    /// Opens the camera or the album; the view gets a PickerImageEvent. False when there is none.
    bool startImagePicker(View* requester, int type, int quality, bool isJS);

    /// Notes where touches begin and end, for the pages' horizontal swipes.
    void addPanGesture();
    void removePanGesture();

    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) override;

  private:
    kestViewController();
    void firstStart();

    bool firstStarted_ = false;
    double lastacctime_ = 0;
    float filteredaccelx_ = 0;
    int isshakebegin_ = 0;
    double lastg_ = 0;
    CGPoint beginPoint_;
    CGPoint endPoint_;
};
