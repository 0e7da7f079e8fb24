// What everything is drawn with: a surface with a current clip, colours, line style and origin. Views get one
// for their part of the window; a CGBitmapContext draws into a picture of its own. y grows downwards.
#pragma once

#include <memory>
#include <string_view>

#include "platform/base/CGGeometry.h"
#include "platform/graphics/CGPath.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIFont.h"

class QBrush;
class QPainter;
class UIImage;

enum CGPathDrawingMode { CGPathFill, CGPathStroke, CGPathFillStroke };
enum CGLineCap { CGLineCapButt, CGLineCapRound, CGLineCapSquare };
enum CGLineJoin { CGLineJoinMiter, CGLineJoinRound, CGLineJoinBevel };

class CGContext {
  public:
    /// Draws with a painter that somebody else began and ends. The size is that of the drawing area.
    CGContext(QPainter& painter, CGSize size);
    virtual ~CGContext();
    CGContext(const CGContext&) = delete;
    CGContext& operator=(const CGContext&) = delete;

    CGSize size() const { return size_; }

    /// Clip, colours, line style, opacity and origin. A restore without a save does nothing and answers
    /// false.
    void saveGState();
    bool restoreGState();

    /// Each clip narrows the one before.
    void clipToRect(const CGRect& rect);
    void clipToPath(const CGPath& path);
    /// The box around what can still be drawn to.
    CGRect clipBoundingBox() const;

    void translate(CGFloat dx, CGFloat dy);
    void scale(CGFloat sx, CGFloat sy);
    /// Radians, clockwise on the screen.
    void rotate(CGFloat angle);

    void setFillColor(const UIColor& color);
    void setStrokeColor(const UIColor& color);
    /// Multiplies the alpha of all that is drawn from now on.
    void setAlpha(CGFloat alpha);
    void setLineWidth(CGFloat width);
    void setLineCap(CGLineCap cap);
    void setLineJoin(CGLineJoin join);
    /// Dashes and gaps of these lengths; 0 for a solid line.
    void setLineDash(CGFloat on, CGFloat off);

    void fillRect(const CGRect& rect);
    /// Puts a frame's outer and inner edges on whole pixels; thin lines take the same number everywhere.
    void placeFrame(CGRect& outer, CGRect& inner) const;
    void strokeRect(const CGRect& rect);
    /// Lines in the fill colour along the edges, inside, or around the rectangle when the widths are
    /// negative. They end where its fill does.
    void fillEdges(const CGRect& rect, const UIEdgeInsets& widths);
    void drawPath(const CGPath& path, CGPathDrawingMode mode);
    void fillPath(const CGPath& path) { drawPath(path, CGPathFill); }
    void strokePath(const CGPath& path) { drawPath(path, CGPathStroke); }
    /// Runs on in the end colours past both points: the whole clip is painted.
    void drawLinearGradient(const UIColor& from, const UIColor& to, CGPoint start, CGPoint end);

    /// The whole picture, stretched to fill the rectangle; nine-patch pictures keep their borders.
    void drawImage(const UIImage& image, const CGRect& rect, CGFloat alpha = 1);
    /// A part of the picture, given in its own points.
    void drawImagePart(const UIImage& image, const CGRect& part, const CGRect& rect, CGFloat alpha = 1);
    /// The picture through a mask: where the mask is white it shows, where it is black it doesn't.
    void drawImage(const UIImage& image, const CGRect& rect, const UIImage& greyMask);

    /// Texts are drawn in the fill colour. One line from its top-left corner; answers its width.
    CGFloat drawText(std::string_view text, CGPoint point, const UIFont& font);
    CGFloat drawText(std::u32string_view text, CGPoint point, const UIFont& font);
    /// Lines from the rectangle's top, as many as fit (at least one), nothing outside the rectangle.
    /// Answers the size of what was drawn.
    CGSize drawText(std::string_view text, const CGRect& rect, const UIFont& font,
                    UILineBreakMode lineBreakMode = UILineBreakModeWordWrap,
                    UITextAlignment alignment = UITextAlignmentLeft, int numberOfLines = 0);

    /// For the platform layer only.
    QPainter& painter();

  protected:
    struct State;
    explicit CGContext(CGSize size);
    void begin(QPainter& painter);

  private:
    void setSmooth(bool on);
    void applyRoundClip();
    bool fillRoundClip(const CGRect& rect, const QBrush& brush);

    QPainter* painter_ = nullptr;
    CGSize size_;
    std::unique_ptr<State> state_;
};

/// A picture to draw into: transparent at first, or opaque white.
class CGBitmapContext : public CGContext {
  public:
    /// The size is in points; with a scale of 2 it holds twice as many pixels each way.
    explicit CGBitmapContext(CGSize size, CGFloat scale = 1, bool opaque = false);
    ~CGBitmapContext() override;

    int pixelWidth() const;
    int pixelHeight() const;
    /// The content as it is now; later drawing doesn't change it. None for a context without pixels.
    std::shared_ptr<UIImage> makeImage();
    /// The content, or a part of it in pixels, stretched to fill the rectangle.
    void drawInContext(CGContext& context, const CGRect& rect, const CGRect* part = nullptr) const;

  private:
    struct Surface;
    std::unique_ptr<Surface> surface_;
    CGFloat scale_;
    bool isEmpty_ = false;  // a size without pixels
};
