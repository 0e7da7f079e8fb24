// The photos of a collection over the whole screen, one at a time, with a bar that counts them and deletes.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "html/view/capture/photos/PhotoScreens.h"

class PhotoPager;

class ShowPhotoViewController : public DeviceViewController, public PhotoScreen {
  public:
    void viewDidLoad() override;
    void viewWillDisappear(bool animated) override;
    void leftBarButtonItemDown() override { back(); }
    void rightBarButtonItemDown() override { deletePhoto(); }

  private:
    void showPhoto(int index);
    void showTitle();
    void deletePhoto();
    void back();

    std::shared_ptr<PhotoPager> pager_;
    bool wasStatusBarHidden_ = false;
};
