// The device's cameras: live pictures, still pictures and movies. Without one, every request answers so.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/base/NSData.h"
#include "platform/base/WeakRef.h"

class UIImage;

enum class CameraPosition { Default = 0, Back = 1, Front = 2 };

class Camera : public Weakable {
  public:
    static bool isAvailable(CameraPosition position = CameraPosition::Default);
    /// None when there is no such camera.
    static std::shared_ptr<Camera> open(CameraPosition position = CameraPosition::Default);
    /// A camera that sees nothing but this picture; none: the machine's own cameras again. For tests.
    static void setTestPicture(const std::shared_ptr<UIImage>& picture);
    /// A device without any camera, whatever the machine has. For tests.
    static void setMissing(bool missing);

    virtual ~Camera() = default;
    /// Each new picture, upright, on the main thread, from start() to stop().
    void setOnFrame(std::function<void(const std::shared_ptr<UIImage>&)> frame) {
        onFrame_ = std::move(frame);
    }
    virtual void start() = 0;
    virtual void stop() = 0;

    /// Answers whether the light beside this camera burns now: never where there is none.
    virtual bool switchTorch(bool on) = 0;

    /// JPEG, or nil when it failed.
    using Picture = std::function<void(const NSData& jpeg)>;
    virtual void takePicture(Picture done) = 0;

    /// Quality as in UIImagePickerControllerQualityType. False when it can't be recorded.
    virtual bool startRecording(const std::string& path, int quality) = 0;
    /// The answer comes once the file is complete.
    virtual void stopRecording(std::function<void(bool written)> done) = 0;

  protected:
    std::function<void(const std::shared_ptr<UIImage>&)> onFrame_;
};
