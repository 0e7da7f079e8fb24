// The finder of the camera: the live picture with a shutter and a way out.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/base/NSData.h"
#include "platform/device/NSFileManager.h"
#include "platform/views/UIView.h"

class Camera;
class UIAlertView;
class UIButton;
class UIImageView;

class CameraPanel : public UIView {
  public:
    /// Takes a picture, or with `films` a movie that the shutter starts and ends.
    CameraPanel(const CGRect& frame, std::shared_ptr<Camera> camera, bool films, int quality);
    ~CameraPanel() override;

    /// A JPEG, the path of a movie, or neither when the user gave up.
    void setOnEnd(std::function<void(const NSData& jpeg, const std::string& movie)> end) {
        end_ = std::move(end);
    }
    void start();
    void stop();
    std::string moviesFolder = NSFileManager::temporaryFolder();

  private:
    void shoot();
    /// Asks first while a movie would be lost.
    void cancel();
    /// The user may try again.
    void tellLost();
    void end(const NSData& jpeg, const std::string& movie);
    std::shared_ptr<Camera> camera_;
    std::shared_ptr<UIImageView> finder_;
    std::shared_ptr<UIButton> shutter_;
    std::shared_ptr<UIAlertView> question_;
    std::function<void(const NSData&, const std::string&)> end_;
    std::string movie_;  // being recorded
    bool films_;
    int quality_;
};
