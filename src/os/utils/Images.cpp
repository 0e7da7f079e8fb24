#include "os/utils/Images.h"

#include <cmath>

#include "os/base/Logger.h"
#include "os/graphics/Graphics.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Files.h"
#include "os/utils/Text.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

std::shared_ptr<UIImage> Utils::imageZoom(const std::shared_ptr<UIImage>& image, int width, int height) {
    if (!image) return nullptr;
    int w = static_cast<int>(image->size().width), h = static_cast<int>(image->size().height);
    if (width > 0 && height == 0)
        h = h * width / std::max(w, 1), w = width;
    else if (height > 0 && width == 0)
        w = w * height / std::max(h, 1), h = height;
    return image->imageByScalingToSize({double(std::max(w, 1)), double(std::max(h, 1))});
}

int Utils::zoomImage(const JRef<ImageExt*>& image, int width, int height) {
    const int w = image ? image->getWidth() : 0, h = image ? image->getHeight() : 0;
    if (w <= 0 || h <= 0 || (width > 0) == (height > 0)) return 0;
    return width > 0 ? width * h / w : height * w / h;
}

std::shared_ptr<UIImage> Utils::scaleImageForSize(const std::shared_ptr<UIImage>& image, CGSize size) {
    if (!image) return nullptr;
    const CGSize own = image->size();
    const CGFloat across = size.width / own.width, down = size.height / own.height,
                  factor = std::max(across, down);
    const CGRect all((size.width - own.width * factor) / 2, (size.height - own.height * factor) / 2,
                     own.width * factor, own.height * factor);
    CGBitmapContext context(size);
    image->drawInRect(context, all);
    auto result = context.makeImage();
    if (!result) KEST_LOG(LogWarn, "could not scale image");
    return result;
}

std::shared_ptr<UIImage> Utils::scaleImageBySize(const std::shared_ptr<UIImage>& image, bool asPng,
                                                 int maxBytes) {
    if (!image || maxBytes <= 0) return nullptr;
    const auto encoded = [asPng](const UIImage& picture, double quality) {
        return asPng ? picture.pngData() : picture.jpegData(quality);
    };
    const auto fits = [maxBytes](const NSData& data) {
        return data && data.length() <= static_cast<size_t>(maxBytes);
    };
    std::shared_ptr<UIImage> smaller = image;
    NSData data = encoded(*image, 1);
    if (!data) return nullptr;
    if (fits(data)) return image;
    for (;;) {
        const double factor = std::min(0.95, std::sqrt(double(maxBytes) / double(data.length())));
        const CGSize size{std::round(smaller->size().width * factor),
                          std::round(smaller->size().height * factor)};
        if (size.width < 1 || size.height < 1) return nullptr;
        smaller = scaleImageForSize(image, size);
        if (!smaller) return nullptr;
        data = encoded(*smaller, 1);
        if (fits(data)) return UIImage::imageWithData(data);
        if (asPng || !fits(encoded(*smaller, 0))) continue;
        double good = 0, bad = 1;  // the best quality that fits
        for (int step = 0; step < 6; ++step) {
            const double quality = (good + bad) / 2;
            (fits(encoded(*smaller, quality)) ? good : bad) = quality;
        }
        return UIImage::imageWithData(encoded(*smaller, good));
    }
}

bool Utils::saveImageToPath(const std::shared_ptr<UIImage>& image, const std::string& path, float quality) {
    return !isFileExist(newString(path)) && Graphics::UIImageToFileByJPEG(image, path.c_str(), quality);
}

JRef<String*> Utils::getIcoName(const char* extension, bool) {
    if (!extension) return newString("bundle:other.png");
    const std::string name = newString(extension)->toLowerCase()->str();
    if (name == "up") return newString("bundle:filebrowser_up.png");
    std::string kind(getFileKind(name));
    if (kind == "xls") kind = "excel";
    if (kind.empty()) kind = name == "folder" || name == "dir" ? "dir" : "unkown";
    return newString("bundle:common_" + kind + ".png");
}

void Utils::processOverLayImage(const JRef<String*>& text, JRef<String*>& normal, JRef<String*>& selected,
                                JRef<String*>& disabled, JRef<String*>& selectedDisabled) {
    JRef<String*>* const outputs[] = {&normal, &selected, &disabled, &selectedDisabled};
    const JRef<ArrayList*> parts = text ? splitStr(text, ",") : JRef<ArrayList*>(new ArrayList());
    for (int i = 0; i < 4; ++i) *outputs[i] = newString(cText(JRef<String*>(parts->at<String*>(i))))->trim();
}
