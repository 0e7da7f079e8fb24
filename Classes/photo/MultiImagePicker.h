// The album, in which each tap adds a photo to a collection until the user is done.
#pragma once

#include "html/view/capture/photos/PhotoScreens.h"
#include "platform/media/UIImagePickerController.h"

class ChosenPhotosPanel;

class MultiImagePicker : public UIImagePickerController, public PhotoScreen {
  public:
    MultiImagePicker();

  private:
    std::shared_ptr<UIView> makeAlbumFooter() override;
    void photoTapped(const std::string& path) override;
    bool isChosen(const std::string& path) const override;
    void close(bool isConfirmed);

    std::shared_ptr<ChosenPhotosPanel> panel_;
};
