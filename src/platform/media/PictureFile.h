// Photos are far larger than any place that shows them: these are decoded at the size that is needed.
#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "platform/base/NSData.h"
#include "platform/views/UIView.h"

class NSOperation;

namespace PictureFile {

enum class Fit {
    Inside,  // all of the picture is seen
    Cover    // all of the box is covered
};

/// Upright and in its proportions, made smaller for a box in points but never larger. None when the file is
/// no picture. Any thread.
std::shared_ptr<UIImage> read(const std::string& path, CGSize box, Fit fit = Fit::Inside,
                              CGFloat pixelsOfPoint = 1);
/// The same beside the window. The answer comes on the main thread, unless the operation is cancelled.
std::shared_ptr<NSOperation> readLater(const std::string& path, CGSize box, Fit fit, CGFloat pixelsOfPoint,
                                       std::function<void(const std::shared_ptr<UIImage>&)> answer);
/// By the extension alone: opening thousands of files would keep the user waiting.
bool isPictureName(const std::filesystem::path& file);
/// By its first bytes alone.
bool isPicture(const NSData& data);
/// False for a JPEG, PNG or WebP without its end: a server sends that while somebody still copies the file
/// there.
bool isWhole(const NSData& data);

}  // namespace PictureFile

/// Shows a picture file in its middle. The file is read beside the window when the view is first drawn, and
/// again after a change of size.
class PictureFileView : public UIView {
  public:
    explicit PictureFileView(PictureFile::Fit fit) : fit_(fit) {}
    ~PictureFileView() override;

    const std::string& path() const { return path_; }
    /// Empty: nothing.
    void setPath(const std::string& path);
    /// None until the file has been read.
    const std::shared_ptr<UIImage>& image() const { return image_; }

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void startReading();
    void stopReading();

    const PictureFile::Fit fit_;
    std::string path_;
    CGSize readFor_;  // the size of the view for which the file is read
    std::shared_ptr<UIImage> image_;
    std::shared_ptr<NSOperation> reading_;
};
