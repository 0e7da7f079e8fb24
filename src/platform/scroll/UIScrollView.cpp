#include "platform/scroll/UIScrollView.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "platform/graphics/CGContext.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr double frameTime = 1.0 / 60;
constexpr double animationTime = 0.3;
constexpr double friction = 2.0;      // a run's speed falls by e within half a second
constexpr double spring = 10.0;       // how hard an edge pulls back, per second
constexpr double slowest = 12.0;      // points per second; a slower run has come to rest
constexpr double startSpeed = 60.0;   // a finger lifted slower leaves the content where it is
constexpr double pageSpeed = 150.0;   // a finger lifted faster turns the page
constexpr double longestPause = 0.1;  // after it a finger that is lifted had stopped
constexpr double wheelRest = 0.15;
constexpr double clockStep = 2e-6;  // the run loop counts microseconds

/// One direction of a motion.
struct Axis {
    enum Kind { Still, Free, Spring, Ease } kind = Still;
    double start = 0, from = 0, speed = 0, to = 0, duration = 0;

    double at(double now) const {
        const double t = now - start;
        switch (kind) {
            case Free:
                return from + speed / friction * (1 - std::exp(-friction * t));
            case Spring:  // pulled back without swinging
                return to + (from - to + (speed + spring * (from - to)) * t) * std::exp(-spring * t);
            case Ease: {
                const double part = duration > 0 ? std::clamp(t / duration, 0.0, 1.0) : 1;
                return from + (to - from) * part * (2 - part);
            }
            default:
                return from;
        }
    }
    bool isDone(double now) const {
        const double t = now - start;
        switch (kind) {
            case Free:
                return std::abs(speed) * std::exp(-friction * t) < slowest;
            case Spring:
                return t > 0.1 && std::abs(at(now) - to) < 0.5;
            case Ease:
                return t >= duration - clockStep;
            default:
                return true;
        }
    }
};

/// Beyond an edge the content follows the finger less and less.
double stretched(double beyond, double length) {
    if (length <= 0) return 0;
    return (1 - 1 / (std::abs(beyond) * 0.55 / length + 1)) * std::copysign(length, beyond);
}

}  // namespace

struct UIScrollView::Motion {
    Axis x, y;
    bool animation = false;  // of the program, not the user's
    bool wheel = false;
};

struct UIScrollView::Drag {
    CGPoint finger;  // on the screen, where the drag counts from
    CGPoint offset;  // of the content at that moment
    bool horizontal, vertical;
    struct Sample {
        double time = -1;
        CGPoint offset;
    };
    std::array<Sample, 4> samples;  // newest first
};

UIScrollView::UIScrollView(const CGRect& frame) : UIView(frame) {
    setClipsToBounds(true);
    setDrawsOver(true);
}

UIScrollView::~UIScrollView() {
    RunLoop::main().cancel(call_);
    RunLoop::main().cancel(hidingCall_);
}

// ---- Content

CGPoint UIScrollView::smallestOffset() const {
    return {-inset_.left, -inset_.top};
}

CGPoint UIScrollView::largestOffset() const {
    const CGSize seen = bounds().size;
    const CGPoint smallest = smallestOffset();
    return {std::max(smallest.x, contentSize_.width + inset_.right - seen.width),
            std::max(smallest.y, contentSize_.height + inset_.bottom - seen.height)};
}

CGPoint UIScrollView::limited(CGPoint offset) const {
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    return {std::clamp(offset.x, smallest.x, largest.x), std::clamp(offset.y, smallest.y, largest.y)};
}

void UIScrollView::setContentSize(CGSize size) {
    if (size == contentSize_) return;
    const bool shrinks = size.width < contentSize_.width || size.height < contentSize_.height;
    contentSize_ = size;
    if (shrinks && !drag_ && !motion_) moveTo(limited(contentOffset()));
}

void UIScrollView::setContentInset(const UIEdgeInsets& inset) {
    if (inset == inset_) return;
    const bool atTop = contentOffset().y == smallestOffset().y;
    inset_ = inset;
    if (drag_ || motion_) return;
    moveTo(atTop ? CGPoint{contentOffset().x, smallestOffset().y} : limited(contentOffset()));
}

void UIScrollView::layoutSubviews() {
    if (!drag_ && !motion_) moveTo(limited(contentOffset()));
}

void UIScrollView::moveTo(CGPoint offset) {
    if (offset == contentOffset()) return;
    const auto self = weak_from_this().lock();
    setBounds({offset, bounds().size});
    didScroll();
    if (delegate_) delegate_->scrollViewDidScroll(*this);
}

void UIScrollView::shiftOffset(CGPoint by) {
    if (drag_) drag_->offset = {drag_->offset.x + by.x, drag_->offset.y + by.y};
    if (motion_) {
        motion_->x.from += by.x, motion_->x.to += by.x;
        motion_->y.from += by.y, motion_->y.to += by.y;
    }
    moveTo({contentOffset().x + by.x, contentOffset().y + by.y});
}

void UIScrollView::setContentOffset(CGPoint offset, bool animated) {
    const auto self = weak_from_this().lock();
    endMotion();
    if (drag_) {  // the finger goes on from there
        drag_->offset = {drag_->offset.x + offset.x - contentOffset().x,
                         drag_->offset.y + offset.y - contentOffset().y};
    }
    if (!animated) return moveTo(offset);
    auto motion = std::make_unique<Motion>();
    motion->animation = true;
    const double now = RunLoop::main().now();
    const CGPoint from = contentOffset();
    const double duration = from == offset || !areAnimationsEnabled() ? 0 : animationTime;
    motion->x = {Axis::Ease, now, from.x, 0, offset.x, duration};
    motion->y = {Axis::Ease, now, from.y, 0, offset.y, duration};
    run(std::move(motion));
}

void UIScrollView::scrollRectToVisible(const CGRect& rect, bool animated) {
    const CGRect seen = bounds();
    const auto shortest = [](CGFloat from, CGFloat length, CGFloat start, CGFloat size) {
        if (start < from || size > length) return start;
        return start + size > from + length ? start + size - length : from;
    };
    const CGPoint to = limited({shortest(seen.origin.x, seen.size.width, rect.origin.x, rect.size.width),
                                shortest(seen.origin.y, seen.size.height, rect.origin.y, rect.size.height)});
    if (to != contentOffset()) setContentOffset(to, animated);
}

// ---- Zoom

std::shared_ptr<UIView> UIScrollView::zoomedView() {
    return delegate_ ? delegate_->viewForZoomingInScrollView(*this) : nullptr;
}

void UIScrollView::zoomTo(CGFloat scale, CGPoint from, CGPoint to) {
    const auto zoomed = zoomedView();
    if (!zoomed) return;
    const auto self = weak_from_this().lock();
    endMotion();
    const CGPoint corner = zoomed->frame().origin, offset = contentOffset();
    scale = std::clamp(scale, minimumZoom_, std::max(minimumZoom_, maximumZoom_));
    const CGFloat factor = scale / std::exchange(zoomScale_, scale);
    zoomed->setTransform(CGAffineTransform::scale(scale, scale));
    const CGSize size = zoomed->frame().size;
    zoomed->setFrame({{}, size});
    setContentSize(size);
    moveTo(limited({(from.x - corner.x) * factor - (to.x - offset.x),
                    (from.y - corner.y) * factor - (to.y - offset.y)}));
    if (delegate_) delegate_->scrollViewDidZoom(*this);
}

void UIScrollView::zoomEnded() {
    zooming_ = false;
    if (delegate_) delegate_->scrollViewDidEndZooming(*this, zoomScale_);
}

void UIScrollView::setZoomScale(CGFloat scale, bool animated) {
    if (scale == zoomScale_ || !zoomedView()) return;
    const auto self = weak_from_this().lock();
    const CGPoint middle = bounds().center();
    animateWithDuration(animated ? animationTime : 0, [&] { zoomTo(scale, middle, middle); });
    zoomEnded();
}

// ---- The finger

bool UIScrollView::canScrollAlong(bool horizontal) const {
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    return horizontal ? largest.x > smallest.x || (bounces_ && alwaysBounceHorizontal_)
                      : largest.y > smallest.y || (bounces_ && alwaysBounceVertical_);
}

bool UIScrollView::canDrag(CGPoint way) const {
    if (!scrollEnabled_) return false;
    const CGPoint from = convertPointFromView({}, nullptr), to = convertPointFromView(way, nullptr);
    return canScrollAlong(std::abs(to.x - from.x) > std::abs(to.y - from.y));
}

bool UIScrollView::isSpentFor(CGPoint way) const {
    const CGPoint from = convertPointFromView({}, nullptr), to = convertPointFromView(way, nullptr);
    const CGPoint pull{to.x - from.x, to.y - from.y}, at = contentOffset();
    if (bounces_ || pull == CGPoint()) return false;
    const CGPoint next = limited({at.x - pull.x, at.y - pull.y});
    return std::abs(pull.x) > std::abs(pull.y) ? next.x == at.x : next.y == at.y;
}

void UIScrollView::dragBegan(CGPoint start, CGPoint at, double time) {
    const auto self = shared_from_this();
    endMotion();
    const CGPoint from = convertPointFromView(start, nullptr), to = convertPointFromView(at, nullptr);
    const bool sideways = std::abs(to.x - from.x) > std::abs(to.y - from.y);
    drag_ = std::make_unique<Drag>();
    drag_->finger = start;
    drag_->offset = contentOffset();
    drag_->horizontal = canScrollAlong(true) && (sideways || !directionalLock_);
    drag_->vertical = canScrollAlong(false) && (!sideways || !directionalLock_);
    drag_->samples[0] = {time - frameTime, contentOffset()};
    showIndicators(true);
    if (delegate_) delegate_->scrollViewWillBeginDragging(*this);
    dragMoved(at, time);
}

void UIScrollView::dragMoved(CGPoint at, double time) {
    if (!drag_) return;
    const CGPoint from = convertPointFromView(drag_->finger, nullptr), to = convertPointFromView(at, nullptr);
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    const auto follow = [&](double offset, double least, double most, double length) {
        const double inside = std::clamp(offset, least, most);
        return !bounces_ || offset == inside ? inside : inside + stretched(offset - inside, length);
    };
    CGPoint offset = contentOffset();
    if (drag_->horizontal)
        offset.x = follow(drag_->offset.x - (to.x - from.x), smallest.x, largest.x, bounds().size.width);
    if (drag_->vertical)
        offset.y = follow(drag_->offset.y - (to.y - from.y), smallest.y, largest.y, bounds().size.height);
    auto& samples = drag_->samples;
    std::copy_backward(samples.begin(), samples.end() - 1, samples.end());
    samples[0] = {time, offset};
    moveTo(offset);
}

void UIScrollView::dragEnded(double time, bool cancelled) {
    if (!drag_) return;
    const auto self = shared_from_this();
    CGPoint velocity;
    const auto& newest = drag_->samples[0];
    if (!cancelled && time - newest.time < longestPause)
        for (const auto& sample : drag_->samples)
            if (sample.time >= 0 && newest.time - sample.time > 1e-4 &&
                newest.time - sample.time < longestPause)
                velocity = {(newest.offset.x - sample.offset.x) / (newest.time - sample.time),
                            (newest.offset.y - sample.offset.y) / (newest.time - sample.time)};
    drag_.reset();
    // The delegate hears of the drag's end first; what comes then is known already.
    auto next = std::make_unique<Motion>();
    const bool goesOn = plan(velocity, *next);
    if (delegate_) delegate_->scrollViewDidEndDragging(*this, goesOn);
    if (!goesOn) return showIndicators(false);
    if (drag_ || motion_) return;  // the delegate has moved the content itself
    plan(velocity, *next);         // or changed its size
    decelerating_ = true;
    if (delegate_) delegate_->scrollViewWillBeginDecelerating(*this);
    if (decelerating_ && !motion_) run(std::move(next));
}

bool UIScrollView::stopForTouch() {
    if (!motion_) return false;
    endMotion();
    return true;
}

void UIScrollView::settle() {
    const auto self = shared_from_this();
    auto motion = std::make_unique<Motion>();
    if (drag_ || motion_ || !plan({}, *motion)) return;
    decelerating_ = true;
    if (delegate_) delegate_->scrollViewWillBeginDecelerating(*this);
    run(std::move(motion));
}

/// What the content does by itself from here; false when it stays.
bool UIScrollView::plan(CGPoint velocity, Motion& motion) const {
    const double now = RunLoop::main().now();
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    const auto planAxis = [&](double from, double speed, double least, double most, double page) -> Axis {
        if (from < least || from > most)
            return {Axis::Spring, now, from, speed, std::clamp(from, least, most), 0};
        if (paging_ && page > 0) {
            double number = std::round(from / page);
            if (speed > pageSpeed) number = std::ceil(from / page);
            if (speed < -pageSpeed) number = std::floor(from / page);
            const double to = std::clamp(number * page, least, most);
            return {to == from ? Axis::Still : Axis::Ease, now, from, 0, to, animationTime};
        }
        if (std::abs(speed) < startSpeed || most <= least) return {Axis::Still, now, from, 0, from, 0};
        return {Axis::Free, now, from, speed, 0, 0};
    };
    const CGPoint offset = contentOffset();
    motion.x = planAxis(offset.x, velocity.x, smallest.x, largest.x, bounds().size.width);
    motion.y = planAxis(offset.y, velocity.y, smallest.y, largest.y, bounds().size.height);
    return motion.x.kind != Axis::Still || motion.y.kind != Axis::Still;
}

// ---- Motions

void UIScrollView::run(std::unique_ptr<Motion> motion) {
    motion_ = std::move(motion);
    showIndicators(true);
    const bool atOnce = motion_->animation && motion_->x.duration <= 0;
    call_ = RunLoop::main().callAfter(atOnce ? 0 : frameTime, this, [this] { step(); });
}

void UIScrollView::step() {
    call_ = 0;
    if (!motion_) return;
    const auto self = shared_from_this();
    if (motion_->wheel) {
        // Pages turn on by themselves, the way that the wheel has begun.
        auto turn = std::make_unique<Motion>();
        const bool goesOn = paging_ && plan({motion_->x.speed, motion_->y.speed}, *turn);
        return goesOn ? run(std::move(turn)) : endMotion();
    }
    const double now = RunLoop::main().now();
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    const auto follow = [&](Axis& axis, double least, double most) {
        double at = axis.at(now);
        const bool hasGoal = axis.kind == Axis::Spring || axis.kind == Axis::Ease;
        if (hasGoal && axis.isDone(now)) return axis.to;
        if (axis.kind != Axis::Free || (at >= least && at <= most)) return at;
        // Ran into the edge.
        const double edge = std::clamp(at, least, most);
        const double speed = axis.speed * std::exp(-friction * (now - axis.start));
        axis = bounces_ ? Axis{Axis::Spring, now, edge, speed, edge, 0}
                        : Axis{Axis::Still, now, edge, 0, edge, 0};
        return edge;
    };
    const CGPoint offset{follow(motion_->x, smallest.x, largest.x),
                         follow(motion_->y, smallest.y, largest.y)};
    const Motion* const running = motion_.get();
    const bool done = motion_->x.isDone(now) && motion_->y.isDone(now);
    moveTo(offset);
    if (motion_.get() != running) return;
    if (done) return endMotion();
    // An animation ends exactly at its time.
    const double rest = running->animation ? running->x.start + running->x.duration - now : frameTime;
    call_ = RunLoop::main().callAfter(std::clamp(rest, 0.0, frameTime), this, [this] { step(); });
}

/// Ends what runs, at its goal or on the way, and says so.
void UIScrollView::endMotion() {
    if (!motion_) return;
    const auto self = weak_from_this().lock();
    RunLoop::main().cancel(std::exchange(call_, 0));
    const bool animation = motion_->animation;
    motion_.reset();
    decelerating_ = false;
    showIndicators(false);
    if (!delegate_) return;
    if (animation)
        delegate_->scrollViewDidEndScrollingAnimation(*this);
    else
        delegate_->scrollViewDidEndDecelerating(*this);
}

bool UIScrollView::wheel(CGPoint way) {
    const bool sideways = std::abs(way.x) > std::abs(way.y);
    if (!scrollEnabled_ || !canScrollAlong(sideways)) return false;
    const CGPoint to = limited({contentOffset().x + way.x, contentOffset().y + way.y});
    if (to == contentOffset()) return motion_ && motion_->wheel;  // at the edge an outer view may scroll
    const auto self = shared_from_this();
    if (!motion_ || !motion_->wheel) {
        endMotion();
        decelerating_ = true;
        motion_ = std::make_unique<Motion>();
        motion_->wheel = true;
        showIndicators(true);
        if (delegate_) delegate_->scrollViewWillBeginDecelerating(*this);
        if (!motion_) return true;
    }
    Axis& turned = sideways ? motion_->x : motion_->y;
    turned.speed = std::copysign(2 * pageSpeed, sideways ? way.x : way.y);
    const Motion* const running = motion_.get();
    moveTo(to);
    if (motion_.get() != running) return true;  // the delegate has moved the content itself
    RunLoop::main().cancel(call_);
    call_ = RunLoop::main().callAfter(wheelRest, this, [this] { step(); });
    return true;
}

// ---- Indicators

void UIScrollView::showIndicators(bool shown) {
    if (shown == indicatorsShown_) return;
    RunLoop::main().cancel(std::exchange(hidingCall_, 0));
    if (shown) {
        indicatorsShown_ = true;
        return setNeedsDisplay();
    }
    hidingCall_ = RunLoop::main().callAfter(0.4, this, [this] {
        hidingCall_ = 0;
        if (drag_ || motion_) return;
        indicatorsShown_ = false;
        setNeedsDisplay();
    });
}

void UIScrollView::drawOver(const CGRect&, CGContext& context) {
    if (!indicatorsShown_) return;
    constexpr CGFloat thickness = 5, gap = 2, shortest = 24;
    const CGRect seen = bounds();
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    // Where a bar begins and how long it is, along one side.
    const auto bar = [&](CGFloat offset, CGFloat least, CGFloat most, CGFloat length) {
        const CGFloat room = length - 2 * gap;
        const CGFloat size =
            std::clamp(room * length / (length + most - least), std::min(shortest, room), room);
        const CGFloat part = std::clamp((offset - least) / (most - least), 0.0, 1.0);
        return std::pair{gap + part * (room - size), size};
    };
    context.setFillColor(UIColor(0, 0, 0, 0.4));
    if (showsVertical_ && largest.y > smallest.y) {
        const auto [from, size] = bar(seen.origin.y, smallest.y, largest.y, seen.size.height);
        context.fillPath(CGPath::withRoundedRect(
            {seen.right() - thickness - gap, seen.origin.y + from, thickness, size}, thickness / 2));
    }
    if (showsHorizontal_ && largest.x > smallest.x) {
        const auto [from, size] = bar(seen.origin.x, smallest.x, largest.x, seen.size.width);
        context.fillPath(CGPath::withRoundedRect(
            {seen.origin.x + from, seen.bottom() - thickness - gap, size, thickness}, thickness / 2));
    }
}
