#include "view/PagePicture.h"

#include "platform/controls/UIImageView.h"

namespace {
constexpr int PictureTag = 1789;
}

void PagePicture::put(UIView& into, UIView& shown) {
    auto picture = std::make_shared<UIImageView>(CGRect({0, 0}, shown.bounds().size));
    picture->setImage(shown.snapshotImage());
    picture->setTag(PictureTag);
    into.insertSubview(picture, 0);
}

void PagePicture::remove(UIView& screen) {
    if (const auto picture = screen.viewWithTag(PictureTag)) picture->removeFromSuperview();
}

void PagePicture::fit(UIView& screen) {
    const auto picture = screen.viewWithTag(PictureTag);
    if (!picture) return;
    const CGSize size = screen.bounds().size, own = picture->bounds().size;
    const bool isTurned = (own.width > own.height) != (size.width > size.height);
    picture->setTransform(isTurned ? CGAffineTransform::rotation(1.5707964) : CGAffineTransform());
    picture->setCenter({size.width / 2, size.height / 2});
}
