// Measures and draws the texts of charts. Lines break between words where they can, and a text is never cut
// to its rectangle: charts set labels tighter than a line is high.
#pragma once

#include <string>
#include <vector>

#include "os/graphics/Font.h"

class Graphics;

struct Extent {
    int width = 0;
    int height = 0;
    bool operator==(const Extent&) const = default;
};

class ChartFont {
  public:
    static constexpr int UsualSize = 14;

    ChartFont();
    explicit ChartFont(const JRef<Font*>& font) : font_(font) {}

    const JRef<Font*>& font() const { return font_; }
    int lineHeight() const { return font_->getHeight(); }
    int widthOf(const std::string& text) const;
    /// Of four Chinese characters: the measure of narrow columns of text.
    int sampleWidth() const { return widthOf("图表示例"); }
    /// As wide as the widest line; an empty text takes nothing.
    Extent measure(const std::string& text, int maxWidth) const;
    void draw(Graphics& graphics, const std::string& text, const RectExt& rect, unsigned color,
              int alignment = AlignCenter | AlignMiddle) const;

  private:
    template <class Visit>
    void forEachLine(std::u16string_view text, int maxWidth, Visit visit) const;

    JRef<Font*> font_;
};
