#include "platform/animation/ViewAnimator.h"

#include <algorithm>
#include <cmath>

#include "platform/views/Display.h"
#include "platform/views/UIViewExtras.h"
#include "platform/views/UIWindow.h"

bool ViewAnimator::recording_ = false;
int ViewAnimator::atRest_ = 0;
int ViewAnimator::animatedViews_ = 0;

namespace {

constexpr double frameTime = 1.0 / 60;
using Numbers = ViewAnimations::Numbers;

Numbers numbersOf(const ViewLook& look, AnimatedProperty property) {
    switch (property) {
        case AnimatedProperty::Center:
            return {look.box.center().x, look.box.center().y};
        case AnimatedProperty::Size:
            return {look.box.size.width, look.box.size.height};
        case AnimatedProperty::BoundsOrigin:
            return {look.boundsOrigin.x, look.boundsOrigin.y};
        case AnimatedProperty::Transform:
            return {look.transform.a, look.transform.b,  look.transform.c,
                    look.transform.d, look.transform.tx, look.transform.ty};
        case AnimatedProperty::Alpha:
            return {look.alpha};
        case AnimatedProperty::Background:
            return {look.background.red(), look.background.green(), look.background.blue(),
                    look.background.alpha()};
    }
    return {};
}

double between(double from, double to, double t) {
    return from + (to - from) * t;
}

/// Turns by the angle in between and scales by the size in between, so that a half turn doesn't collapse.
CGAffineTransform between(const CGAffineTransform& from, const CGAffineTransform& to, double t) {
    const auto angleOf = [](const CGAffineTransform& m) { return std::atan2(m.b, m.a); };
    const auto heightOf = [](const CGAffineTransform& m) {
        return std::copysign(std::hypot(m.c, m.d), m.a * m.d - m.b * m.c);
    };
    double way = angleOf(to) - angleOf(from);
    if (way > M_PI + 1e-9) way -= 2 * M_PI;
    if (way < -M_PI - 1e-9) way += 2 * M_PI;
    CGAffineTransform result =
        CGAffineTransform::scale(between(std::hypot(from.a, from.b), std::hypot(to.a, to.b), t),
                                 between(heightOf(from), heightOf(to), t))
            .then(CGAffineTransform::rotation(angleOf(from) + way * t));
    result.tx = between(from.tx, to.tx, t), result.ty = between(from.ty, to.ty, t);
    return result;
}

void setCenter(CGRect& box, CGPoint center) {
    box.origin = {center.x - box.size.width / 2, center.y - box.size.height / 2};
}

/// Puts the look at a point between the old numbers and its own.
void mix(ViewLook& look, AnimatedProperty property, const Numbers& from, double t) {
    switch (property) {
        case AnimatedProperty::Center:
            setCenter(look.box,
                      {between(from[0], look.box.center().x, t), between(from[1], look.box.center().y, t)});
            break;
        case AnimatedProperty::Size: {
            const CGPoint center = look.box.center();
            look.box.size = {between(from[0], look.box.size.width, t),
                             between(from[1], look.box.size.height, t)};
            setCenter(look.box, center);
            break;
        }
        case AnimatedProperty::BoundsOrigin:
            look.boundsOrigin = {between(from[0], look.boundsOrigin.x, t),
                                 between(from[1], look.boundsOrigin.y, t)};
            break;
        case AnimatedProperty::Transform:
            look.transform =
                between({from[0], from[1], from[2], from[3], from[4], from[5]}, look.transform, t);
            break;
        case AnimatedProperty::Alpha:
            look.alpha = between(from[0], look.alpha, t);
            break;
        case AnimatedProperty::Background: {
            const UIColor& to = look.background;
            if (to.patternImage()) break;
            look.background = UIColor(between(from[0], to.red(), t), between(from[1], to.green(), t),
                                      between(from[2], to.blue(), t), between(from[3], to.alpha(), t));
            break;
        }
    }
}

double timed(CAMediaTimingFunction function, double t) {
    switch (function) {
        case CAMediaTimingFunction::EaseIn:
            return ViewAnimator::progress(t, UIViewAnimationCurve::EaseIn);
        case CAMediaTimingFunction::EaseInEaseOut:
            return ViewAnimator::progress(t, UIViewAnimationCurve::EaseInOut);
        default:
            return t;
    }
}

void apply(ViewLook& look, const CAKeyframeAnimation& animation, double t) {
    const auto& values = animation.values();
    if (values.empty()) return;
    const size_t steps = values.size() - 1;
    size_t from = 0;
    double part = 0;
    if (steps > 0) {
        const auto& times = animation.keyTimes();
        const auto timeOf = [&](size_t i) {
            return times.size() == values.size() ? times[i]
                                                 : static_cast<double>(i) / static_cast<double>(steps);
        };
        while (from + 1 < steps && t >= timeOf(from + 1)) ++from;
        const double length = timeOf(from + 1) - timeOf(from);
        part = length > 0 ? std::clamp((t - timeOf(from)) / length, 0.0, 1.0) : 1;
    }
    const auto& a = values[from];
    const auto& b = values[std::min(from + 1, steps)];
    const std::string& key = animation.keyPath();
    if (key == "opacity") {
        look.alpha = std::clamp(between(a.number, b.number, part), 0.0, 1.0);
    } else if (key == "transform") {
        look.transform = between(a.transform, b.transform, part);
    } else if (key == "transform.rotation") {
        look.transform = CGAffineTransform::rotation(between(a.number, b.number, part));
    } else if (key == "transform.scale") {
        const double size = between(a.number, b.number, part);
        look.transform = CGAffineTransform::scale(size, size);
    } else if (key == "position") {
        setCenter(look.box, {between(a.point.x, b.point.x, part), between(a.point.y, b.point.y, part)});
    }
}

void apply(ViewLook& look, const CAAnimation& animation, double elapsed) {
    elapsed -= animation.beginDelay();
    if (elapsed < 0) return;
    double rounds = animation.duration() > 0 ? elapsed / animation.duration() : 1e300;
    const double part = rounds >= animation.repeatCount() ? 1 : rounds - std::floor(rounds);
    const double t = timed(animation.timingFunction(), part);
    if (const auto* keys = dynamic_cast<const CAKeyframeAnimation*>(&animation)) return apply(look, *keys, t);
    if (const auto* group = dynamic_cast<const CAAnimationGroup*>(&animation))
        for (const auto& member : group->animations()) {
            const double own = member->duration() > 0 ? part * animation.duration() / member->duration() : 1;
            apply(look, *member, timed(member->timingFunction(), std::min(own, 1.0)));
        }
}

}  // namespace

double AnimationGroup::progressAt(double now) const {
    return duration > 0 ? ViewAnimator::progress((now - start) / duration, curve) : 1;
}

ViewAnimator& ViewAnimator::shared() {
    static auto* animator = new ViewAnimator;  // outlives every view
    return *animator;
}

double ViewAnimator::progress(double t, UIViewAnimationCurve curve) {
    t = std::clamp(t, 0.0, 1.0);
    switch (curve) {
        case UIViewAnimationCurve::EaseIn:
            return t * t;
        case UIViewAnimationCurve::EaseOut:
            return t * (2 - t);
        case UIViewAnimationCurve::EaseInOut:
            return t * t * (3 - 2 * t);
        default:
            return t;
    }
}

bool ViewAnimator::isAnimating(const UIView& view) {
    return view.extras_ && view.extras_->animations;
}

ViewLook ViewAnimator::look(const UIView& view) {
    ViewLook look{view.box_, view.boundsOrigin_, view.transform(), view.alpha_, view.backgroundColor_};
    if (!isAnimating(view)) return look;
    const double now = RunLoop::main().now();
    for (const auto& track : view.extras_->animations->tracks) {
        const AnimationGroup& group = *track.group;
        if (!atRest_) mix(look, track.property, track.from, group.progressAt(now));
    }
    for (const auto& running : view.extras_->animations->onLayer)
        if (!atRest_ || running.animation->repeatCount() > 1)
            apply(look, *running.animation, now - running.start);
    return look;
}

/// An area in the coordinates of the view's parent, which is the screen for a window.
static void drawAround(const UIView& view, const CGRect& area) {
    if (view.superview())
        view.superview()->setNeedsDisplayInRect(area);
    else if (view.window())
        Display::main().setNeedsDisplayInRect(area);
}

ViewAnimations& ViewAnimator::animationsOf(UIView& view) {
    auto& animations = view.extras().animations;
    if (!animations) {
        animations = std::make_unique<ViewAnimations>();
        views_.push_back(&view);
        ++animatedViews_;
        view.forgetReach();
        view.setNeedsDisplay();
    }
    if (!tick_) tick_ = RunLoop::main().callAfter(frameTime, [this] { tick(); });
    return *animations;
}

void ViewAnimator::dropIfEmpty(UIView& view) {
    if (!isAnimating(view) || !view.extras_->animations->empty()) return;
    view.setNeedsDisplay();
    // Its last frame lay a little short of where it ends.
    drawAround(view, view.extras_->animations->lastArea);
    std::erase(views_, &view);
    view.extras_->animations.reset();
    --animatedViews_;
    view.forgetReach();
    view.setNeedsDisplay();
}

void ViewAnimator::tick() {
    tick_ = 0;
    if (refresh()) tick_ = RunLoop::main().callAfter(frameTime, [this] { tick(); });
}

/// Where each animated view was seen last, and where it is seen now.
bool ViewAnimator::refresh() {
    bool goesOn = false;
    for (UIView* view : views_) {
        ViewAnimations& animations = *view->extras_->animations;
        if (animations.tracks.empty() && !animations.transition && animations.onLayer.empty()) continue;
        goesOn = true;
        if (!view->window_) continue;
        CGRect inside = view->bounds();
        if (!view->clips_)
            for (const auto& child : view->subviews_) inside = inside.united(child->reach());
        const ViewLook now = look(*view);
        const CGPoint middle = now.box.center();
        const CGRect area =
            now.transform
                .apply(inside.offset(-now.boundsOrigin.x - now.box.size.width / 2,
                                     -now.boundsOrigin.y - now.box.size.height / 2))
                .offset(middle.x, middle.y)
                .united({middle.x - now.box.size.width / 2, middle.y - now.box.size.height / 2,
                         now.box.size.width, now.box.size.height});
        // A frame may have been drawn before a first tick that comes late, anywhere on the way here.
        if (animations.lastArea.isEmpty() && view->superview_) view->superview_->setNeedsDisplay();
        drawAround(*view, area.united(animations.lastArea));
        animations.lastArea = area;
    }
    return goesOn;
}

// ---- Blocks

void ViewAnimator::begin(std::shared_ptr<AnimationGroup> group) {
    if (group->duration <= 0) group->duration = 0;
    open_.push_back(std::move(group));
    recording_ = enabled_ && !current().transition && current().duration > 0;
}

AnimationGroup& ViewAnimator::current() {
    static AnimationGroup none;
    return open_.empty() ? none : *open_.back();
}

void ViewAnimator::noteChange(UIView& view, AnimatedProperty property) {
    const bool animated = recording_ && current().duration > 0;
    if (!animated && !isAnimating(view)) return;
    const Numbers from = numbersOf(look(view), property);
    if (isAnimating(view))
        std::erase_if(view.extras_->animations->tracks,
                      [&](const auto& track) { return track.property == property; });
    if (!animated) return dropIfEmpty(view);
    animationsOf(view).tracks.push_back({property, from, open_.back()});
    join(current(), view);
}

void ViewAnimator::join(AnimationGroup& group, UIView& view) {
    const std::weak_ptr<UIView> weak = view.weak_from_this();
    for (const auto& member : group.views)
        if (!member.owner_before(weak) && !weak.owner_before(member)) return;
    group.views.push_back(weak);
}

void ViewAnimator::commit() {
    if (open_.empty()) return;
    const std::shared_ptr<AnimationGroup> group = open_.back();
    open_.pop_back();
    recording_ = enabled_ && !open_.empty() && !current().transition && current().duration > 0;
    group->start = RunLoop::main().now() + group->delay;
    const double length = enabled_ ? group->delay + group->duration : 0;
    group->end = RunLoop::main().callAfter(length, [this, group] { finish(group); });
    if (length > 0 && !group->transitionView.expired()) exchanges_.push_back(group);
}

void ViewAnimator::finish(const std::shared_ptr<AnimationGroup>& group) {
    if (group->done) return;
    group->done = true;
    RunLoop::main().cancel(group->end);
    std::erase(exchanges_, group);
    for (const auto& member : group->views)
        if (const auto view = member.lock(); view && isAnimating(*view)) {
            ViewAnimations& animations = *view->extras_->animations;
            std::erase_if(animations.tracks, [&](const auto& track) { return track.group == group; });
            if (animations.transition && animations.transition->group == group) animations.transition.reset();
            view->setNeedsDisplay();
            dropIfEmpty(*view);
        }
    if (const auto completion = std::move(group->completion)) completion(!group->interrupted);
}

void ViewAnimator::viewLeftWindow(UIView& view) {
    RunLoop::main().post([this, weak = view.weak_from_this()] {
        const auto gone = weak.lock();
        if (!gone || gone->window() || !isAnimating(*gone))
            return;  // a dead view's groups are looked after below
        viewDies(*gone);
    });
}

/// Ends what runs on the view: its own layer's animations, and each block of which no view is left.
void ViewAnimator::viewDies(UIView& view) {
    ViewAnimations& animations = *view.extras_->animations;
    std::vector<std::shared_ptr<AnimationGroup>> groups;
    for (const auto& track : animations.tracks) groups.push_back(track.group);
    if (animations.transition) groups.push_back(animations.transition->group);
    animations.tracks.clear();
    animations.transition.reset();
    removeFromLayer(view, nullptr);
    dropIfEmpty(view);
    for (const auto& group : groups) {
        group->interrupted = true;
        RunLoop::main().post([this, group] {
            for (const auto& member : group->views)
                if (const auto other = member.lock(); other && other->window()) return;
            if (group->start < 1e300) finish(group);
        });
    }
}

// ---- What moves gets no touches

bool ViewAnimator::canBeTouched(const UIView& view) {
    for (const UIView* one = &view; one; one = one->superview())
        if (one->isHidden() || !one->isUserInteractionEnabled()) return false;
    return view.window() != nullptr;
}

namespace {

/// Whether the first view is painted after the other one. Neither holds the other.
bool isInFront(const UIView& view, const UIView& other) {
    if (view.window() != other.window()) {
        const auto windows = UIApplication::sharedApplication().windows();
        const auto place = [&](const UIView& one) {
            return std::ranges::find(windows, one.window(), &std::shared_ptr<UIWindow>::get);
        };
        return place(view) != windows.end() && place(view) > place(other);
    }
    const UIView* branch = &view;
    while (branch->superview() && !other.isDescendantOfView(branch->superview()))
        branch = branch->superview();
    const UIView* const common = branch->superview();
    if (!common) return false;
    for (const auto& child : common->subviews()) {
        if (child.get() == branch) return false;
        if (other.isDescendantOfView(child.get())) return true;
    }
    return false;
}

}  // namespace

bool ViewAnimator::isExchanged(const UIView& view) const {
    return std::ranges::any_of(exchanges_, [&](const auto& group) {
        const auto holder = group->transitionView.lock();
        return holder && view.isDescendantOfView(holder.get());
    });
}

bool ViewAnimator::isBusy() const {
    return !exchanges_.empty() ||
           std::ranges::any_of(views_, [](const UIView* view) { return moves(*view); });
}

bool ViewAnimator::isOnItsWay(const UIView& view) const {
    return isExchanged(view) || std::ranges::any_of(views_, [&](const UIView* moved) {
               return moves(*moved) && view.isDescendantOfView(moved);
           });
}

bool ViewAnimator::isPassing(const UIView& hit, CGPoint point) const {
    return isOnItsWay(hit) || std::ranges::any_of(views_, [&](const UIView* view) {
               return moves(*view) && canBeTouched(*view) && wasSeenAt(*view, point) && isInFront(*view, hit);
           });
}

void ViewAnimator::endSwing(const UIView& used) {
    const double now = RunLoop::main().now();
    const auto hasGrown = [now](const auto& running) {
        const auto* const keys = dynamic_cast<const CAKeyframeAnimation*>(running.animation.get());
        if (!keys || !keys->restsWhenUsed()) return false;
        const double part = (now - running.start - keys->beginDelay()) / keys->duration();
        const auto ways = static_cast<double>(keys->values().size() - 1);
        return timed(keys->timingFunction(), std::min(part, 1.0)) * ways >= 1;
    };
    for (UIView* view : std::vector(views_)) {
        if (!isAnimating(*view) || !used.isDescendantOfView(view)) continue;
        auto& running = view->extras_->animations->onLayer;
        const auto swing = std::ranges::find_if(running, hasGrown);
        if (swing == running.end()) continue;
        RunLoop::main().cancel(swing->end);
        return endOnLayer(*view, std::shared_ptr(swing->animation), true);
    }
}

/// Moves or fades, and comes to an end.
bool ViewAnimator::moves(const UIView& view) {
    const ViewAnimations& animations = *view.extras_->animations;
    return std::ranges::any_of(animations.tracks,
                               [](const auto& track) {
                                   return track.property != AnimatedProperty::BoundsOrigin &&
                                          track.property != AnimatedProperty::Background;
                               }) ||
           std::ranges::any_of(animations.onLayer, [](const auto& running) { return running.end != 0; });
}

/// Here it was seen when its animations began, or is seen now.
bool ViewAnimator::wasSeenAt(const UIView& view, CGPoint point) {
    for (const UIView* outer = view.superview(); outer; outer = outer->superview()) {
        const CGPoint inside = outer->convertPointFromView(point, nullptr);
        if (outer->clipsToBounds() && !outer->bounds().contains(inside)) return false;
    }
    const CGPoint inParent =
        view.superview() ? view.superview()->convertPointFromView(point, nullptr) : point;
    ViewLook before = look(view);
    const auto covers = [&](const ViewLook& look) {
        const CGPoint middle = look.box.center();
        const CGPoint at = look.transform.inverted().apply({inParent.x - middle.x, inParent.y - middle.y});
        return std::abs(at.x) <= look.box.size.width / 2 && std::abs(at.y) <= look.box.size.height / 2;
    };
    if (covers(before)) return true;
    for (const auto& track : view.extras_->animations->tracks) mix(before, track.property, track.from, 0);
    return covers(before);
}

// ---- Transitions and the animations of layers

void ViewAnimator::startTransition(const std::shared_ptr<AnimationGroup>& group) {
    const auto view = group->transitionView.lock();
    if (!view || !enabled_ || group->duration <= 0 || view->bounds().isEmpty()) return;
    auto picture = view->snapshotImage();
    if (!picture) return;
    ViewAnimations& animations = animationsOf(*view);
    if (animations.transition) animations.transition->group->interrupted = true;
    animations.transition.reset(new ViewAnimations::Transition{group->transition, std::move(picture), group});
    join(*group, *view);
}

void ViewAnimator::addToLayer(UIView& view, const std::shared_ptr<CAAnimation>& animation,
                              const std::string& key) {
    if (!animation) return;
    if (!key.empty()) removeFromLayer(view, &key);
    ViewAnimations::OnLayer running{animation, key, RunLoop::main().now(), 0, {}};
    if (dynamic_cast<CATransition*>(animation.get())) running.oldContent = view.snapshotImage();
    const double length = animation->beginDelay() + animation->duration() * animation->repeatCount();
    if (length < 1e6) {
        running.end = RunLoop::main().callAfter(length, [this, weak = view.weak_from_this(), animation] {
            if (const auto still = weak.lock()) endOnLayer(*still, animation, true);
        });
    }
    if (const auto delegate = animation->delegate())
        RunLoop::main().post([delegate, animation] { delegate->animationDidStart(*animation); });
    animationsOf(view).onLayer.push_back(std::move(running));
}

void ViewAnimator::endOnLayer(UIView& view, const std::shared_ptr<CAAnimation>& animation, bool finished) {
    if (!isAnimating(view)) return;
    auto& running = view.extras_->animations->onLayer;
    const auto entry =
        std::find_if(running.begin(), running.end(), [&](const auto& a) { return a.animation == animation; });
    if (entry == running.end()) return;
    view.setNeedsDisplay();
    running.erase(entry);
    dropIfEmpty(view);
    if (const auto delegate = animation->delegate()) delegate->animationDidStop(*animation, finished);
}

void ViewAnimator::removeFromLayer(UIView& view, const std::string* key) {
    if (!isAnimating(view)) return;
    std::erase_if(view.extras_->animations->onLayer, [&](const auto& running) {
        if (key && running.key != *key) return false;
        RunLoop::main().cancel(running.end);
        if (const auto delegate = running.animation->delegate())
            RunLoop::main().post(
                [delegate, animation = running.animation] { delegate->animationDidStop(*animation, false); });
        return true;
    });
    dropIfEmpty(view);
}
