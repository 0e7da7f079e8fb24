// The camera that adds photos to a collection, one for each tap on its shutter, until the user is done.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "html/view/capture/photos/PhotoScreens.h"
#include "platform/media/CameraImageHelper.h"

class CameraControls;

class CustomImagePickerViewController : public DeviceViewController,
                                        public PhotoScreen,
                                        public AVHelperDelegate {
  public:
    void viewDidLoad() override;
    void viewWillAppear(bool animated) override;
    void viewWillDisappear(bool animated) override;
    void willRotateToInterfaceOrientation(UIInterfaceOrientation to, double duration) override;
    /// Turns the buttons of the panel as the device is held, for a host that keeps the screen itself upright.
    void rotateCameraView();

  private:
    void takeCamera();
    void didFinishedCapture(const std::shared_ptr<UIImage>& image) override;
    void previewImage();
    void doConfirm();
    void showPhotos();

    std::unique_ptr<CameraImageHelper> camera_;
    std::shared_ptr<CameraControls> controls_;
    bool isCapturing_ = false;
    bool isDone_ = false;  // the user, but perhaps not the camera
};
