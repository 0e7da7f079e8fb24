#include "platform/views/HostedWidget.h"

#include <QDialog>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <typeinfo>
#include <vector>

#include "platform/animation/ViewAnimator.h"
#include "platform/device/UIApplication.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/screens/UIViewController.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/Display.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/UIWindow.h"
#include "platform/views/ViewPainter.h"

QWidget* HostedWidget::stage_ = nullptr;
double HostedWidget::scale_ = 1;

namespace {

bool isRendering = false;  // a widget, for its covered part

std::vector<HostedWidget*>& all() {
    static std::vector<HostedWidget*> hosted;
    return hosted;
}

QRect toPixels(const CGRect& rect, double scale) {
    return QRectF(rect.origin.x * scale, rect.origin.y * scale, rect.size.width * scale,
                  rect.size.height * scale)
        .toAlignedRect();
}

/// Whether it holds things over the page and leaves the touches beside them to what lies below.
bool letsTouchesThrough(UIView& view, const CGRect& onScreen) {
    const CGRect part = view.convertRectFromView(onScreen, nullptr).intersection(view.bounds());
    const CGPoint end(part.origin.x + 0.99 * part.size.width, part.origin.y + 0.99 * part.size.height);
    return !view.pointInside(part.origin, nullptr) || !view.pointInside(end, nullptr);
}

/// Adds what the view and those in it paint. Holders without a background paint nothing.
void collectPainted(UIView& view, const CGRect& within, double scale, QRegion& painted) {
    if (view.isHidden() || view.alpha() < 0.01) return;
    const CGRect area = view.convertRectToView(view.bounds(), nullptr).intersection(within);
    const auto isHolder = [&] {
        return typeid(view) == typeid(UIView) || typeid(view) == typeid(UIWindow) ||
               dynamic_cast<const UIScrollView*>(&view) != nullptr || letsTouchesThrough(view, area);
    };
    if (!area.isEmpty() && (!view.backgroundColor().isClear() || !isHolder()))
        painted += toPixels(area, scale);
    const CGRect& inside = view.clipsToBounds() ? area : within;
    if (inside.isEmpty()) return;
    for (const auto& child : view.subviews()) collectPainted(*child, inside, scale, painted);
}

/// Whether another one has been presented over the view's screen, and stays.
bool isUnderScreen(const UIView& view) {
    for (const UIView* each = &view; each; each = each->superview()) {
        const auto* const screen = dynamic_cast<const UIViewController*>(each->nextResponder());
        const auto above = screen ? screen->presentedViewController() : nullptr;
        if (above && !above->isBeingDismissed()) return true;
    }
    return false;
}

/// What isn't on the screen may not hear the keyboard: a web page would still write into its fields, and send
/// them. Nor may anything under a window above the alerts, the pattern lock, nor an editor under a presented
/// screen. For web pages there see isCoveredWebPage.
bool mayHearKeys(const UIView& view, bool comesBack) {
    if (!view.window() || (comesBack && isUnderScreen(view))) return false;
    for (const UIView* each = &view; each; each = each->superview()) {
        if (each->isHidden()) return false;
        const auto* const scroller = dynamic_cast<const UIScrollView*>(each);
        if (!scroller || !scroller->isPagingEnabled()) continue;
        const CGRect place = view.convertRectToView(view.bounds(), scroller);
        const bool isOut = !comesBack && place.intersection(scroller->bounds()).isEmpty();
        if (isOut || scroller->isTurnedAwayFrom(view)) return false;
    }
    const auto windows = UIApplication::sharedApplication().windows();
    return windows.empty() || windows.back()->windowLevel() <= UIWindowLevelAlert;
}

/// A web page's list of choices, or a menu: windows of their own, which would stay above whatever has come.
void closeOpenLists(const QWidget& widget) {
    for (QWidget* const part : widget.findChildren<QWidget*>())
        if (part->windowType() == Qt::Popup && part->isVisible()) return void(part->close());
}

}  // namespace

HostedWidget::HostedWidget(UIView& view, QWidget* widget, std::function<CGRect()> place, bool comesBack)
    : view_(view), widget_(widget), place_(std::move(place)), comesBack_(comesBack) {
    all().push_back(this);
    if (stage_) widget->setParent(stage_);
    this->place();
}

HostedWidget::~HostedWidget() {
    std::erase(all(), this);
    if (!widget_) return;
    // It may be the sender of the signal that ends it.
    widget_->disconnect();
    widget_->hide();
    widget_->setParent(nullptr);
    widget_->deleteLater();
}

QPoint HostedWidget::inWidget(CGPoint point) const {
    const CGPoint corner = place_().origin;
    return {static_cast<int>((point.x - corner.x) * scale_), static_cast<int>((point.y - corner.y) * scale_)};
}

void HostedWidget::setStage(QWidget* stage, double scale) {
    stage_ = stage;
    scale_ = stage ? scale : 1;
    for (HostedWidget* hosted : all())
        if (hosted->widget_) {
            if (hosted->onScaled) hosted->onScaled();
            if (hosted->widget_->parentWidget() != stage) hosted->widget_->setParent(stage);
            hosted->place();
        }
}

void HostedWidget::placeAll() {
    for (HostedWidget* hosted : std::vector<HostedWidget*>(all()))
        if (std::ranges::count(all(), hosted) > 0) hosted->place();  // one before may have ended it
}

bool HostedWidget::hasKeyboard(const UIView& box) {
    return std::ranges::any_of(all(), [&box](const HostedWidget* hosted) {
        const QWidget* const widget = hosted->widget_;
        const QWidget* const typed = widget ? widget->window()->focusWidget() : nullptr;
        return typed && (typed == widget || widget->isAncestorOf(typed)) &&
               hosted->view_.isDescendantOfView(&box);
    });
}

const HostedWidget* HostedWidget::webPageWith(const QWidget* widget) {
    const auto found = std::ranges::find_if(all(), [widget](const HostedWidget* hosted) {
        const QWidget* const page = hosted->comesBack_ ? nullptr : hosted->widget_.data();
        return page && widget && (page == widget || page->isAncestorOf(widget));
    });
    return found == all().end() ? nullptr : *found;
}

bool HostedWidget::isCoveredWebPage(const QWidget* widget) {
    const HostedWidget* const page = webPageWith(widget);
    return page && (page->isCovered_ || KeyAnswers::keepsTyping());
}

void HostedWidget::revealWebPage(const QWidget* widget) {
    const HostedWidget* const page = webPageWith(widget);
    for (UIView* around = page ? page->view_.superview() : nullptr; around; around = around->superview()) {
        auto* const scroller = dynamic_cast<UIScrollView*>(around);
        if (!scroller) continue;
        const CGRect place = page->view_.convertRectToView(page->view_.bounds(), scroller);
        if (place.intersection(scroller->bounds()).isEmpty()) scroller->scrollRectToVisible(place, false);
    }
}

void HostedWidget::notePainted(const QWidget* widget) {
    const HostedWidget* const page = isRendering ? nullptr : webPageWith(widget);
    // The page is a part of its widget, which itself is painted with the stage.
    if (page && page->widget_ != widget && !page->covered_.isEmpty()) page->view_.setNeedsDisplay();
}

void HostedWidget::redrawAll() {
    for (HostedWidget* hosted : all()) hosted->view_.setNeedsDisplay();
}

void HostedWidget::place() {
    if (!widget_) return;
    isCovered_ = !comesBack_ && isUnderScreen(view_);
    if (const bool hears = mayHearKeys(view_, comesBack_); widget_->isEnabled() != hears) {
        if (!hears) {
            // Else Qt would press the tab key in it, which ends the edit and begins one in the next field.
            widget_->clearFocus();
            // What an input method still showed is typed then, and a script that hears of it may end the
            // edit.
            if (std::ranges::count(all(), this) == 0) return;
            // A web page's file chooser would let nobody at what has come, and couldn't be used itself.
            for (QDialog* const open : widget_->findChildren<QDialog*>()) open->reject();
        }
        widget_->setEnabled(hears);
        if (hears && view_.isFirstResponder()) widget_->setFocus();
    }
    const CGRect own = place_();
    if (!stage_) {
        const QSize size(std::max(1, static_cast<int>(std::lround(own.size.width))),
                         std::max(1, static_cast<int>(std::lround(own.size.height))));
        if (widget_->size() != size) widget_->resize(size);
        if (widget_->isHidden()) widget_->show();
        return;
    }
    CGRect onScreen = view_.convertRectToView(own, nullptr);
    const QRect pixels = toPixels(onScreen, scale_);
    // While its page slides the widget is a part of the page's picture.
    bool seen = !isAside && view_.window() && !ViewAnimator::shared().isOnItsWay(view_);
    CGRect visible = onScreen;
    for (const UIView* view = &view_; view && seen; view = view->superview()) {
        seen = !view->isHidden() && view->alpha() > 0.99;
        if (view->clipsToBounds())
            visible = visible.intersection(view->convertRectToView(view->bounds(), nullptr));
    }
    const QRegion whole(toPixels(visible, scale_).intersected(pixels));
    const QRegion free = seen ? whole - coveredPart(visible) : QRegion();
    if (widget_->geometry() != pixels) widget_->setGeometry(pixels);
    // An empty mask means none; the widget must stay shown to keep the keyboard. A mask as large as the
    // widget would leave the stage's knowledge of what covers it out of date, and a browser white.
    QRegion mask = free.isEmpty() ? QRegion(-9, -9, 1, 1) : free.translated(-pixels.topLeft());
    if (mask == QRegion(widget_->rect())) mask = QRegion();
    if (mask != widget_->mask()) {
        mask.isEmpty() ? widget_->clearMask() : widget_->setMask(mask);
        // What comes to light again doesn't paint itself.
        widget_->update();
        for (QWidget* const part : widget_->findChildren<QWidget*>()) part->update();
    }
    if (widget_->isHidden()) widget_->show();
    const QRegion covered = (whole - free).translated(-pixels.topLeft());
    if (covered != std::exchange(covered_, covered)) view_.setNeedsDisplay();
    if (free.isEmpty()) closeOpenLists(*widget_);  // last: who hears of it may end the edit
}

/// In the stage's pixels: all that is painted after the view.
QRegion HostedWidget::coveredPart(const CGRect& onScreen) const {
    QRegion painted;
    for (const UIView* view = &view_; view->superview(); view = view->superview()) {
        bool after = false;
        for (const auto& sibling : view->superview()->subviews()) {
            if (after) collectPainted(*sibling, onScreen, scale_, painted);
            after = after || sibling.get() == view;
        }
    }
    bool above = false;
    for (const auto& window : UIApplication::sharedApplication().windows()) {
        if (above) collectPainted(*window, onScreen, scale_, painted);
        above = above || window.get() == view_.window();
    }
    return painted;
}

void HostedWidget::draw(CGContext& context) {
    const bool onlyCovered = stage_ && !ViewPainter::isTakingPicture();
    if (!widget_ || isAside || (onlyCovered && covered_.isEmpty())) return;
    const CGRect place = place_();
    if (place.isEmpty()) return;
    // The device may have been turned while its page was away.
    if (stage_ && !onlyCovered)
        widget_->resize(toPixels(view_.convertRectToView(place, nullptr), scale_).size());
    QPainter& painter = context.painter();
    painter.save();
    painter.translate(toQt(place.origin));
    painter.scale(place.size.width / widget_->width(), place.size.height / widget_->height());
    if (onlyCovered) painter.setClipRegion(covered_, Qt::IntersectClip);
    isRendering = true;
    widget_->render(&painter, QPoint(), QRegion(), QWidget::DrawChildren | QWidget::IgnoreMask);
    isRendering = false;
    painter.restore();
}
