// The camera for the client's own photo screen: its live picture in a view, the change between back and
// front, and still pictures. Without a camera every call does nothing.
#pragma once

#include <memory>

#include "platform/device/UIApplication.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/Camera.h"

class UIImageView;
class UIView;

class AVHelperDelegate {
  public:
    /// Once for each request, on the main thread; none when the camera gave no picture.
    virtual void didFinishedCapture(const std::shared_ptr<UIImage>& image) = 0;

  protected:
    ~AVHelperDelegate() = default;
};

class CameraImageHelper : public Weakable {
  public:
    CameraImageHelper();
    ~CameraImageHelper();

    void setDelegate(WeakRef<AVHelperDelegate> delegate) { delegate_ = delegate; }
    /// The live picture fills the view, below what is in it.
    void embedPreviewInView(UIView& view);
    /// Says which way of holding the camera is upright from now on.
    void changePreviewOrientation(UIInterfaceOrientation orientation);
    UIImageOrientation g_orientation() const { return orientation_; }

    bool isUseFront() const { return isUseFront_; }
    /// The camera in use stays when the device lacks the other one.
    void useFrontCamera();
    void switchCamera();
    void startRunning();
    void stopRunning();

    void CaptureStillImage() { CaptureStillImageWithUIImageOrientation(orientation_); }
    /// The picture is turned as far as this orientation lies from the upright one.
    void CaptureStillImageWithUIImageOrientation(UIImageOrientation orientation);
    /// The last picture taken.
    const std::shared_ptr<UIImage>& image() const { return image_; }

  private:
    void use(const std::shared_ptr<Camera>& camera);
    void giveImg2Delegate(const std::shared_ptr<UIImage>& image);

    std::shared_ptr<Camera> camera_;
    std::shared_ptr<UIImageView> preview_;
    std::shared_ptr<UIImage> image_;
    WeakRef<AVHelperDelegate> delegate_;
    UIImageOrientation orientation_ = UIImageOrientationUp;
    bool isUseFront_ = false;
    bool isRunning_ = false;
};
