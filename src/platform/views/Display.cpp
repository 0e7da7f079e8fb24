#include "platform/views/Display.h"

#include <QCoreApplication>
#include <QImage>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <ctime>

#include "platform/animation/ViewAnimator.h"
#include "platform/controls/EditorHost.h"
#include "platform/device/DeviceRecord.h"
#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSDate.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/HostedWidget.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/StatusBar.h"
#include "platform/views/TouchDispatcher.h"
#include "platform/views/UIWindow.h"
#include "platform/views/ViewPainter.h"

namespace {
constexpr size_t mostDirtyAreas = 8;
constexpr double frameTime = 1.0 / 60;

CGFloat areaOf(const CGRect& rect) {
    return rect.size.width * rect.size.height;
}
}  // namespace

struct Display::Surface {
    QImage image;
};

Display& Display::main() {
    static auto* display = new Display;  // views that die last still find it
    return *display;
}

Display::Display() : surface_(std::make_unique<Surface>()), touches_(std::make_unique<TouchDispatcher>()) {
    QtLoopHost::install();
    pixelScale_ = DeviceRecord::current().scale;
    const auto held = DeviceRecord::current().orientation;
    if (held >= UIDeviceOrientationPortrait && held <= UIDeviceOrientationLandscapeRight)
        orientation_ = static_cast<UIInterfaceOrientation>(held);
    NSNotificationCenter::defaultCenter().addObserver(this, UIDeviceOrientationDidChangeNotification,
                                                      [this](const NSNotification&) { turnWithDevice(); });
}

Display::~Display() = default;

CGSize Display::size() const {
    const CGSize upright = DeviceRecord::current().screen;
    return orientation_ >= UIInterfaceOrientationLandscapeRight ? CGSize{upright.height, upright.width}
                                                                : upright;
}

void Display::setPixelScale(CGFloat scale) {
    if (scale <= 0 || scale == pixelScale_) return;
    pixelScale_ = scale;
    setNeedsDisplayInRect({{}, size()});
}

// ---- Drawing

void Display::setNeedsDisplayInRect(const CGRect& rect) {
    CGRect area = rect.intersection({{}, size()});
    if (area.isEmpty()) return;
    for (const CGRect& known : dirty_)
        if (known.united(area) == known) return;
    // Areas that nearly touch are painted as one.
    for (size_t i = 0; i < dirty_.size();) {
        const CGRect both = dirty_[i].united(area);
        if (areaOf(both) <= 1.3 * (areaOf(dirty_[i]) + areaOf(area)) || dirty_.size() >= mostDirtyAreas) {
            area = both;
            dirty_.erase(dirty_.begin() + static_cast<long>(i));
            i = 0;
        } else {
            ++i;
        }
    }
    dirty_.push_back(area);
    schedule();
}

void Display::setNeedsLayout() {
    needsLayout_ = true;
    schedule();
}

void Display::schedule(double atLeast) {
    if (scheduled_ || drawing_) return;
    scheduled_ = true;
    RunLoop& loop = RunLoop::main();
    const double rest = loop.hasManualClock() ? 0 : lastDrawing_ + frameTime - loop.now();
    const double wait = std::max(rest, atLeast);
    loop.callAfter(wait, [this] {
        scheduled_ = false;
        drawIfNeeded();
    });
}

void Display::layoutWindows() {
    // A layout may ask for another one, but not for ever.
    for (int round = 0; needsLayout_ && round < 5; ++round) {
        needsLayout_ = false;
        for (const auto& window : UIApplication::sharedApplication().windows()) window->layoutIfNeeded();
    }
}

void Display::prepareSurface() {
    const QSize pixels(static_cast<int>(std::lround(size().width * pixelScale_)),
                       static_cast<int>(std::lround(size().height * pixelScale_)));
    if (surface_->image.size() == pixels) return;
    surface_->image = QImage(pixels, QImage::Format_RGB32);
    surface_->image.fill(Qt::black);
    dirty_.assign(1, {{}, size()});
}

void Display::drawIfNeeded() {
    if (drawing_) return;
    drawing_ = true;
    layoutWindows();
    prepareSurface();
    const std::vector<CGRect> areas = std::exchange(dirty_, {});
    for (const CGRect& area : areas) paint(area);
    drawing_ = false;
    if (!areas.empty()) {
        lastDrawing_ = RunLoop::main().now();
        HostedWidget::placeAll();
        if (changed_)
            for (const CGRect& area : areas) changed_(area);
    }
    // Drawing may change what was just drawn; a view that always does so doesn't keep the loop from resting.
    if (!dirty_.empty() || needsLayout_) schedule(frameTime);
}

void Display::paint(const CGRect& area) {
    QPainter painter(&surface_->image);
    const QRectF pixels(area.origin.x * pixelScale_, area.origin.y * pixelScale_,
                        area.size.width * pixelScale_, area.size.height * pixelScale_);
    const QRect whole = pixels.toAlignedRect();
    painter.setClipRect(whole);
    painter.fillRect(whole, Qt::black);
    const PaintedTexts::Surface screen(painter, whole, pixelScale_);
    // What shares a pixel with the area is painted too.
    const CGRect covered(whole.x() / pixelScale_, whole.y() / pixelScale_, whole.width() / pixelScale_,
                         whole.height() / pixelScale_);
    QTransform toPixels;
    toPixels.scale(pixelScale_, pixelScale_);
    bool barDrawn = false;
    const auto drawBar = [&] {
        if (std::exchange(barDrawn, true)) return;
        painter.setWorldTransform(toPixels);
        const PaintedTexts::Pause ofTheDevice;
        StatusBar::draw(painter, size().width, covered);
    };
    for (const auto& window : UIApplication::sharedApplication().windows()) {
        if (window->windowLevel() >= UIWindowLevelStatusBar) drawBar();
        ViewPainter(painter).paint(*window, toPixels, covered);
    }
    drawBar();
}

std::shared_ptr<UIImage> Display::picture() {
    const ViewPainter::TakingPicture taking;
    HostedWidget::redrawAll();
    ViewAnimator::shared().refresh();
    drawIfNeeded();
    return fromQt(surface_->image.copy(), pixelScale_);
}

const QImage& Display::pixels() const {
    return surface_->image;
}

// ---- Input

bool Display::touch(UITouchPhase phase, CGPoint point, int finger, std::optional<double> time) {
    if (phase != UITouchPhase::Moved) drawIfNeeded();
    return touches_->touch(phase, point, finger, time.value_or(RunLoop::main().now()));
}

std::shared_ptr<const void> Display::followWholeWay() {
    if (const auto known = wholeWay_.lock()) return known;
    constexpr auto skipping = Qt::AA_CompressHighFrequencyEvents;
    const bool usual = QCoreApplication::testAttribute(skipping);
    QCoreApplication::setAttribute(skipping, false);
    const std::shared_ptr<const void> kept(
        this, [usual](const void*) { QCoreApplication::setAttribute(skipping, usual); });
    wholeWay_ = kept;
    return kept;
}

bool Display::isPressed(const UIView& view) const {
    return touches_->isPressed(view);
}

bool Display::isMeantForWhatHasGone(CGPoint point, double time) const {
    return touches_->isMeantForWhatHasGone(point, time);
}

void Display::cancelTouches() {
    touches_->cancelAll();
}

void Display::wheel(CGPoint at, CGPoint way) {
    drawIfNeeded();
    touches_->wheel(at, way);
}

void Display::zoom(CGPoint at, CGFloat factor) {
    drawIfNeeded();
    touches_->zoom(at, factor);
}

bool Display::typeText(const std::string& text) {
    KeyAnswers::typed();
    return EditorHost::typeText(text);
}

bool Display::pressKey(const std::string& name) {
    return KeyAnswers::press(name) || EditorHost::pressKey(name);
}

// ---- Turning

void Display::setOrientation(UIDeviceOrientation orientation) {
    UIDevice::currentDevice().setOrientation(orientation);
}

void Display::turnWithDevice() {
    const auto held = UIDevice::currentDevice().orientation();
    if (held < UIDeviceOrientationPortrait || held > UIDeviceOrientationLandscapeRight) return;
    const auto wanted = static_cast<UIInterfaceOrientation>(held);
    // The front-most screen decides; alerts have none and turn with what is below.
    std::shared_ptr<UIViewController> root;
    for (const auto& window : UIApplication::sharedApplication().windows())
        if (window->rootViewController()) root = window->rootViewController();
    if (root) {
        const auto top = root->topmostPresentedViewController();
        if (!top->shouldAutorotate() || !(top->supportedInterfaceOrientations() & 1u << wanted)) return;
    }
    turnInterface(wanted);
}

void Display::turnInterface(UIInterfaceOrientation orientation) {
    if (orientation == orientation_) return;
    const UIInterfaceOrientation old = orientation_;
    touches_->cancelAll();
    const auto windows = UIApplication::sharedApplication().windows();
    for (const auto& window : windows)
        if (const auto root = window->rootViewController()) root->rotate(orientation, 0.4, false);
    orientation_ = orientation;
    UIApplication::sharedApplication().setStatusBarOrientation(orientation);
    for (const auto& window : windows) window->screenTurned();
    for (const auto& window : windows)
        if (const auto root = window->rootViewController()) root->rotate(old, 0, true);
    if (changed_) changed_({});
    setNeedsDisplayInRect({{}, size()});
}

void Display::statusBarChanged() {
    for (const auto& window : UIApplication::sharedApplication().windows()) window->screenTurned();
    setNeedsDisplayInRect({{}, size()});
}
