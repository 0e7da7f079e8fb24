// What the camera screen shows: the live picture with a counter and the change of camera over it, and a panel
// with the last photo, the shutter and "Done". The panel lies at the bottom, or at the right of a wide
// screen.
#pragma once

#include "platform/views/UIView.h"

class ActionButton;
class PictureFileView;
class UIButton;
class UILabel;

class CameraControls : public UIView {
  public:
    CameraControls();

    /// The path is empty while there is no photo.
    void show(const std::string& counter, const std::string& lastPath);
    void layoutSubviews() override;

    const std::shared_ptr<UIView> preview;
    const std::shared_ptr<UIButton> lastPhoto, shutter, switchButton;
    const std::shared_ptr<ActionButton> done;

  private:
    const std::shared_ptr<UILabel> counter_;
    const std::shared_ptr<PictureFileView> lastPicture_;
};
