// The surface that page views and charts paint on: shapes, gradients, texts and pictures in whole pixels,
// colours as 0xAARRGGBB. A new clip replaces the one before instead of narrowing it.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "os/base/String.h"
#include "os/graphics/Font.h"
#include "os/graphics/Geometry.h"

class Bitmap;
class CGContext;
class ImageExt;
class UIImage;

/// The direction of a gradient; any other value paints nothing.
enum _FillType { FillLeftToRight = 0, FillTopToBottom = 1, FillDiagonal = 2 };

class Graphics : public Object {
  public:
    /// The context belongs to the caller and must outlive the surface.
    Graphics(CGContext* context, int width, int height);
    ~Graphics() override;

    CGContext* getContext() const { return context_; }

    RectExt getClipBounds() const;
    void setClip(const RectExt& rect, int radius = 0);
    /// Removes any clip.
    void setClip();
    void ClipRoundRect(const RectExt& rect, int radius);

    /// Filled unless the fill colour is fully transparent, stroked unless the width is 0.
    void drawRectangle(uint32_t borderColor, const RectExt& rect, int borderWidth, uint32_t fillColor);
    /// A frame one pixel wide along the inside.
    void drawRectangle(const RectExt& rect, uint32_t color);
    void drawRoundRect(uint32_t borderColor, const RectExt& rect, int radius, uint32_t fillColor,
                       int lineWidth);
    /// The same with lines of different widths, which lie between both rectangles.
    void drawRoundFrame(uint32_t borderColor, const RectExt& rect, const RectExt& inside, int radius,
                        uint32_t fillColor);
    void fillRectangle(uint32_t color, const RectExt& rect);
    void fillRectangle(uint32_t color);
    /// Lines along the edges, inside, or around the rectangle when the widths are negative.
    void fillEdges(uint32_t color, const RectExt& rect, const UIEdgeInsets& widths);
    void fillGradienRectangle(uint32_t from, uint32_t to, const RectExt& rect, _FillType type);
    /// Dashes of 3 and gaps of 3 unless solid.
    void drawLine(uint32_t color, int x1, int y1, int x2, int y2, int width, bool solid);
    /// A slice of a pie; angles in radians, growing clockwise on the screen.
    void drawArc(const PointExt& center, int radius, double startAngle, double endAngle, uint32_t color);
    /// Its outline.
    void drawArcRect(const PointExt& center, int radius, double startAngle, double endAngle, uint32_t color);
    void drawEllipes(uint32_t borderColor, int x1, int y1, int x2, int y2, int lineWidth, uint32_t fillColor);
    void drawEllipes(uint32_t borderColor, const PointExt& center, int radiusX, int radiusY, bool filled,
                     uint32_t fillColor);
    void drawCircle(uint32_t borderColor, const PointExt& center, int radius, bool filled,
                    uint32_t fillColor);
    void fillEllipes(uint32_t color, int x1, int y1, int x2, int y2);
    void drawTriangle(uint32_t borderColor, const PointExt& one, const PointExt& two, const PointExt& three,
                      bool filled, uint32_t fillColor, double alpha);

    /// Wrapped text. With AlignCenter or AlignMiddle every line is measured and placed; else the text flows
    /// from the rectangle's corner until its height is used up.
    void drawString(const JRef<Font*>& font, const JRef<String*>& text, const RectExt& rect, uint32_t color,
                    int alignment, int minRowHeight = 0);
    /// Of a part of the text, in UTF-16 units.
    void drawString(const JRef<Font*>& font, std::u16string_view text, int start, int count,
                    const RectExt& rect, uint32_t color, int alignment, int minRowHeight = 0);
    /// One line, cut off at the rectangle's edge.
    void drawSingleLineString(const JRef<Font*>& font, const JRef<String*>& text, const RectExt& rect,
                              uint32_t color, int horizontal, int vertical);
    /// A text that reads upwards along the rectangle's right side.
    void drawVerticalString(const JRef<Font*>& font, const JRef<String*>& text, const RectExt& rect,
                            uint32_t color);
    /// The underline and strike lines of one line of text.
    void DrawStyle(int fontFlags, uint32_t color, const RectExt& line);

    void drawImage(const JRef<ImageExt*>& image, const RectExt& to, const RectExt* from = nullptr);
    /// Only what lies inside a rectangle with round corners.
    void drawImageWithin(const JRef<ImageExt*>& image, const RectExt& to, const RectExt& outline, int radius);
    /// Only what the lines of such a rectangle leave.
    void drawImageWithin(const JRef<ImageExt*>& image, const RectExt& to, const RectExt& outline, int radius,
                         const RectExt& inside);
    void drawImage(ImageExt* image, const RectExt& to, const RectExt* from = nullptr);
    void drawImage(const JRef<Bitmap*>& bitmap, const RectExt& to, const RectExt* from = nullptr);

    /// False when there is no picture or the file can't be written.
    static bool ImageToFileByPNG(const JRef<ImageExt*>& image, const JRef<String*>& path);
    static bool UIImageToFileByPNG(const std::shared_ptr<UIImage>& image, const char* path);
    static bool UIImageToFileByJPEG(const std::shared_ptr<UIImage>& image, const char* path, float quality);

  private:
    struct Line;
    /// What is free beside a line stands before it by this many halves.
    void drawLines(const std::vector<Line>& lines, Font& font, int rowHeight, uint32_t color, int halves);

    RectExt area_;
    CGContext* context_;
};

namespace Utils {
/// From one colour to the other and back; an odd size leaves its last row or column unpainted.
void drawBothGradien(Graphics& graphics, const RectExt& rect, uint32_t one, uint32_t two, _FillType type);
}  // namespace Utils
