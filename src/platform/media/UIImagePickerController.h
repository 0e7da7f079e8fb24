// The screen on which the user takes a picture or movie, or chooses a picture of the album.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/screens/UIViewController.h"

class CameraPanel;
class PhotoGrid;
class UIImage;

enum UIImagePickerControllerSourceType {
    UIImagePickerControllerSourceTypePhotoLibrary = 0,
    UIImagePickerControllerSourceTypeCamera = 1,
    UIImagePickerControllerSourceTypeSavedPhotosAlbum = 2
};

enum UIImagePickerControllerQualityType {
    UIImagePickerControllerQualityTypeHigh = 0,
    UIImagePickerControllerQualityTypeMedium = 1,
    UIImagePickerControllerQualityTypeLow = 2
};

inline constexpr const char* kUTTypeImage = "public.image";
inline constexpr const char* kUTTypeMovie = "public.movie";

struct PickedMedia {
    std::shared_ptr<UIImage> image;  // of a picture
    std::string path;                // of a chosen picture; of a movie, which the receiver moves or removes
};

class UIImagePickerController : public UIViewController {
  public:
    static bool isSourceTypeAvailable(UIImagePickerControllerSourceType source);

    UIImagePickerController();
    ~UIImagePickerController() override;

    void setSourceType(UIImagePickerControllerSourceType source) { source_ = source; }
    /// Pictures unless set.
    void setMediaTypes(const std::vector<std::string>& types) { mediaTypes_ = types; }
    void setVideoQuality(UIImagePickerControllerQualityType quality) { quality_ = quality; }
    /// Where movies are recorded; the machine's folder for temporary files unless set.
    void setMoviesFolder(const std::string& folder) { moviesFolder_ = folder; }
    /// Called once, with none when the user gave up. Whoever presented the screen dismisses it.
    void setFinished(std::function<void(const std::optional<PickedMedia>&)> finished) {
        finished_ = std::move(finished);
    }

    void viewDidLoad() override;
    void viewDidAppear(bool animated) override;
    void viewWillDisappear(bool animated) override;

  protected:
    /// The base ends with that picture.
    virtual void photoTapped(const std::string& path);
    /// A strip below the album's photos, as high as it is made; the base has none.
    virtual std::shared_ptr<UIView> makeAlbumFooter() { return nullptr; }
    /// Whether the photo of the album has a tick; the base marks none.
    virtual bool isChosen(const std::string& /*path*/) const { return false; }
    void updateMarks();
    /// For a file of the album that turns out to be no picture.
    void tellUnreadable();
    void end(const std::optional<PickedMedia>& media);

  private:
    std::shared_ptr<UIView> makeCameraPanel();
    std::shared_ptr<UIView> makeAlbumPanel();

    UIImagePickerControllerSourceType source_ = UIImagePickerControllerSourceTypePhotoLibrary;
    std::vector<std::string> mediaTypes_{kUTTypeImage};
    UIImagePickerControllerQualityType quality_ = UIImagePickerControllerQualityTypeMedium;
    std::string moviesFolder_;
    std::function<void(const std::optional<PickedMedia>&)> finished_;
    std::shared_ptr<CameraPanel> camera_;
    std::shared_ptr<PhotoGrid> photos_;
};
