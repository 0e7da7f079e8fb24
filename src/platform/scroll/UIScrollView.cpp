#include "platform/scroll/UIScrollView.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "platform/graphics/CGContext.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr double frameTime = 1.0 / 60;
constexpr double animationTime = 0.3;
constexpr double friction = 2.0;        // a run's speed falls by e within half a second
constexpr double spring = 10.0;         // how hard an edge pulls back, per second
constexpr double slowest = 12.0;        // points per second; a slower run has come to rest
constexpr double startSpeed = 60.0;     // a finger lifted slower leaves the content where it is
constexpr double pageSpeed = 150.0;     // a finger lifted faster turns the page
constexpr double longestPause = 0.1;    // after it a finger that is lifted had stopped
constexpr double shortestTime = 0.004;  // that tells a speed: the window system counts milliseconds
constexpr double longestLanding = 1.5;  // of a run that ends on a certain place
constexpr double wheelRest = 0.15;
constexpr double nearRest = 4;      // points
constexpr double clockStep = 2e-6;  // the run loop counts microseconds

bool isRebuilding = false;
std::vector<std::weak_ptr<UIView>> cutShort;  // meanwhile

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
    double speedAt(double now) const {
        const double t = now - start;
        if (kind == Free) return speed * std::exp(-friction * t);
        if (kind != Spring) return 0;
        return (speed - spring * (speed + spring * (from - to)) * t) * std::exp(-spring * t);
    }
    /// Where it leads to, if no edge is in the way.
    double goal() const { return kind == Free ? from + speed / friction : kind == Still ? from : to; }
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

/// How far the finger has pulled when the content stands so far beyond.
double pulled(double beyond, double length) {
    const double part = length > 0 ? std::min(std::abs(beyond) / length, 0.99) : 0;
    return std::copysign(length / 0.55 * (1 / (1 - part) - 1), beyond);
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
    CGPoint wanted;  // where the finger would have it now, if there were no edges
    bool horizontal, vertical;
    struct Sample {
        double time = -1;
        CGPoint offset;
    };
    std::array<Sample, 4> samples;  // newest first; a quick mouse tells more places

    /// The finger goes on from here.
    void carryTo(CGPoint now) {
        const CGPoint by{now.x - wanted.x, now.y - wanted.y};
        const auto shift = [by](CGPoint& point) { point = {point.x + by.x, point.y + by.y}; };
        shift(offset);
        shift(wanted);
        for (Sample& sample : samples) shift(sample.offset);
    }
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

void UIScrollView::beginRebuilding() {
    isRebuilding = true;
}

void UIScrollView::endRebuilding() {
    isRebuilding = false;
    for (const auto& each : std::exchange(cutShort, {}))
        if (const auto view = each.lock()) static_cast<UIScrollView&>(*view).cut_ = {};
}

void UIScrollView::noteCut(CGPoint wanted, CGPoint given) {
    const bool wasCut = cut_ != CGPoint();
    cut_ = {};
    if (isRebuilding) cut_ = {std::max(0.0, wanted.x - given.x), std::max(0.0, wanted.y - given.y)};
    if (!wasCut && cut_ != CGPoint()) cutShort.push_back(weak_from_this());
}

void UIScrollView::changeContent(CGSize size, const UIEdgeInsets& inset, CGPoint growthBefore) {
    left_.reset();  // another content may be as large
    if (size == contentSize_ && inset == inset_ && growthBefore == CGPoint()) return;
    const CGPoint least = smallestOffset(), most = largestOffset(), now = contentOffset();
    const UIEdgeInsets freed{std::max(0.0, inset_.top - inset.top - growthBefore.y),
                             std::max(0.0, inset_.left - inset.left - growthBefore.x),
                             std::max(0.0, inset_.bottom - inset.bottom),
                             std::max(0.0, inset_.right - inset.right)};
    contentSize_ = size;
    inset_ = inset;
    growthBefore = {growthBefore.x + cut_.x, growthBefore.y + cut_.y};
    const CGPoint newLeast = smallestOffset(), newMost = largestOffset();
    const bool moves = drag_ || lifting_ || (motion_ && !motion_->wheel);
    if (!moves) {
        const bool isAtTop = now.y == least.y && growthBefore.y == 0;
        const CGPoint wanted{now.x + growthBefore.x, isAtTop ? newLeast.y : now.y + growthBefore.y};
        noteCut(wanted, limited(wanted));
        return moveTo(limited(wanted));
    }
    // What moves may show as much beyond the edges as before, and comes back from there by itself.
    const CGPoint from = drag_ ? drag_->wanted : now;
    const CGPoint to{
        std::clamp(from.x + growthBefore.x, newLeast.x - std::max(0.0, least.x - from.x) - freed.left,
                   newMost.x + std::max(0.0, from.x - most.x) + freed.right),
        std::clamp(from.y + growthBefore.y, newLeast.y - std::max(0.0, least.y - from.y) - freed.top,
                   newMost.y + std::max(0.0, from.y - most.y) + freed.bottom)};
    noteCut({from.x + growthBefore.x, from.y + growthBefore.y}, to);
    if (motion_) redirect(to, growthBefore);
    if (!drag_) return moveTo(to);
    drag_->carryTo(to);
    moveTo(heldBack(to));
}

void UIScrollView::layoutSubviews() {
    if (drag_) return;
    if (motion_ && !motion_->wheel) return redirect(contentOffset(), {});
    const CGPoint wanted{contentOffset().x + cut_.x, contentOffset().y + cut_.y};
    noteCut(wanted, limited(wanted));
    moveTo(limited(wanted));
}

void UIScrollView::redirect(CGPoint from, CGPoint growthBefore) {
    const double now = RunLoop::main().now();
    const CGPoint least = smallestOffset(), most = largestOffset();
    Motion onwards;
    plan(from, {}, onwards);
    const auto turn = [now](Axis& axis, double at, double moved, double growth, double smallest,
                            double largest, const Axis& planned) {
        const double speed = axis.speedAt(now), goal = std::clamp(axis.to + growth, smallest, largest);
        if (axis.kind == Axis::Free) {
            axis.from += moved;
        } else if (axis.kind == Axis::Still) {
            axis = planned;
        } else if (axis.kind == Axis::Ease && (goal != axis.to || moved != 0)) {
            axis = {Axis::Ease, now, at, 0, goal, std::max(0.0, axis.start + axis.duration - now)};
        } else if (axis.kind == Axis::Spring &&
                   (planned.kind != Axis::Spring || planned.to != axis.to || moved != 0)) {
            axis = planned;
            if (planned.kind == Axis::Spring) axis.speed = speed;
        }
    };
    const CGPoint old = contentOffset();
    turn(motion_->x, from.x, from.x - old.x, growthBefore.x, least.x, most.x, onwards.x);
    turn(motion_->y, from.y, from.y - old.y, growthBefore.y, least.y, most.y, onwards.y);
}

void UIScrollView::moveTo(CGPoint offset) {
    if (offset == contentOffset()) return;
    const auto self = weak_from_this().lock();
    setBounds({offset, bounds().size});
    didScroll();
    if (delegate_) delegate_->scrollViewDidScroll(*this);
}

CGPoint UIScrollView::restingOffset() const {
    return motion_ && !motion_->wheel ? limited({motion_->x.goal(), motion_->y.goal()}) : contentOffset();
}

UIScrollView::Turn UIScrollView::beginTurn() {
    return {restingOffset(), std::exchange(left_, std::nullopt)};
}

void UIScrollView::endTurn(const Turn& turn) {
    layoutIfNeeded();
    if (turn.to && limited(*turn.to) != contentOffset()) setContentOffset(limited(*turn.to));
    left_ = turn.from;
}

void UIScrollView::forgetPlaces() {
    cut_ = {};
    left_.reset();
}

void UIScrollView::setContentOffset(CGPoint offset, bool animated) {
    const auto self = weak_from_this().lock();
    forgetPlaces();
    endMotion();
    if (drag_) drag_->carryTo(letGo(offset));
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
    forgetPlaces();
    const CGRect seen = bounds();
    const UIEdgeInsets covered = coveredEdges();
    const CGFloat width = seen.size.width - covered.left - covered.right;
    const CGFloat height = seen.size.height - covered.top - covered.bottom;
    const auto shortest = [](CGFloat from, CGFloat length, CGFloat start, CGFloat size) {
        if (start < from || size > length) return start;
        return start + size > from + length ? start + size - length : from;
    };
    const CGPoint to = limited(
        {shortest(seen.origin.x + covered.left, width, rect.origin.x, rect.size.width) - covered.left,
         shortest(seen.origin.y + covered.top, height, rect.origin.y, rect.size.height) - covered.top});
    if (to != contentOffset()) setContentOffset(to, animated);
}

bool UIScrollView::isTurnedAwayFrom(const UIView& inside) const {
    for (const UIView* page = &inside; paging_ && page; page = page->superview())
        if (page->superview() == this) return page->frame().intersection(bounds()).isEmpty();
    return false;
}

// ---- Zoom

std::shared_ptr<UIView> UIScrollView::zoomedView() {
    return delegate_ ? delegate_->viewForZoomingInScrollView(*this) : nullptr;
}

void UIScrollView::zoomTo(CGFloat scale, CGPoint from, CGPoint to) {
    const auto zoomed = zoomedView();
    if (!zoomed) return;
    const auto self = weak_from_this().lock();
    forgetPlaces();
    endMotion();
    const CGPoint corner = zoomed->frame().origin, offset = contentOffset();
    scale = std::clamp(scale, 1.0, maximumZoom_);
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

void UIScrollView::setZoomScale(CGFloat scale) {
    if (scale == zoomScale_ || !zoomedView()) return;
    const auto self = weak_from_this().lock();
    const CGPoint middle = bounds().center();
    zoomTo(scale, middle, middle);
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

bool UIScrollView::hasRoomFor(CGPoint way) const {
    const CGPoint from = convertPointFromView({}, nullptr), to = convertPointFromView(way, nullptr);
    const CGPoint pull{to.x - from.x, to.y - from.y}, at = contentOffset();
    const CGPoint least = smallestOffset(), most = largestOffset();
    const auto room = [](CGFloat pulled, CGFloat now, CGFloat smallest, CGFloat largest) {
        return pulled > 0 ? now - smallest : largest - now;
    };
    return (std::abs(pull.x) > std::abs(pull.y) ? room(pull.x, at.x, least.x, most.x)
                                                : room(pull.y, at.y, least.y, most.y)) >= 1;
}

void UIScrollView::dragBegan(CGPoint start, UITouch touch) {
    const auto self = shared_from_this();
    endMotion();
    const CGPoint from = convertPointFromView(start, nullptr),
                  to = convertPointFromView(touch.location_, nullptr);
    const bool sideways = std::abs(to.x - from.x) > std::abs(to.y - from.y);
    drag_ = std::make_unique<Drag>();
    drag_->finger = start;
    drag_->offset = drag_->wanted = letGo(contentOffset());
    drag_->horizontal = canScrollAlong(true) && (sideways || !directionalLock_);
    drag_->vertical = canScrollAlong(false) && (!sideways || !directionalLock_);
    showIndicators(true);
    if (delegate_) delegate_->scrollViewWillBeginDragging(*this);
    // Two places tell how fast the finger is, should it lift now.
    dragMoved(touch.previous_, touch.previousTime_);
    dragMoved(touch.location_, touch.timestamp_);
}

void UIScrollView::dragMoved(CGPoint at, double time) {
    if (!drag_) return;
    forgetPlaces();
    const CGPoint from = convertPointFromView(drag_->finger, nullptr), to = convertPointFromView(at, nullptr);
    if (drag_->horizontal) drag_->wanted.x = drag_->offset.x - (to.x - from.x);
    if (drag_->vertical) drag_->wanted.y = drag_->offset.y - (to.y - from.y);
    const CGPoint offset = heldBack(drag_->wanted);
    auto& samples = drag_->samples;
    if (samples[0].time - samples[1].time >= shortestTime)
        std::copy_backward(samples.begin(), samples.end() - 1, samples.end());
    samples[0] = {time, offset};
    moveTo(offset);
}

CGPoint UIScrollView::heldBack(CGPoint wanted) const {
    const CGPoint inside = limited(wanted);
    if (!bounces_) return inside;
    return {inside.x + stretched(wanted.x - inside.x, bounds().size.width),
            inside.y + stretched(wanted.y - inside.y, bounds().size.height)};
}

CGPoint UIScrollView::letGo(CGPoint offset) const {
    const CGPoint inside = limited(offset);
    return {inside.x + pulled(offset.x - inside.x, bounds().size.width),
            inside.y + pulled(offset.y - inside.y, bounds().size.height)};
}

void UIScrollView::dragEnded(double time, bool cancelled) {
    if (!drag_) return;
    const auto self = shared_from_this();
    CGPoint velocity;
    const auto& newest = drag_->samples[0];
    if (!cancelled && time - newest.time < longestPause)
        for (const auto& sample : drag_->samples) {
            const double since = newest.time - sample.time;
            // Of a swipe that turns a page a busy client may hear the last place only.
            const bool isNear = since < longestPause || (paging_ && &sample == &drag_->samples[1]);
            if (sample.time >= 0 && since >= shortestTime && isNear)
                velocity = {(newest.offset.x - sample.offset.x) / since,
                            (newest.offset.y - sample.offset.y) / since};
        }
    drag_.reset();
    // The delegate hears of the drag's end first; what comes then is known already.
    auto next = std::make_unique<Motion>();
    const bool goesOn = plan(contentOffset(), velocity, *next);
    lifting_ = true;
    if (delegate_) delegate_->scrollViewDidEndDragging(*this, goesOn);
    lifting_ = false;
    if (drag_ || motion_) return;  // the delegate has moved the content itself
    // Or it has changed its size.
    if (!plan(contentOffset(), velocity, *next) && !goesOn) return showIndicators(false);
    decelerating_ = true;
    if (delegate_) delegate_->scrollViewWillBeginDecelerating(*this);
    if (decelerating_ && !motion_) run(std::move(next));
}

bool UIScrollView::stopForTouch(const UIView& touched) {
    if (!motion_) return false;
    // What the program began goes on, unless the finger drags: it may be the second of a double tap.
    if (motion_->animation) return motion_->x.duration > 0;
    const double now = RunLoop::main().now();
    // Nor does an impatient finger hold up what an edge pulls back. The last points go unseen.
    const auto isPulledBack = [](const Axis& axis) {
        return axis.kind == Axis::Still || axis.kind == Axis::Spring;
    };
    const auto isThere = [now](const Axis& axis) {
        return axis.kind == Axis::Still ||
               (std::abs(axis.at(now) - axis.to) < nearRest && std::abs(axis.speedAt(now)) < startSpeed);
    };
    if (!motion_->wheel && isPulledBack(motion_->x) && isPulledBack(motion_->y))
        return !isThere(motion_->x) || !isThere(motion_->y);
    // So slow it seems to stand, and the finger means what lies there.
    const auto isSlow = [now](const Axis& axis) {
        return axis.kind == Axis::Still ||
               (axis.kind == Axis::Free && std::abs(axis.speedAt(now)) < startSpeed);
    };
    const auto isStillAlong = [](const Axis& axis, const UIView& view, bool sideways) {
        return axis.kind == Axis::Still || (axis.kind == Axis::Free && view.standsStill(sideways));
    };
    bool stands = false;  // within this scroll view, not in one that moves with the content
    for (const UIView* view = &touched; view && view != this; view = view->superview())
        stands =
            !dynamic_cast<const UIScrollView*>(view) &&
            (stands || (isStillAlong(motion_->x, *view, true) && isStillAlong(motion_->y, *view, false)));
    stands = stands || motion_->wheel || (isSlow(motion_->x) && isSlow(motion_->y));
    const bool stopsAnywhere = !paging_ && restingStep_ <= 0;
    endMotion();
    return !stands || !stopsAnywhere;
}

void UIScrollView::settle() {
    const auto self = shared_from_this();
    auto motion = std::make_unique<Motion>();
    if (drag_ || motion_ || !plan(contentOffset(), {}, *motion)) return;
    decelerating_ = true;
    if (delegate_) delegate_->scrollViewWillBeginDecelerating(*this);
    run(std::move(motion));
}

bool UIScrollView::plan(CGPoint offset, CGPoint velocity, Motion& motion) const {
    const double now = RunLoop::main().now();
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    const auto planAxis = [&](double from, double speed, double least, double most, double page,
                              double step) -> Axis {
        if (from < least || from > most)
            return {Axis::Spring, now, from, speed, std::clamp(from, least, most), 0};
        if (paging_ && page > 0) {
            double number = std::round(from / page);
            if (speed > pageSpeed) number = std::ceil(from / page);
            if (speed < -pageSpeed) number = std::floor(from / page);
            const double to = std::clamp(number * page, least, most);
            return {to == from ? Axis::Still : Axis::Ease, now, from, 0, to, animationTime};
        }
        if (std::abs(speed) < startSpeed || most <= least) speed = 0;
        if (step > 0) {
            const double end = std::clamp(from + speed / friction, least, most);
            const double to = std::clamp(std::round(end / step) * step, least, most);
            const double time = speed == 0 ? animationTime : 2 * (to - from) / speed;
            return {to == from ? Axis::Still : Axis::Ease,          now, from, 0, to,
                    std::clamp(time, animationTime, longestLanding)};
        }
        return {speed == 0 ? Axis::Still : Axis::Free, now, from, speed, from, 0};
    };
    motion.x = planAxis(offset.x, velocity.x, smallest.x, largest.x, bounds().size.width, 0);
    motion.y = planAxis(offset.y, velocity.y, smallest.y, largest.y, bounds().size.height, restingStep_);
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
        const bool goesOn =
            (paging_ || restingStep_ > 0) &&
            plan(contentOffset(), paging_ ? CGPoint{motion_->x.speed, motion_->y.speed} : CGPoint(), *turn);
        return goesOn ? run(std::move(turn)) : endMotion();
    }
    const double now = RunLoop::main().now();
    const CGPoint smallest = smallestOffset(), largest = largestOffset();
    const auto follow = [&](Axis& axis, double least, double most) {
        double at = axis.at(now);
        if (axis.kind == Axis::Spring && (at - axis.to) * (axis.from - axis.to) < 0) {
            // Thrown back over the edge. Pages rest there.
            const double speed = axis.speedAt(now);
            const double from = paging_ || std::abs(speed) < startSpeed ? axis.to : at;
            Motion next;
            plan({from, from}, {speed, speed}, next);
            axis = &axis == &motion_->x ? next.x : next.y;
            at = axis.at(now);
        }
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

void UIScrollView::stopRun() {
    if (!motion_ || motion_->animation || motion_->wheel) return;
    endMotion();
    setNeedsLayout();  // it may have been beyond an edge
}

bool UIScrollView::wheel(CGPoint way) {
    if (drag_) return true;  // the content is the finger's
    const bool sideways = std::abs(way.x) > std::abs(way.y);
    // Two fingers never go straight down, and would turn the pages around what they scroll.
    if (!scrollEnabled_ || !canScrollAlong(sideways)) return sideways && motion_ && motion_->wheel;
    const CGPoint to = limited({contentOffset().x + way.x, contentOffset().y + way.y});
    if (to == contentOffset()) return motion_ && motion_->wheel;  // at the edge an outer view may scroll
    const auto self = shared_from_this();
    forgetPlaces();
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
