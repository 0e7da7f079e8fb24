#include "html/view/files/BrowseView.h"

#include <algorithm>
#include <cmath>

#include "html/view/browser/HtmlViewDelegate.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UITextView.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSURL.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSTimer.h"
#include "platform/views/CALayer.h"
#include "platform/views/Display.h"

namespace {
constexpr CGFloat largestZoom = 4;  // more where the picture has more pixels
constexpr CGFloat tapDistance = 5;
constexpr double captionTime = 5, turnTime = 0.3;
}  // namespace

BrowseView::BrowseView(const CGRect& frame)
    : UIControl(frame),
      scroller_(std::make_shared<UIScrollView>(CGRect({}, frame.size))),
      picture_(std::make_shared<UIImageView>()),
      layer_(std::make_shared<SignView>(*this)) {
    setClipsToBounds(true);
    picture_->addSubview(layer_);
    scroller_->addSubview(picture_);
    scroller_->setDelegate(this);
    addSubview(scroller_);
}

BrowseView::BrowseView(const CGRect& frame, const std::shared_ptr<UIImage>& image) : BrowseView(frame) {
    SetImage(image);
}
BrowseView::BrowseView(const CGRect& frame, const std::string& text) : BrowseView(frame) {
    setContent(text);
}
BrowseView::BrowseView(const CGRect& frame, const NSURLRequest& request) : BrowseView(frame) {
    setRequest(request);
}

// ---- Content

void BrowseView::showInstead(const std::shared_ptr<UIView>& view) {
    if (other_) other_->removeFromSuperview();
    other_ = view;
    scroller_->setHidden(view != nullptr);
    if (view) insertSubview(view, 0);
}

void BrowseView::SetImage(const std::shared_ptr<UIImage>& image) {
    if (other_) showInstead(nullptr);
    const auto before = picture_->image();
    if (image == before) return;
    picture_->setImage(image);
    resetBeginScale();
    const int direction = std::exchange(pageDirection_, 0);
    if (before && image && direction != 0) slideIn(before, direction == 1 ? 1 : -1);
}

void BrowseView::sharpen(const std::shared_ptr<UIImage>& image) {
    const CGSize seen = picture_->bounds().size, size = image->size();
    const CGFloat height = size.height * seen.width / size.width;
    const bool isAlike = std::abs(height - seen.height) < seen.height / 50;  // thumbnails are rounded
    if (other_ || getScale() == 1 || !isAlike) return SetImage(image);
    picture_->setImage(image);
    scroller_->setMaximumZoomScale(std::max(largestZoom, size.width / seen.width));
}

void BrowseView::setContent(const std::string& text) {
    auto page = std::dynamic_pointer_cast<UITextView>(other_);
    if (!page) {
        page = std::make_shared<UITextView>(bounds());
        page->setEditable(false);
        page->UIScrollView::setDelegate(this);
        showInstead(page);
    }
    page->setText(text);
    page->setContentOffset({});
}

void BrowseView::setRequest(const NSURLRequest& request) {
    auto page = std::dynamic_pointer_cast<UIWebView>(other_);
    if (!page) showInstead(page = std::make_shared<UIWebView>(bounds()));
    page->setDelegate(this);
    page->setLocalPagesReachNetwork(true);  // the pictures of a sheet stay on the server
    // It is made of a document that anybody may have written.
    shareSession(*page, nullptr, false);
    if (const auto url = NSURL::URLWithString(request.url)) page->confineTo(url->path());
    page->loadRequest(request);
}

bool BrowseView::webViewMayComeFrom(const std::string& origin, const std::string& url, bool) {
    return !leadsToServices(origin, url, nullptr);
}

void BrowseView::setFrame(const CGRect& frame) {
    const CGSize before = bounds().size;
    UIView::setFrame(frame);
    if (bounds().size == before) return;
    if (other_) other_->setFrame(bounds());
    scroller_->setFrame(bounds());
    resetBeginScale();
}

/// The new picture pushes the one before out of the view; side 1: from the right.
void BrowseView::slideIn(const std::shared_ptr<UIImage>& before, int side) {
    const CGRect place = bounds();
    const auto old = std::make_shared<UIImageView>(place);
    old->setImage(before);
    old->setContentMode(UIViewContentMode::ScaleAspectFit);
    insertSubviewBelow(old, scroller_.get());
    scroller_->setFrame(place.offset(side * place.size.width, 0));
    animateWithDuration(
        turnTime,
        [&] {
            scroller_->setFrame(place);
            old->setFrame(place.offset(-side * place.size.width, 0));
        },
        [old](bool) { old->removeFromSuperview(); });
}

// ---- Zoom

void BrowseView::setFillsWidth(Fill fill) {
    if (std::exchange(fill_, fill) != fill) resetBeginScale();
}

void BrowseView::resetBeginScale() {
    scroller_->setZoomScale(1);
    const auto image = picture_->image();
    const CGSize size = image ? image->size() : CGSize(), room = bounds().size;
    const CGFloat across = image ? room.width / size.width : 1;
    const bool fills = fill_ == Fill::All || (fill_ == Fill::Narrow && across >= 1);
    const CGFloat scale = fills ? across : image ? std::min({1.0, across, room.height / size.height}) : 1;
    if (const CGFloat before = picture_->bounds().size.width; before > 0) {
        const CGFloat growth = size.width * scale / before;  // the strokes stay at their place on the picture
        for (SignLine& line : lines_) {
            line.width *= growth;
            for (CGPoint& point : line.points) point = {point.x * growth, point.y * growth};
        }
    }
    picture_->setFrame({0, 0, size.width * scale, size.height * scale});
    layer_->setFrame(picture_->bounds());
    scroller_->setMaximumZoomScale(std::max(largestZoom, scale > 0 ? 1 / scale : 1));
    scroller_->setContentSize(picture_->frame().size);
    scrollViewDidZoom(*scroller_);
    changeScale(1);
    scroller_->setContentOffset({});
}

std::shared_ptr<UIView> BrowseView::viewForZoomingInScrollView(UIScrollView&) {
    return picture_;
}

void BrowseView::setCoveredFoot(CGFloat height) {
    scroller_->setContentInset({0, 0, height, 0});
    scrollViewDidZoom(*scroller_);
}

/// A picture smaller than the view stands in its middle, or as far above that as its foot needs.
void BrowseView::scrollViewDidZoom(UIScrollView&) {
    const CGSize size = picture_->frame().size, room = bounds().size;
    const CGFloat below = room.height - size.height, covered = scroller_->contentInset().bottom;
    picture_->setFrame({std::max(0.0, (room.width - size.width) / 2),
                        std::max(0.0, std::min(below / 2, below - covered)), size.width, size.height});
}

CGRect BrowseView::getImageViewFrame() const {
    if (!picture_->image() || other_) return {};
    return picture_->frame().offset(-scroller_->contentOffset().x, -scroller_->contentOffset().y);
}

void BrowseView::setSignViewFrame(const CGRect& frame) {
    layer_->setFrame(picture_->convertRectFromView(frame, this));
}

void BrowseView::resetSignView() {
    resetBeginScale();
    const CGFloat width = picture_->bounds().size.width;
    if (originFrame_.isEmpty() || width <= 0) return;
    changeScale(originFrame_.size.width / width);
    scroller_->setContentOffset(
        {std::max(0.0, -originFrame_.origin.x), std::max(0.0, -originFrame_.origin.y)});
}

// ---- Pen

void BrowseView::setSignMode(bool on) {
    signs_ = on;
    wholeWay_ = on ? Display::main().followWholeWay() : nullptr;
    // A page that still runs on would take the first stroke for a touch that stops it.
    if (on) scroller_->setContentOffset(scroller_->restingOffset());
    scroller_->setScrollEnabled(!on);
    // A white page on white ground would hide where it ends.
    picture_->layer()->setBorderColor(UIColor::lightGrayColor());
    picture_->layer()->setBorderWidth(on ? 1 : 0);
}

bool BrowseView::hasStrokes() const {
    const CGRect page = picture_->bounds();
    return std::ranges::any_of(lines_, [&page](const SignLine& line) {
        return std::ranges::any_of(line.points, [&page](CGPoint point) { return page.contains(point); });
    });
}

void BrowseView::clear(const UIColor& color) {
    lines_.clear();
    savedLines_ = 0;
    writes_ = false;
    layer_->setBackgroundColor(color);
    layer_->setNeedsDisplay();
}

void BrowseView::drawWithScale(CGContext& context, CGFloat scale) const {
    for (const SignLine& line : lines_) {
        context.setStrokeColor(line.color);
        drawLinesWithPoints(context, line.points, scale, line.width);
    }
}

void BrowseView::drawLinesWithPoints(CGContext& context, const std::vector<CGPoint>& points, CGFloat scale,
                                     CGFloat penSize) {
    if (points.size() < 2) return;
    CGPath path;
    path.moveTo({points[0].x * scale, points[0].y * scale});
    for (const CGPoint& point : points) path.lineTo({point.x * scale, point.y * scale});
    context.setLineWidth(penSize * scale);
    context.setLineCap(CGLineCapRound);
    context.setLineJoin(CGLineJoinRound);
    context.strokePath(path);
}

bool BrowseView::saveToFile(const std::string& path) {
    const auto image = picture_->image();
    const CGFloat width = picture_->bounds().size.width;
    if (!image || width <= 0) return false;
    const CGSize pixels{static_cast<CGFloat>(image->pixelWidth()),
                        static_cast<CGFloat>(image->pixelHeight())};
    CGBitmapContext page(pixels);
    image->drawInRect(page, {{}, pixels});
    drawWithScale(page, pixels.width / width);
    if (!NSFileManager::writeFile(path, page.makeImage()->pngData().view())) return false;
    savedLines_ = lines_.size();
    return true;
}

// ---- Touches. What the scroller takes away for itself comes back here at the end of its drag.

void BrowseView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    const auto self = shared_from_this();
    touch_ = touches.front();
    start_ = touch_->locationInView(this);
    const CGRect seen = getImageViewFrame();
    atLeftEdge_ = seen.origin.x >= -0.5;
    atRightEdge_ = seen.right() <= bounds().size.width + 0.5;
    writes_ = signs_ && !other_;
    if (writes_) lines_.push_back({{touch_->locationInView(picture_.get())}, penColor_, penSize_});
    if (owner_) owner_->canclepop();
}

void BrowseView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    if (!writes_) return;
    auto& points = lines_.back().points;
    const CGPoint from = points.back(), to = touches.front()->locationInView(picture_.get());
    points.push_back(to);
    layer_->setNeedsDisplayInRect(CGRect(std::min(from.x, to.x), std::min(from.y, to.y),
                                         std::abs(to.x - from.x), std::abs(to.y - from.y))
                                      .inset(-penSize_, -penSize_));
}

void BrowseView::touchesEnded(const UITouchSet&, UIEvent&) {
    if (std::exchange(writes_, false) && lines_.back().points.size() < 2) lines_.pop_back();
    released();
}

/// A second finger has come to zoom, or the picture moves: what was written by then is no stroke.
void BrowseView::touchesCancelled(const UITouchSet&, UIEvent&) {
    if (!std::exchange(writes_, false)) return;
    lines_.pop_back();
    layer_->setNeedsDisplay();
}

void BrowseView::scrollViewDidEndDragging(UIScrollView&, bool) {
    if (!scroller_->isZooming()) released();
}

void BrowseView::released() {
    const auto touch = std::exchange(touch_, nullptr);
    if (!touch || touch->phase() != UITouchPhase::Ended || !owner_ || owner_->isToolBarShown()) return;
    const CGPoint end = touch->locationInView(this), way{end.x - start_.x, end.y - start_.y};
    if (std::abs(way.x) <= tapDistance && std::abs(way.y) <= tapDistance) return tapped();
    const bool sideways =
        std::abs(way.x) > std::floor(bounds().size.width / 3) && std::abs(way.x) > std::abs(way.y);
    if (turnsPages_ && !signs_ && sideways) turnPage(way.x < 0);
}

void BrowseView::tapped() {
    const auto self = shared_from_this();
    owner_->barShown = !owner_->barShown;
    owner_->drawOperatBtn();
    if (!owner_) return;
    owner_->captionShown = !owner_->captionShown;
    if (const auto timer = std::exchange(owner_->captionTimer, nullptr)) timer->invalidate();
    if (owner_->captionShown)
        owner_->captionTimer = NSTimer::scheduledTimerWithTimeInterval(
            captionTime, nullptr,
            [owner = owner_](NSTimer&) {
                if (!owner) return;
                owner->captionShown = false;
                owner->captionTimer = nullptr;
                owner->drawCaption();
            },
            false);
    owner_->drawCaption();
}

/// Only from the edge at which the next picture waits: elsewhere the finger has moved the picture itself.
void BrowseView::turnPage(bool forward) {
    const auto self = shared_from_this();
    const bool turns =
        forward ? atRightEdge_ && owner_->canGetNextPage() : atLeftEdge_ && owner_->canGetPrevPage();
    pageDirection_ = !turns ? 0 : forward ? 1 : 2;
    if (turns) forward ? owner_->doGetNextPage() : owner_->doGetPrevPage();
}
