#include "os/graphics/Graphics.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "os/image/Bitmap.h"
#include "os/image/ImageExt.h"
#include "os/utils/Paths.h"
#include "platform/base/Unicode.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/TextPictures.h"
#include "platform/graphics/UIImage.h"

namespace {

UIColor color(uint32_t argb) {
    return UIColor::colorWithARGB(argb);
}
bool isVisible(uint32_t argb) {
    return argb > 0x00FFFFFF;
}

/// Lines of an odd width are drawn through the middle of pixels, else they would smear over two.
CGRect onPixels(const RectExt& rect, int lineWidth) {
    const CGFloat half = lineWidth % 2 ? 0.5 : 0;
    return rect.GetCGRect().inset(half, half);
}

/// What is drawn, from UTF-16 units, without line feeds.
void readCharacters(std::u32string& to, std::u16string_view text) {
    to.clear();
    for (size_t i = 0; i < text.size();) {
        const char32_t character = TextPictures::next(text, i);
        if (character != '\n') to += character;
    }
}

/// Keeps the context's state for the length of a block.
class Kept {
  public:
    explicit Kept(CGContext& context) : context_(context) { context_.saveGState(); }
    ~Kept() { context_.restoreGState(); }
    Kept(const Kept&) = delete;
    Kept& operator=(const Kept&) = delete;

  private:
    CGContext& context_;
};

CGPath pieSlice(const PointExt& center, int radius, double startAngle, double endAngle) {
    CGPath path;
    const CGPoint middle{double(center.x), double(center.y)};
    path.moveTo(middle);
    path.addArc(middle, radius, startAngle, endAngle, false);
    path.close();
    return path;
}

}  // namespace

/// A line of text where it is drawn.
struct Graphics::Line {
    std::u16string_view text;
    int x = 0;
    int y = 0;
    int width = 0;
};

Graphics::Graphics(CGContext* context, int width, int height)
    : area_(0, 0, width, height), context_(context) {
    context_->saveGState();
}
Graphics::~Graphics() {
    context_->restoreGState();
}

RectExt Graphics::getClipBounds() const {
    return RectExt(context_->clipBoundingBox());
}

void Graphics::setClip() {
    context_->restoreGState();
    context_->saveGState();
}

void Graphics::setClip(const RectExt& rect, int radius) {
    setClip();
    if (radius != 0)
        ClipRoundRect(rect, radius);
    else
        context_->clipToRect(rect.GetCGRect());
}

void Graphics::ClipRoundRect(const RectExt& rect, int radius) {
    context_->clipToPath(CGPath::withRoundedRect(rect.GetCGRect(), radius));
}

void Graphics::drawRectangle(uint32_t borderColor, const RectExt& rect, int borderWidth, uint32_t fillColor) {
    if (isVisible(fillColor)) fillRectangle(fillColor, rect);
    if (borderWidth <= 0) return;
    context_->setStrokeColor(color(borderColor));
    context_->setLineWidth(borderWidth);
    context_->strokeRect(rect.GetCGRect());
}

void Graphics::drawRectangle(const RectExt& rect, uint32_t frameColor) {
    drawRectangle(frameColor, rect, 1, 0);
}

void Graphics::drawRoundRect(uint32_t borderColor, const RectExt& rect, int radius, uint32_t fillColor,
                             int lineWidth) {
    context_->setFillColor(color(fillColor));
    context_->setStrokeColor(color(borderColor));
    context_->setLineWidth(lineWidth);
    context_->drawPath(CGPath::withRoundedRect(onPixels(rect, lineWidth), radius), CGPathFillStroke);
}

void Graphics::drawRoundFrame(uint32_t borderColor, const RectExt& rect, const RectExt& inside, int radius,
                              uint32_t fillColor) {
    CGRect outer = rect.GetCGRect(), inner = inside.GetCGRect();
    context_->placeFrame(outer, inner);
    const CGPath outline = CGPath::withRoundedRect(outer, radius);
    if (isVisible(fillColor)) {
        CGPath ground = outline;
        if (borderColor >> 24 == 0xFF && !inner.isEmpty()) {
            // To the middle of the lines, else it would shine through along their smooth edges.
            ground = {};
            ground.addInsideOfRounded(
                outer, radius,
                {(outer.origin.x + inner.origin.x) / 2, (outer.origin.y + inner.origin.y) / 2,
                 (outer.size.width + inner.size.width) / 2, (outer.size.height + inner.size.height) / 2});
        }
        context_->setFillColor(color(fillColor));
        context_->fillPath(ground);
    }
    if (!isVisible(borderColor)) return;
    CGPath frame = outline;
    if (!inner.isEmpty()) frame.addInsideOfRounded(outer, radius, inner);
    context_->setFillColor(color(borderColor));
    context_->fillPath(frame);
}

void Graphics::fillRectangle(uint32_t fillColor, const RectExt& rect) {
    context_->setFillColor(color(fillColor));
    context_->fillRect(rect.GetCGRect());
}
void Graphics::fillRectangle(uint32_t fillColor) {
    fillRectangle(fillColor, area_);
}

void Graphics::fillEdges(uint32_t edgeColor, const RectExt& rect, const UIEdgeInsets& widths) {
    context_->setFillColor(color(edgeColor));
    context_->fillEdges(rect.GetCGRect(), widths);
}

void Graphics::fillGradienRectangle(uint32_t from, uint32_t to, const RectExt& rect, _FillType type) {
    if (type < FillLeftToRight || type > FillDiagonal) return;
    const CGRect all = rect.GetCGRect();
    const CGPoint end{type == FillTopToBottom ? all.origin.x : all.right(),
                      type == FillLeftToRight ? all.origin.y : all.bottom()};
    const Kept kept(*context_);
    context_->clipToRect(all);
    context_->drawLinearGradient(color(from), color(to), all.origin, end);
}

void Graphics::drawLine(uint32_t lineColor, int x1, int y1, int x2, int y2, int width, bool solid) {
    const bool isUpright = x1 == x2, isLevel = y1 == y2;
    if (solid && width == 1 && (isUpright || isLevel)) {
        return fillRectangle(lineColor, {std::min(x1, x2), std::min(y1, y2), std::max(1, std::abs(x2 - x1)),
                                         std::max(1, std::abs(y2 - y1))});
    }
    const Kept kept(*context_);
    context_->setStrokeColor(color(lineColor));
    context_->setLineWidth(width);
    context_->setLineDash(solid ? 0 : 3, 3);
    context_->setLineCap(solid ? CGLineCapRound : CGLineCapButt);
    const double half = width % 2 ? 0.5 : 0;
    const double right = isUpright ? half : 0, down = isLevel ? half : 0;
    CGPath line;
    line.moveTo({x1 + right, y1 + down});
    line.lineTo({x2 + right, y2 + down});
    context_->strokePath(line);
}

void Graphics::drawArc(const PointExt& center, int radius, double startAngle, double endAngle,
                       uint32_t fillColor) {
    context_->setFillColor(color(fillColor));
    context_->fillPath(pieSlice(center, radius, startAngle, endAngle));
}

void Graphics::drawArcRect(const PointExt& center, int radius, double startAngle, double endAngle,
                           uint32_t lineColor) {
    const Kept kept(*context_);
    context_->setStrokeColor(color(lineColor));
    context_->setLineWidth(2);
    context_->setLineCap(CGLineCapRound);
    context_->strokePath(pieSlice(center, radius, startAngle, endAngle));
}

void Graphics::drawEllipes(uint32_t borderColor, int x1, int y1, int x2, int y2, int lineWidth,
                           uint32_t fillColor) {
    const CGPath ellipse = CGPath::withEllipse(RectExt(x1, y1, x2 - x1, y2 - y1).GetCGRect());
    if (isVisible(fillColor)) {
        context_->setFillColor(color(fillColor));
        context_->fillPath(ellipse);
    }
    if (lineWidth <= 0) return;
    context_->setStrokeColor(color(borderColor));
    context_->setLineWidth(lineWidth);
    context_->strokePath(ellipse);
}

void Graphics::drawEllipes(uint32_t borderColor, const PointExt& center, int radiusX, int radiusY,
                           bool filled, uint32_t fillColor) {
    const Kept kept(*context_);
    context_->setStrokeColor(color(borderColor));
    context_->setFillColor(color(fillColor));
    const RectExt box(center.x - radiusX, center.y - radiusY, 2 * radiusX, 2 * radiusY);
    context_->drawPath(CGPath::withEllipse(box.GetCGRect()), filled ? CGPathFillStroke : CGPathStroke);
}

void Graphics::drawCircle(uint32_t borderColor, const PointExt& center, int radius, bool filled,
                          uint32_t fillColor) {
    drawEllipes(borderColor, center, radius, radius, filled, fillColor);
}

void Graphics::fillEllipes(uint32_t fillColor, int x1, int y1, int x2, int y2) {
    context_->setFillColor(color(fillColor));
    context_->fillPath(CGPath::withEllipse(RectExt(x1, y1, x2 - x1, y2 - y1).GetCGRect()));
}

void Graphics::drawTriangle(uint32_t, const PointExt& one, const PointExt& two, const PointExt& three,
                            bool filled, uint32_t fillColor, double alpha) {
    CGPath path;
    path.moveTo({double(one.x), double(one.y)});
    path.lineTo({double(two.x), double(two.y)});
    path.lineTo({double(three.x), double(three.y)});
    path.close();
    if (filled) context_->setFillColor(color(fillColor).colorWithAlphaComponent(alpha));
    context_->fillPath(path);
}

void Graphics::drawString(const JRef<Font*>& font, const JRef<String*>& text, const RectExt& rect,
                          uint32_t textColor, int alignment, int minRowHeight) {
    const std::u16string_view all = utf16(text);
    drawString(font, all, 0, static_cast<int>(all.size()), rect, textColor, alignment, minRowHeight);
}

void Graphics::drawString(const JRef<Font*>& font, std::u16string_view text, int start, int count,
                          const RectExt& rect, uint32_t textColor, int alignment, int minRowHeight) {
    const int end = start + count;
    if (!font || rect.width <= 0 || rect.height <= 0 || start < 0 || count < 1 ||
        end > static_cast<int>(text.size())) {
        return;
    }
    const std::u16string_view range = text.substr(0, static_cast<size_t>(end));
    const int rowHeight = std::max(minRowHeight, font->getHeight());
    const bool isPlaced = alignment & (AlignCenter | AlignMiddle);
    const int halves = !isPlaced || alignment & AlignLeft ? 0
                       : alignment & AlignCenter          ? 1
                       : alignment & AlignRight           ? 2
                                                          : 0;
    const int bottom = rect.y + rect.height;
    std::vector<Line> lines;
    bool sticksOut = false;
    for (int i = start, y = rect.y; i < end && (isPlaced || y < bottom); y += rowHeight) {
        Line line{{}, rect.x, y, 0};
        const int next = font->measureTextPos(range, i, rect.width, &line.width);
        line.text = range.substr(static_cast<size_t>(i), static_cast<size_t>(next - i));
        const int spare = rect.width - line.width;
        line.x += (spare * halves) >> 1;
        sticksOut |= spare < 0;
        lines.push_back(line);
        i = next;
    }
    const int height = rowHeight * static_cast<int>(lines.size());
    if (alignment & AlignMiddle) {
        const int down = (rect.height + font->extraSpacing - height) >> 1;
        for (Line& line : lines) line.y += down;
    }
    if (!sticksOut && height <= rect.height) return drawLines(lines, *font, rowHeight, textColor, halves);
    const Kept kept(*context_);
    context_->clipToRect(rect.GetCGRect());
    drawLines(lines, *font, rowHeight, textColor, halves);
}

void Graphics::drawLines(const std::vector<Line>& lines, Font& font, int rowHeight, uint32_t textColor,
                         int halves) {
    const UIFont& sysFont = font.getSysFont();
    const RectExt visible = getClipBounds();
    context_->setFillColor(color(textColor));
    const int decorations = font.flags & (FontUnderline | FontLineThrough | FontDoubleLine);
    const int letterHeight = static_cast<int>(sysFont.leading());  // the row's added spacing lies below it
    std::u32string characters;
    for (const Line& line : lines) {
        if (line.y + rowHeight <= visible.y || line.y >= visible.y + visible.height) continue;
        readCharacters(characters, line.text);
        const int width = static_cast<int>(sysFont.drawnWidth(characters, line.width));
        const int x = line.x + ((line.width - width) * halves >> 1);
        context_->drawText(characters, {double(x), double(line.y)}, sysFont);
        if (decorations) DrawStyle(decorations, textColor, {x, line.y, width, letterHeight});
    }
}

void Graphics::drawSingleLineString(const JRef<Font*>& font, const JRef<String*>& text, const RectExt& rect,
                                    uint32_t textColor, int horizontal, int vertical) {
    if (!font || isEmpty(text) || rect.width <= 0 || rect.height <= 0) return;
    const UIFont& sysFont = font->getSysFont();
    const int lineHeight = static_cast<int>(sysFont.leading());
    CGRect line = rect.GetCGRect();
    if (lineHeight < rect.height) {
        if (vertical == AlignMiddle) line.origin.y += (rect.height - lineHeight) / 2;
        if (vertical == AlignBottom) line.origin.y += rect.height - lineHeight;
    }
    line.size.height = lineHeight;
    context_->setFillColor(color(textColor));
    context_->drawText(text->GetNSString(), line, sysFont, UILineBreakModeClip,
                       horizontal == AlignCenter  ? UITextAlignmentCenter
                       : horizontal == AlignRight ? UITextAlignmentRight
                                                  : UITextAlignmentLeft,
                       1);
}

void Graphics::drawVerticalString(const JRef<Font*>& font, const JRef<String*>& text, const RectExt& rect,
                                  uint32_t textColor) {
    if (!font || isEmpty(text) || rect.width <= 0 || rect.height <= 0) return;
    const UIFont turned = UIFont::fontWithName("Helvetica", font->getSysFont().leading() - 2);
    const Kept kept(*context_);
    context_->setFillColor(color(textColor));
    context_->translate(rect.x + rect.width, rect.y + rect.height);
    context_->rotate(-std::numbers::pi / 2);
    context_->drawText(text->GetNSString(), CGPoint{0, -turned.ascender()}, turned);
}

void Graphics::DrawStyle(int fontFlags, uint32_t lineColor, const RectExt& line) {
    const auto draw = [&](int y) { drawLine(lineColor, line.x, y, line.x + line.width, y, 1, true); };
    if (fontFlags & FontUnderline) draw(line.y + line.height - 1);
    if (fontFlags & FontLineThrough) draw(line.y + ((line.height - 1) >> 1));
    if (fontFlags & FontDoubleLine) {
        draw(line.y + line.height / 3);
        draw(line.y + 2 * (line.height / 3));
    }
    context_->setFillColor(color(lineColor));
}

void Graphics::drawImage(const JRef<ImageExt*>& image, const RectExt& to, const RectExt* from) {
    drawImage(image.get(), to, from);
}
void Graphics::drawImageWithin(const JRef<ImageExt*>& image, const RectExt& to, const RectExt& outline,
                               int radius) {
    if (radius <= 0) return drawImage(image, to);
    const Kept kept(*context_);
    ClipRoundRect(outline, radius);
    drawImage(image, to);
}
void Graphics::drawImageWithin(const JRef<ImageExt*>& image, const RectExt& to, const RectExt& outline,
                               int radius, const RectExt& inside) {
    if (radius <= 0 || inside == outline) return drawImageWithin(image, to, outline, radius);
    const Kept kept(*context_);
    CGPath path;
    path.addInsideOfRounded(outline.GetCGRect(), radius, inside.GetCGRect());
    context_->clipToPath(path);
    drawImage(image, to);
}
void Graphics::drawImage(ImageExt* image, const RectExt& to, const RectExt* from) {
    if (image) image->draw(context_, to, from);
}
void Graphics::drawImage(const JRef<Bitmap*>& bitmap, const RectExt& to, const RectExt* from) {
    if (bitmap) bitmap->Draw(context_, to, from);
}

namespace {
bool writePicture(const NSData& data, const char* path) {
    const std::string file =
        data && path ? Utils::allowedPath(Utils::getFilePath(path)->str(), true) : std::string();
    return !file.empty() && NSFileManager::writeFile(file, data.view());
}
}  // namespace

bool Graphics::ImageToFileByPNG(const JRef<ImageExt*>& image, const JRef<String*>& path) {
    return image && path && UIImageToFileByPNG(image->getImage(), path->c_str());
}
bool Graphics::UIImageToFileByPNG(const std::shared_ptr<UIImage>& image, const char* path) {
    return image && writePicture(image->pngData(), path);
}
bool Graphics::UIImageToFileByJPEG(const std::shared_ptr<UIImage>& image, const char* path, float quality) {
    return image && writePicture(image->jpegData(quality), path);
}

void Utils::drawBothGradien(Graphics& graphics, const RectExt& rect, uint32_t one, uint32_t two,
                            _FillType type) {
    RectExt first = rect, second = rect;
    if (type == FillLeftToRight) {
        first.width = second.width = rect.width / 2;
        second.x += first.width;
    } else {
        first.height = second.height = rect.height / 2;
        second.y += first.height;
    }
    graphics.fillGradienRectangle(one, two, first, type);
    graphics.fillGradienRectangle(two, one, second, type);
}
