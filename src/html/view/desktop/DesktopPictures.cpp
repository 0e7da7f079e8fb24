#include "html/view/desktop/DesktopPictures.h"

#include <algorithm>

#include "html/view/core/View.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Paths.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

std::shared_ptr<UIImage> DesktopPictures::ofApp(const ServiceInfo& app, const JRef<String*>& path,
                                                const char* bundleName) {
    const JRef<ImageExt*> own =
        isEmpty(path) ? nullptr : ImageExt::LoadImageFromFile(Utils::getAppStoreFilePath(app.appId, path));
    return own ? own->getImage() : UIImage::imageNamed(bundleName);
}

void DesktopPictures::draw(CGContext& context, const char* bundleName, const CGRect& rect) {
    if (const auto picture = UIImage::imageNamed(bundleName)) context.drawImage(*picture, rect);
}

void DesktopPictures::drawFitted(CGContext& context, const std::shared_ptr<UIImage>& picture,
                                 const CGRect& rect) {
    if (!picture) return;
    const CGSize own = picture->size();
    const CGFloat scale = std::min(rect.size.width / own.width, rect.size.height / own.height);
    const CGSize size{own.width * scale, own.height * scale};
    context.drawImage(*picture,
                      {{rect.center().x - size.width / 2, rect.center().y - size.height / 2}, size});
}

void DesktopPictures::drawPlate(CGContext& context, const char* bundleName, const CGRect& rect) {
    constexpr int corner = Palette::CardRadius + 2;
    if (const auto picture = UIImage::imageNamed(bundleName))
        context.drawImage(*View::getPoint9ImageWithOriImage(picture, {corner, corner, corner, corner}), rect);
}
