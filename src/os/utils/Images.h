// Pictures scaled, cut, saved and found by kind of file.
#pragma once

#include <memory>
#include <string>

#include "os/image/ImageExt.h"

class UIImage;

namespace Utils {

/// With one side 0 the picture's proportions give it; with both or neither the picture keeps its size.
std::shared_ptr<UIImage> imageZoom(const std::shared_ptr<UIImage>& image, int width, int height);
/// The side that is given as 0; 0 when none or both are.
int zoomImage(const JRef<ImageExt*>& image, int width, int height);
/// Fills the size, cutting off what is over.
std::shared_ptr<UIImage> scaleImageForSize(const std::shared_ptr<UIImage>& image, CGSize size);
/// Made smaller, if need be, until its PNG or JPEG has no more than this many bytes.
std::shared_ptr<UIImage> scaleImageBySize(const std::shared_ptr<UIImage>& image, bool asPng, int maxBytes);
/// As JPEG; false when the file exists or can't be written.
bool saveImageToPath(const std::shared_ptr<UIImage>& image, const std::string& path, float quality);

/// The bundle picture for a kind of file ("bundle:common_doc.png"). The flag has no effect.
JRef<String*> getIcoName(const char* extension, bool unused = false);
/// Up to four picture names, separated by commas: normal, selected, disabled, selected and disabled.
void processOverLayImage(const JRef<String*>& text, JRef<String*>& normal, JRef<String*>& selected,
                         JRef<String*>& disabled, JRef<String*>& selectedDisabled);

}  // namespace Utils
