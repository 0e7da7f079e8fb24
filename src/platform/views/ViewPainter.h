// Paints a tree of views in one pass, visiting only what lies in the area asked for. Views that are
// translucent as a whole, cut to round corners or in a transition are composed apart first.
#pragma once

#include <memory>

#include "platform/views/UIView.h"

class QImage;
class QPainter;
class QTransform;

class ViewPainter {
  public:
    explicit ViewPainter(QPainter& painter) : painter_(painter) {}

    /// The area is in the coordinates of the view's parent, which the transform takes to pixels. Those
    /// outside the painter's clip aren't touched.
    void paint(UIView& view, const QTransform& toPixels, const CGRect& area);

    /// The view with all inside, without its own place, alpha and hiding.
    static std::shared_ptr<UIImage> picture(UIView& view, CGSize size, CGFloat scale);
    /// What is drawn now won't be covered by the editors and web views of the window system: draw them too.
    static bool isTakingPicture() { return pictures_ > 0; }
    /// The view that draws its content to the screen now, or none.
    static UIView* viewOnScreen() { return pictures_ > 0 ? nullptr : drawing_; }
    struct TakingPicture {
        TakingPicture() { ++pictures_; }
        ~TakingPicture() { --pictures_; }
    };
    /// Pictures taken meanwhile are kept, and not only shown for a moment: they have all photos in them, also
    /// those that are still being read.
    struct KeepingPictures {
        KeepingPictures() { ++keeping_; }
        ~KeepingPictures() { --keeping_; }
    };
    static bool isKeepingPictures() { return keeping_ > 0; }

  private:
    struct Look;
    void content(UIView& view, const Look& look, const QTransform& toPixels, const CGRect& area,
                 CGFloat alpha);
    void background(const Look& look, const QTransform& toPixels, const CGRect& visible);
    void border(const UIView& view, const CGRect& bounds, const QTransform& toPixels);
    void composeApart(UIView& view, const Look& look, const QTransform& toPixels, const CGRect& area);
    QImage contentImage(UIView& view, const Look& look, const QTransform& toPixels);

    QPainter& painter_;
    static int pictures_;
    static int keeping_;
    static UIView* drawing_;
};
