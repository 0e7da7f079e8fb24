#include "view/window/PagePicture.h"

#include "platform/animation/ViewAnimator.h"
#include "platform/controls/UIImageView.h"
#include "view/progress/ProgressManager.h"

namespace {
constexpr int PictureTag = 1789;
}

std::shared_ptr<UIView> PagePicture::put(UIView& into, UIView& shown) {
    remove(into);
    const ViewAnimator::AtRest atRest;  // a menu whose option opens the new page
    auto picture = std::make_shared<UIImageView>(CGRect({0, 0}, shown.bounds().size));
    // What runs may end before the picture goes.
    ProgressManager::getInstance()->setHidden(true);
    picture->setImage(shown.snapshotImage());
    ProgressManager::getInstance()->setHidden(false);
    picture->setTag(PictureTag);
    into.insertSubview(picture, 0);
    return picture;
}

void PagePicture::pass(UIView& from, UIView& to) {
    if (const auto picture = from.viewWithTag(PictureTag)) to.insertSubview(picture, 0);
}

void PagePicture::remove(UIView& screen) {
    if (const auto picture = screen.viewWithTag(PictureTag)) picture->removeFromSuperview();
}
