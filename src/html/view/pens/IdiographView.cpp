#include "html/view/pens/IdiographView.h"

#include <cmath>

#include "html/PageAlerts.h"
#include "html/view/pens/BrushView.h"
#include "html/view/pens/PictureButton.h"
#include "os/global/ResMng.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr CGFloat ScreenMargin = 8;
constexpr int ButtonWidthDp = 45, ButtonHeightDp = 28, GapDp = 8;
}  // namespace

IdiographView::IdiographView(const CGRect& frame, int penSize, const std::shared_ptr<UIImage>& earlier)
    : UIView(frame),
      surface_(std::make_shared<UIView>()),
      sourceImage_(std::make_shared<UIImageView>()),
      brushView_(std::make_shared<BrushView>(CGRect(), penSize)) {
    setBackgroundColor(UIColor::colorWithWhite(0, 0.5));
    setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    setEarlier(earlier);
    sourceImage_->setContentMode(UIViewContentMode::ScaleToFill);
    clearButton_ = makePictureButton("handsign_delete.png", "", this, [this] {
        erase();
        cleared();
    });
    confirmButton_ = makePictureButton("handsign_ok.png", "", this, [this] {
        const auto kept = shared_from_this();
        confirmed(addImage());
    });
    surface_->setClipsToBounds(true);
    surface_->addSubview(sourceImage_);
    surface_->addSubview(brushView_);
    surface_->addSubview(clearButton_);
    surface_->addSubview(confirmButton_);
    addSubview(surface_);
    setNeedsLayout();
}

void IdiographView::erase() {
    brushView_->erase();
    setEarlier(nullptr);
}

void IdiographView::setEarlier(const std::shared_ptr<UIImage>& earlier) {
    sourceImage_->setImage(brushView_->isDrawImage() ? nullptr : earlier);
}

void IdiographView::layoutSubviews() {
    const CGSize room = bounds().size;
    const CGFloat side = std::min(room.width, room.height) - 2 * ScreenMargin;
    surface_->setFrame(
        {std::floor((room.width - side) / 2), std::floor((room.height - side) / 2), side, side});

    const CGFloat gap = Utils::getPixelByDp(GapDp), width = Utils::getPixelByDp(ButtonWidthDp),
                  height = Utils::getPixelByDp(ButtonHeightDp);
    // The buttons take the touches of the gaps around their pictures too.
    const CGRect confirm = CGRect(side - width - gap, side - height - gap, width, height).inset(-gap, 0);
    confirmButton_->setFrame(confirm);
    clearButton_->setFrame(confirm.offset(-confirm.size.width, 0));
    brushView_->setFrame({gap, gap, side - 2 * gap, side - height - 2 * gap});
    sourceImage_->setFrame(brushView_->frame());
}

void IdiographView::touchesEnded(const UITouchSet& touches, UIEvent&) {
    const UITouch& touch = *touches.front();
    // The second tap of a double tap on the field would close what the first has opened.
    if (touch.tapCount() > 1 || surface_->frame().contains(touch.locationInView(this))) return;
    if (!brushView_->isDrawImage()) return leave();
    Utils::askOverPage(ResMng::getResVal("pens.signaturelost"), [pad = WeakRef<IdiographView>(this)] {
        if (pad) pad->leave();
    });
}

void IdiographView::leave() {
    left();
    removeFromSuperview();
}

/// Both at the size of the surface: the earlier signature may have been saved narrower.
std::shared_ptr<UIImage> IdiographView::addImage() const {
    const auto earlier = sourceImage_->image();
    if (!earlier && !brushView_->isDrawImage()) return nullptr;
    CGBitmapContext both(brushView_->imageSize());
    const CGRect all({}, both.size());
    if (earlier) both.drawImage(*earlier, all);
    if (const auto strokes = brushView_->getBrushImage()) both.drawImage(*strokes, all);
    return both.makeImage();
}
