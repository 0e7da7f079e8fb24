// Pictures of any size, to be shown: only what is drawn of them is read, at the size that it is drawn in, and
// a photo beside the window. Whoever asks such a picture for all its pixels has them read at once.
#pragma once

#include "platform/graphics/UIImage.h"

namespace ShownImage {

/// None when there is no picture. With its bytes held it stays itself whatever becomes of the file.
std::shared_ptr<UIImage> ofFile(const std::string& path, bool holdsBytes = false);
/// Of one that nobody writes to, but that may be removed while the picture is shown.
std::shared_ptr<UIImage> ofLastingFile(const std::string& path);
std::shared_ptr<UIImage> ofData(const NSData& data);
/// The bytes that any picture holds, besides what is shown of it.
int64_t memoryOf(const UIImage& image);

}  // namespace ShownImage
