// The glyphs of one font at one size: what UIFont points at. Widths and glyph numbers of characters are
// looked up once and kept, so that measuring and painting touch no Qt text. Only for sources inside
// src/platform/.
#pragma once

#include <QFont>
#include <QRawFont>
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

class QPainter;

enum FontStyle { FontPlain = 0, FontStyleBold = 1, FontStyleItalic = 2 };

class FontFace {
  public:
    /// The same object for the same style and size, for the life of the program.
    static const FontFace& get(int style, double pointSize);
    static void useTestFont(bool on);
    /// What a line of the real font takes, whether or not the test font is in use.
    static double lineHeight(double pointSize);

    const int style;
    const double pointSize;
    const std::string name;
    const double leading;
    const double ascender;

    /// Whole points: layouts add widths up character by character in whole numbers, and so nothing is lost.
    /// A picture of several characters has one number, see TextPictures.
    double widthOf(char32_t character) const { return glyph(character).width; }

    /// Draws the characters from the left edge of a line with its foot at y; answers their width. The space
    /// between letters is the font's own, spread so that the line ends where its rounded widths say.
    double draw(QPainter& painter, std::u32string_view characters, double x, double baseline) const;
    /// See UIFont.
    double drawnWidth(std::u32string_view characters, double measured) const;

    const QFont& qtFont() const { return fonts_[Latin]; }
    /// For texts that the window system draws: with pictures, which qtFont leaves to others.
    QFont editorFont() const;

  private:
    enum Source : uint8_t { Latin, Chinese, Picture, Other };
    struct Glyph {
        uint32_t index = 0;
        float advance = 0;  // exact
        float width = -1;   // rounded; below 0: not looked up yet
        Source source = Latin;
    };
    using Page = std::array<Glyph, 256>;

    FontFace(int style, double pointSize);
    /// For texts that are drawn as a whole.
    QFont fontOf(std::u32string_view characters) const;
    const QFont& fontOf(const Glyph& glyph) const {
        return glyph.source == Picture ? fonts_[Picture] : qtFont();
    }
    const Glyph& glyph(char32_t character) const {
        const uint32_t page = character >> 8;
        if (page < pages_.size() && pages_[page]) {
            const Glyph& found = (*pages_[page])[character & 255];
            if (found.width >= 0) return found;
        }
        return load(character);
    }
    const Glyph& load(char32_t character) const;
    const QRawFont& raw(Source source) const;

    QFont fonts_[3];                                        // Latin, Chinese, Picture
    mutable QRawFont raw_[2];                               // opened when a text first needs them
    mutable std::array<std::unique_ptr<Page>, 512> pages_;  // the first two planes
    mutable std::unordered_map<char32_t, Glyph> rare_;
};
