#include "platform/controls/UIImageView.h"

#include <QBuffer>
#include <QImageReader>

#include "platform/graphics/CGContext.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSTimer.h"

namespace {

constexpr int64_t MostMemory = 256 << 20;  // of all frames

/// Where a picture of that size stands in the bounds.
CGRect placePicture(CGSize picture, const CGRect& bounds, UIViewContentMode mode) {
    if (mode == UIViewContentMode::ScaleToFill || picture.width <= 0 || picture.height <= 0) return bounds;
    CGSize size = picture;
    if (mode == UIViewContentMode::ScaleAspectFit || mode == UIViewContentMode::ScaleAspectFill) {
        const CGFloat across = bounds.size.width / picture.width, down = bounds.size.height / picture.height;
        const CGFloat scale =
            mode == UIViewContentMode::ScaleAspectFit ? std::min(across, down) : std::max(across, down);
        size = {picture.width * scale, picture.height * scale};
    }
    if (mode == UIViewContentMode::TopLeft) return {bounds.origin, size};
    return {bounds.center().x - size.width / 2, bounds.center().y - size.height / 2, size.width, size.height};
}

}  // namespace

UIImageView::UIImageView(const CGRect& frame) : UIView(frame) {
    setUserInteractionEnabled(false);
}

UIImageView::UIImageView(const std::shared_ptr<UIImage>& image)
    : UIImageView(image ? CGRect({}, image->size()) : CGRect()) {
    image_ = image;
}

UIImageView::~UIImageView() {
    if (timer_) timer_->invalidate();
}

void UIImageView::setImage(const std::shared_ptr<UIImage>& image) {
    if (image == image_) return;
    image_ = image;
    setNeedsDisplay();
}
void UIImageView::setHighlightedImage(const std::shared_ptr<UIImage>& image) {
    highlightedImage_ = image;
    setNeedsDisplay();
}
void UIImageView::setHighlighted(bool highlighted) {
    if (highlighted == highlighted_) return;
    highlighted_ = highlighted;
    setNeedsDisplay();
}

bool UIImageView::setAnimatedImageData(const NSData& gif) {
    QByteArray bytes = QByteArray::fromRawData(gif.bytes(), static_cast<qsizetype>(gif.length()));
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer, "gif");
    std::vector<Frame> frames;
    int64_t memory = 0;
    for (QImage picture; memory < MostMemory && reader.read(&picture); memory += picture.sizeInBytes())
        frames.push_back({fromQt(picture), std::max(20, reader.nextImageDelay()) / 1000.0});
    if (frames.empty()) return false;
    stopAnimating();
    setImage(frames.front().image);
    if (frames.size() == 1) return false;
    frames_ = std::move(frames);
    startAnimating();
    return true;
}

void UIImageView::startAnimating() {
    if (frames_.empty() || animating_) return;
    animating_ = true;
    frame_ = 0;
    showNextFrame();
}

void UIImageView::stopAnimating() {
    animating_ = false;
    if (timer_) timer_->invalidate();
    timer_.reset();
    setNeedsDisplay();
}

void UIImageView::showNextFrame() {
    if (timer_) timer_->invalidate();
    timer_.reset();
    if (!animating_ || !window()) return;
    setNeedsDisplay();
    timer_ = NSTimer::scheduledTimerWithTimeInterval(
        frames_[frame_].seconds, this,
        [this](NSTimer&) {
            frame_ = (frame_ + 1) % frames_.size();
            showNextFrame();
        },
        false);
}

void UIImageView::didMoveToWindow() {
    if (animating_) showNextFrame();
}

CGSize UIImageView::sizeThatFits(CGSize) const {
    return image_ ? image_->size() : CGSize();
}

void UIImageView::drawRect(const CGRect&, CGContext& context) {
    const std::shared_ptr<UIImage> image = highlighted_ && highlightedImage_ ? highlightedImage_
                                           : animating_                      ? frames_[frame_].image
                                                                             : image_;
    if (image) context.drawImage(*image, placePicture(image->size(), bounds(), contentMode()));
}
