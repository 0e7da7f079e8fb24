#include "os/image/ImageExt.h"

#include <algorithm>

#include "os/base/ByteBuffer.h"
#include "os/image/ImageManager.h"
#include "os/utils/Text.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/ShownImage.h"

namespace {

constexpr std::string_view BundlePrefix = "bundle:";

/// Pictures without a density of their own are made for the screen's pixels.
CGFloat pixelsOfPoint(const UIImage& image) {
    return image.scale() > 1 || !Utils::isCurrentVersionValid(4) ? 1 : UIScreen::mainScreen().scale();
}

}  // namespace

ImageExt::ImageExt(const std::shared_ptr<UIImage>& image) : image_(image) {}
ImageExt::~ImageExt() {
    ImageManager::getInstance()->ReleaseImage(image_);
}

JRef<ImageExt*> ImageExt::LoadImageFromUIImage(const std::shared_ptr<UIImage>& image) {
    return image ? new ImageExt(image) : nullptr;
}
JRef<ImageExt*> ImageExt::LoadImageFromBundle(const std::string& name) {
    return LoadImageFromUIImage(UIImage::imageNamed(name));
}
JRef<ImageExt*> ImageExt::LoadImageFromFile(const JRef<String*>& path) {
    if (path && path->str().starts_with(BundlePrefix)) {
        return LoadImageFromBundle(path->str().substr(BundlePrefix.size()));
    }
    return LoadImageFromUIImage(ImageManager::getInstance()->CreateImageFromFile(path));
}
JRef<ImageExt*> ImageExt::LoadImageFromFile(const char* path) {
    return LoadImageFromFile(newString(path));
}
JRef<ImageExt*> ImageExt::LoadImageFromData(const JRef<ByteStream*>& data) {
    if (!data) return nullptr;
    return LoadImageFromNSData(NSData(std::string(data->c_str(), static_cast<size_t>(data->getLength()))));
}
JRef<ImageExt*> ImageExt::LoadImageFromData(const JRef<ByteBuffer*>& data) {
    if (!data) return nullptr;
    return LoadImageFromNSData(NSData(std::string(data->getBuf(), static_cast<size_t>(data->length()))));
}
JRef<ImageExt*> ImageExt::LoadImageFromNSData(const NSData& data) {
    return LoadImageFromUIImage(ShownImage::ofData(data));
}

int ImageExt::getWidth(bool inPoints) const {
    return image_ ? static_cast<int>(image_->size().width / (inPoints ? pixelsOfPoint(*image_) : 1)) : 0;
}
int ImageExt::getHeight(bool inPoints) const {
    if (!image_) return 0;
    return std::max(1, static_cast<int>(image_->size().height / (inPoints ? pixelsOfPoint(*image_) : 1)));
}
JRef<SizeExt*> ImageExt::getSize() const {
    return new SizeExt(getWidth(), getHeight());
}

void ImageExt::draw(CGContext* context, const RectExt& to, const RectExt* from) const {
    if (!image_ || !context) return;
    const CGFloat alpha = alpha_ / 100.0;
    if (!from) return image_->drawInRect(*context, to.GetCGRect(), alpha);
    if (from->x < 0 || from->y < 0 || from->x + from->width > getWidth() ||
        from->y + from->height > getHeight())
        return;
    const CGFloat scale = pixelsOfPoint(*image_);
    const CGRect part(from->x * scale, from->y * scale, from->width * scale, from->height * scale);
    context->drawImagePart(*image_, part, to.GetCGRect(), alpha);
}
