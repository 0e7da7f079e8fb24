#include "platform/views/UIView.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/CGContext.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/Display.h"
#include "platform/views/UIViewExtras.h"
#include "platform/views/UIWindow.h"
#include "platform/views/ViewPainter.h"

UIView::UIView(const CGRect& frame) : box_(frame) {}

UIView::~UIView() {
    if (extras_ && extras_->animations) ViewAnimator::shared().viewDies(*this);
    for (const auto& recognizer : gestureRecognizers()) removeGestureRecognizer(recognizer);
    for (const auto& view : subviews_) view->superview_ = nullptr;
}

UIView::Extras& UIView::extras() const {
    if (!extras_) extras_ = std::make_unique<Extras>();
    return *extras_;
}

// ---- Place and size

CGRect UIView::frame() const {
    if (!extras_ || extras_->transform.isIdentity()) return box_;
    const CGPoint middle = box_.center();
    return extras_->transform
        .apply(CGRect(-box_.size.width / 2, -box_.size.height / 2, box_.size.width, box_.size.height))
        .offset(middle.x, middle.y);
}

void UIView::setFrame(const CGRect& frame) {
    if (!extras_ || extras_->transform.isIdentity()) return setBox(frame);
    // A quarter turn swaps the sides.
    const CGSize size = extras_->transform.inverted().apply(CGRect({}, frame.size)).size;
    const CGPoint middle = frame.center();
    setBox({{middle.x - size.width / 2, middle.y - size.height / 2}, size});
}

void UIView::setBounds(const CGRect& bounds) {
    if (bounds.origin != boundsOrigin_) {
        ViewAnimator::willChange(*this, AnimatedProperty::BoundsOrigin);
        boundsOrigin_ = bounds.origin;
        if (!clips_) forgetReach();
        setNeedsDisplay();
    }
    if (bounds.size == box_.size) return;
    const CGPoint middle = box_.center();
    setBox({{middle.x - bounds.size.width / 2, middle.y - bounds.size.height / 2}, bounds.size});
}

void UIView::setCenter(CGPoint center) {
    setBox({{center.x - box_.size.width / 2, center.y - box_.size.height / 2}, box_.size});
}

void UIView::setBox(const CGRect& box) {
    if (box == box_) return;
    const CGSize oldSize = box_.size;
    if (box.center() != box_.center()) ViewAnimator::willChange(*this, AnimatedProperty::Center);
    if (box.size != oldSize) ViewAnimator::willChange(*this, AnimatedProperty::Size);
    if (window_)
        setNeedsDisplayInRect(
            reach().offset(boundsOrigin_.x - box_.origin.x, boundsOrigin_.y - box_.origin.y));
    box_ = box;
    forgetReach();
    if (window_) setNeedsDisplay();
    if (box.size == oldSize) return;
    resizeSubviews(oldSize);
    setNeedsLayout();
}

CGAffineTransform UIView::transform() const {
    return extras_ ? extras_->transform : CGAffineTransform();
}

void UIView::setTransform(const CGAffineTransform& transform) {
    if (transform == this->transform()) return;
    ViewAnimator::willChange(*this, AnimatedProperty::Transform);
    setNeedsDisplay();
    extras().transform = transform;
    forgetReach();
    setNeedsDisplay();
}

/// Shares the change of one side among what may give way, in proportion to its length.
static void resizeAxis(CGFloat from, CGFloat to, bool before, bool itself, bool after, CGFloat& position,
                       CGFloat& length) {
    const CGFloat change = to - from;
    if (change == 0 || (!before && !itself)) return;
    const CGFloat rest = from - position - length;
    const CGFloat giving = (before ? position : 0) + (itself ? length : 0) + (after ? rest : 0);
    const int parts = before + itself + after;
    const auto share = [&](CGFloat part) { return giving != 0 ? change * part / giving : change / parts; };
    const CGFloat moved = before ? share(position) : 0;
    const CGFloat grown = itself ? share(length) : 0;
    position += moved, length += grown;
}

void UIView::resizeSubviews(CGSize from) {
    for (const auto& view : subviews_) {
        const unsigned mask = view->autoresizing_;
        if (mask == UIViewAutoresizingNone) continue;
        CGRect box = view->frame();
        resizeAxis(from.width, box_.size.width, mask & UIViewAutoresizingFlexibleLeftMargin,
                   mask & UIViewAutoresizingFlexibleWidth, mask & UIViewAutoresizingFlexibleRightMargin,
                   box.origin.x, box.size.width);
        resizeAxis(from.height, box_.size.height, mask & UIViewAutoresizingFlexibleTopMargin,
                   mask & UIViewAutoresizingFlexibleHeight, mask & UIViewAutoresizingFlexibleBottomMargin,
                   box.origin.y, box.size.height);
        view->setFrame(box);
    }
}

CGSize UIView::sizeThatFits(CGSize) const {
    return box_.size;
}

void UIView::sizeToFit() {
    const CGSize size = sizeThatFits(box_.size);
    setFrame({frame().origin, size});
}

// ---- Look

void UIView::setHidden(bool hidden) {
    if (hidden == hidden_) return;
    setNeedsDisplay();
    hidden_ = hidden;
    setNeedsDisplay();
}

void UIView::setAlpha(CGFloat alpha) {
    const float value = static_cast<float>(std::clamp(alpha, 0.0, 1.0));
    if (value == alpha_) return;
    ViewAnimator::willChange(*this, AnimatedProperty::Alpha);
    setNeedsDisplay();
    alpha_ = value;
    setNeedsDisplay();
}

void UIView::setBackgroundColor(const UIColor& color) {
    if (color == backgroundColor_) return;
    ViewAnimator::willChange(*this, AnimatedProperty::Background);
    backgroundColor_ = color;
    setNeedsDisplay();
}

void UIView::setClipsToBounds(bool clips) {
    if (clips == clips_) return;
    setNeedsDisplay();
    clips_ = clips;
    forgetReach();
    setNeedsDisplay();
}

void UIView::setContentMode(UIViewContentMode mode) {
    contentMode_ = mode;
    setNeedsDisplay();
}

CALayer* UIView::layer() const {
    std::unique_ptr<CALayer>& layer = extras().layer;
    if (!layer) layer = std::make_unique<CALayer>(const_cast<UIView&>(*this));
    return layer.get();
}

// ---- Touches

bool UIView::pointInside(CGPoint point, UIEvent*) {
    return bounds().contains(point);
}

std::shared_ptr<UIView> UIView::hitTest(CGPoint point, UIEvent* event) {
    if (hidden_ || !takesTouches_ || alpha_ < 0.01f || !pointInside(point, event)) return {};
    for (size_t i = subviews_.size(); i-- > 0;) {
        if (i >= subviews_.size()) continue;  // an answer changed the tree
        const std::shared_ptr<UIView> view = subviews_[i];
        if (view->hidden_ || !view->takesTouches_) continue;
        if (auto hit = view->hitTest(view->toParent().inverted().apply(point), event)) return hit;
    }
    return shared_from_this();
}

void UIView::addGestureRecognizer(const std::shared_ptr<UIGestureRecognizer>& recognizer) {
    if (!recognizer || recognizer->view_ == this) return;
    if (recognizer->view_) recognizer->view_->removeGestureRecognizer(recognizer);
    recognizer->view_ = this;
    extras().recognizers.push_back(recognizer);
}

void UIView::removeGestureRecognizer(const std::shared_ptr<UIGestureRecognizer>& recognizer) {
    if (!extras_ || !recognizer || recognizer->view_ != this) return;
    recognizer->view_ = nullptr;
    std::erase(extras_->recognizers, recognizer);
}

std::vector<std::shared_ptr<UIGestureRecognizer>> UIView::gestureRecognizers() const {
    return extras_ ? extras_->recognizers : std::vector<std::shared_ptr<UIGestureRecognizer>>();
}

// ---- The tree

std::shared_ptr<UIView> UIView::subviewAt(int index) const {
    return index >= 0 && index < subviewCount() ? subviews_[static_cast<size_t>(index)] : nullptr;
}

size_t UIView::indexOf(const UIView* view) const {
    // Most searched views were added last.
    for (size_t i = subviews_.size(); i-- > 0;)
        if (subviews_[i].get() == view) return i;
    return subviews_.size();
}

void UIView::addSubview(const std::shared_ptr<UIView>& view) {
    insertAt(view, subviews_.size());
}

void UIView::insertSubview(const std::shared_ptr<UIView>& view, int index) {
    insertAt(view, static_cast<size_t>(std::max(index, 0)));
}

void UIView::insertSubviewBelow(const std::shared_ptr<UIView>& view, const UIView* sibling) {
    size_t index = indexOf(sibling);
    if (view && view->superview_ == this && indexOf(view.get()) < index) --index;
    insertAt(view, index);
}

void UIView::insertSubviewAbove(const std::shared_ptr<UIView>& view, const UIView* sibling) {
    size_t index = indexOf(sibling) + 1;
    if (view && view->superview_ == this && indexOf(view.get()) < index) --index;
    insertAt(view, index);
}

void UIView::bringSubviewToFront(const std::shared_ptr<UIView>& view) {
    if (view && view->superview_ == this) addSubview(view);
}

void UIView::insertAt(std::shared_ptr<UIView> view, size_t index) {
    if (!view || isDescendantOfView(view.get())) return;
    UIView* const oldParent = view->superview_;
    if (oldParent) {
        view->setNeedsDisplay();
        if (oldParent != this) oldParent->willRemoveSubview(*view);
        oldParent->subviews_.erase(oldParent->subviews_.begin() +
                                   static_cast<long>(oldParent->indexOf(view.get())));
        if (oldParent != this) oldParent->forgetReach(), oldParent->setNeedsLayout();
    }
    index = std::min(index, subviews_.size());
    subviews_.insert(subviews_.begin() + static_cast<long>(index), view);
    view->superview_ = this;
    view->reachKnown_ = false;
    forgetReach();
    setNeedsLayout();
    if (view->needsLayout_ || view->needsLayoutBelow_) {
        view->needsLayout_ = false;  // tells the new parents
        view->setNeedsLayout();
    }
    if (view->window_ != window_) view->enterWindow(window_);
    view->setNeedsDisplay();
    if (oldParent != this) {
        view->didMoveToSuperview();
        didAddSubview(*view);
    }
}

void UIView::removeFromSuperview() {
    if (!superview_) return;
    const std::shared_ptr<UIView> self = shared_from_this();
    UIView& parent = *superview_;
    setNeedsDisplay();
    parent.willRemoveSubview(*this);
    if (superview_ != &parent) return;
    parent.subviews_.erase(parent.subviews_.begin() + static_cast<long>(parent.indexOf(this)));
    superview_ = nullptr;
    parent.forgetReach();
    parent.setNeedsLayout();
    if (window_) enterWindow(nullptr);
    didMoveToSuperview();
}

void UIView::removeAllSubviews() {
    while (!subviews_.empty()) subviews_.back()->removeFromSuperview();
}

/// Tells the view and all below it, last added first, so that a view may leave while it is told.
void UIView::enterWindow(UIWindow* window) {
    if (window_ && !window && extras_ && extras_->animations) ViewAnimator::shared().viewLeftWindow(*this);
    window_ = window;
    for (size_t i = subviews_.size(); i-- > 0;) {
        if (i >= subviews_.size()) continue;
        const std::shared_ptr<UIView> view = subviews_[i];
        if (view->window_ != window) view->enterWindow(window);
    }
    didMoveToWindow();
}

bool UIView::isDescendantOfView(const UIView* ancestor) const {
    for (const UIView* view = this; view; view = view->superview_)
        if (view == ancestor) return true;
    return false;
}

std::shared_ptr<UIView> UIView::viewWithTag(int tag) {
    if (tag_ == tag) return shared_from_this();
    for (const auto& view : subviews_)
        if (auto found = view->viewWithTag(tag)) return found;
    return {};
}

UIResponder* UIView::nextResponder() const {
    return controller_ ? static_cast<UIResponder*>(controller_) : superview_;
}

bool UIView::endEditing(bool force) {
    UIResponder* const holder = firstResponder();
    const UIView* const view = dynamic_cast<UIView*>(holder);
    if (!view || !view->isDescendantOfView(this)) return false;
    return holder->resignFirstResponder() || force;
}

// ---- What is to be drawn and laid out again

void UIView::setNeedsDisplay() {
    if (!window_) return;
    const CGRect& all = reach();
    if (extras_ && !extras_->transform.isIdentity()) {
        if (superview_) superview_->setNeedsDisplayInRect(all);
        return;
    }
    setNeedsDisplayInRect(all.offset(boundsOrigin_.x - box_.origin.x, boundsOrigin_.y - box_.origin.y));
}

void UIView::setNeedsDisplayInRect(const CGRect& rect) {
    if (!window_) return;
    CGRect area = rect;
    for (const UIView* view = this; view; view = view->superview_) {
        if (view->hidden_) return;
        // An animated view isn't where it says; the animation refreshes what it covers.
        if (view->clips_) area = area.intersection(view->bounds());
        if (area.isEmpty()) return;
        area = view->extras_ ? view->toParent().apply(area)
                             : area.offset(view->box_.origin.x - view->boundsOrigin_.x,
                                           view->box_.origin.y - view->boundsOrigin_.y);
    }
    Display::main().setNeedsDisplayInRect(area);
}

void UIView::drawRect(const CGRect&, CGContext&) {}

void UIView::setNeedsLayout() {
    if (needsLayout_) return;
    needsLayout_ = true;
    for (UIView* view = superview_; view && !view->needsLayoutBelow_; view = view->superview_)
        view->needsLayoutBelow_ = true;
    if (window_) Display::main().setNeedsLayout();
}

void UIView::layoutIfNeeded() {
    if (needsLayout_ || needsLayoutBelow_) layoutTree();
}

void UIView::layoutTree() {
    const std::shared_ptr<UIView> self = shared_from_this();
    if (needsLayout_) {
        layoutSubviews();
        needsLayout_ = false;  // what it asked for itself is done
    }
    if (!needsLayoutBelow_) return;
    needsLayoutBelow_ = false;
    for (size_t i = 0; i < subviews_.size(); ++i) {
        const std::shared_ptr<UIView>& view = subviews_[i];
        if (view->needsLayout_ || view->needsLayoutBelow_) view->layoutTree();
    }
}

std::shared_ptr<UIImage> UIView::snapshotImage(CGSize size, CGFloat scale) {
    return ViewPainter::picture(*this, size, scale);
}

// ---- The area that a view covers

const CGRect& UIView::reach() const {
    if (!reachKnown_) measureReach();
    return reach_;
}

void UIView::forgetReach() {
    for (const UIView* view = this; view && view->reachKnown_; view = view->superview_)
        view->reachKnown_ = false;
}

void UIView::measureReach() const {
    constexpr CGFloat far = 1e7;
    reachKnown_ = true;
    inRows_ = true;
    overflows_ = false;
    CGRect inside = bounds();
    CGFloat top = -1e300, bottom = -1e300;
    for (const auto& view : subviews_) {
        const CGRect& area = view->reach();
        if (area.origin.y < top || area.bottom() < bottom) inRows_ = false;
        top = area.origin.y, bottom = area.bottom();
        if (area.isEmpty()) continue;
        if (area.origin.x < inside.origin.x || area.origin.y < inside.origin.y ||
            area.right() > inside.right() || area.bottom() > inside.bottom()) {
            overflows_ = true;
            if (!clips_) inside = inside.united(area);
        }
    }
    if (extras_ && extras_->animations) {
        reach_ = {-far, -far, 2 * far, 2 * far};
    } else if (extras_) {
        reach_ = toParent().apply(inside);
    } else {
        reach_ = inside.offset(box_.origin.x - boundsOrigin_.x, box_.origin.y - boundsOrigin_.y);
    }
}

// ---- Coordinates

CGAffineTransform UIView::toParent() const {
    if (!extras_ || extras_->transform.isIdentity())
        return CGAffineTransform::translation(box_.origin.x - boundsOrigin_.x,
                                              box_.origin.y - boundsOrigin_.y);
    const CGPoint middle = box_.center();
    return CGAffineTransform::translation(-boundsOrigin_.x - box_.size.width / 2,
                                          -boundsOrigin_.y - box_.size.height / 2)
        .then(extras_->transform)
        .then(CGAffineTransform::translation(middle.x, middle.y));
}

CGAffineTransform UIView::toScreen() const {
    CGAffineTransform way = toParent();
    for (const UIView* view = superview_; view; view = view->superview_) way = way.then(view->toParent());
    return way;
}

static bool onlyMoves(const CGAffineTransform& t) {
    return t.a == 1 && t.b == 0 && t.c == 0 && t.d == 1;
}

CGPoint UIView::convertPointToView(CGPoint point, const UIView* view) const {
    if (view == this) return point;
    const CGPoint onScreen = toScreen().apply(point);
    return view ? view->toScreen().inverted().apply(onScreen) : onScreen;
}

CGPoint UIView::convertPointFromView(CGPoint point, const UIView* view) const {
    const CGPoint onScreen = view ? view->toScreen().apply(point) : point;
    return toScreen().inverted().apply(onScreen);
}

CGRect UIView::convertRectToView(const CGRect& rect, const UIView* view) const {
    CGAffineTransform way = toScreen();
    if (view) way = way.then(view->toScreen().inverted());
    return onlyMoves(way) ? rect.offset(way.tx, way.ty) : way.apply(rect);
}

CGRect UIView::convertRectFromView(const CGRect& rect, const UIView* view) const {
    CGAffineTransform way = toScreen().inverted();
    if (view) way = view->toScreen().then(way);
    return onlyMoves(way) ? rect.offset(way.tx, way.ty) : way.apply(rect);
}
