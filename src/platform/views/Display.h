// The device's screen: composes the windows into one picture, and takes in touches and keys. With a window
// on the desktop or without one everything runs the same: drawing is a task of the run loop that comes
// before each touch, never a part of the window system's own drawing.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/WeakRef.h"
#include "platform/device/UIApplication.h"
#include "platform/device/UIDevice.h"
#include "platform/views/UITouch.h"

class CGContext;
class QImage;
class QPainter;
class TouchDispatcher;
class UIImage;
class UIResponder;
class UIView;
class UIWindow;

class Display : public Weakable {
  public:
    static Display& main();

    // ---- What is seen ----

    /// Points, as the device is held now.
    CGSize size() const;
    /// Lays out and paints what has changed, if anything has. Runs by itself on the next turn after a change.
    void drawIfNeeded();
    /// In points of the screen.
    void setNeedsDisplayInRect(const CGRect& rect);
    void setNeedsLayout();
    /// The composed screen, editors and web views included.
    std::shared_ptr<UIImage> picture();
    /// Pixels of a point: the device's scale, times the zoom of the desktop's window.
    CGFloat pixelScale() const { return pixelScale_; }
    void setPixelScale(CGFloat scale);

    // ---- What comes in ----

    /// A finger at a point of the screen. Answers whether a view took it.
    /// The time counts seconds on the window system's clock: a tap that has waited for a busy client is still
    /// the second of a double tap. Without one it happens now.
    bool touch(UITouchPhase phase, CGPoint point, int finger = 0, std::optional<double> time = {});
    /// For views that a finger draws on: as long as somebody keeps the answer, each place on its way is told.
    /// Else the window system may tell only the last one after work, so that a slow page keeps up with it.
    std::shared_ptr<const void> followWholeWay();
    /// The desktop has taken the fingers that are down for a gesture of its own.
    void cancelTouches();
    /// A finger that came down on the view, or in it, may still tap there.
    bool isPressed(const UIView& view) const;
    /// See TouchDispatcher.
    bool isMeantForWhatHasGone(CGPoint point, double time) const;
    /// The wheel, in points to scroll.
    void wheel(CGPoint at, CGPoint way);
    /// Scales the content at the point, as two fingers do.
    void zoom(CGPoint at, CGFloat factor);
    /// Typed text goes to the editor that has the keyboard; false when there is none.
    bool typeText(const std::string& text);
    /// "Return" and "Escape" answer a box that asks something. Otherwise the editor takes them, and
    /// "Backspace", "Delete", "Left", "Right", "Home", "End", "SelectAll", "Copy", "Paste", "Cut", "Undo".
    bool pressKey(const std::string& name);
    /// Holds the device another way: windows and screens turn with it if the screen on top bears that.
    void setOrientation(UIDeviceOrientation orientation);
    UIInterfaceOrientation interfaceOrientation() const { return orientation_; }
    /// Turns windows and screens whatever the screen on top says; a new one calls it that bears only that
    /// way.
    void turnInterface(UIInterfaceOrientation orientation);
    /// Turns as the device is held, if the screen on top bears that; a screen above it has gone.
    void turnWithDevice();
    /// The status bar came or went: the screens below it make room.
    void statusBarChanged();

    // ---- For the desktop's window ----

    /// The pixels painted last.
    const QImage& pixels() const;
    /// Called after each drawing with the area that changed; an empty one says that the screen has turned.
    void setOnChanged(std::function<void(const CGRect&)> changed) { changed_ = std::move(changed); }

  private:
    Display();
    ~Display();
    /// The next drawing, in so many seconds or later.
    void schedule(double atLeast = 0);
    void layoutWindows();
    void paint(const CGRect& area);
    void prepareSurface();

    struct Surface;
    std::unique_ptr<Surface> surface_;
    std::unique_ptr<TouchDispatcher> touches_;
    std::weak_ptr<const void> wholeWay_;
    std::vector<CGRect> dirty_;
    std::function<void(const CGRect&)> changed_;
    UIInterfaceOrientation orientation_ = UIInterfaceOrientationPortrait;
    CGFloat pixelScale_ = 1;
    double lastDrawing_ = -1;
    bool scheduled_ = false;
    bool needsLayout_ = false;
    bool drawing_ = false;
};
