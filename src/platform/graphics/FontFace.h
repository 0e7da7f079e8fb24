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
    static bool isTestFont();
    /// What a line of the real font takes, whether or not the test font is in use.
    static double lineHeight(double pointSize);

    const int style;
    const double pointSize;
    const std::string name;
    const double leading;
    const double ascender;

    /// Whole points: layouts add widths up character by character in whole numbers, and so nothing is lost.
    double widthOf(char32_t character) const { return glyph(character).width; }

    /// Draws the characters from the left edge of a line with its foot at y; answers their width. The space
    /// between letters is the font's own, spread so that the line ends where its rounded widths say.
    double draw(QPainter& painter, std::u32string_view characters, double x, double baseline) const;

    const QFont& qtFont() const { return fonts_[Latin]; }

  private:
    enum Source : uint8_t { Latin, Chinese, Other };
    struct Glyph {
        uint32_t index = 0;
        float advance = 0;  // exact
        float width = -1;   // rounded; below 0: not looked up yet
        Source source = Latin;
    };
    using Page = std::array<Glyph, 256>;

    FontFace(int style, double pointSize);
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

    QFont fonts_[2];                                        // Latin, Chinese
    mutable QRawFont raw_[2];                               // opened when a text first needs them
    mutable std::array<std::unique_ptr<Page>, 512> pages_;  // the first two planes
    mutable std::unordered_map<char32_t, Glyph> rare_;
};

/// The character at a position of a UTF-8 text; the position moves behind it. Wrong bytes give U+FFFD.
inline char32_t nextCharacter(std::string_view text, size_t& position) {
    const auto lead = static_cast<unsigned char>(text[position++]);
    if (lead < 0x80) return lead;
    const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
    if (more == 0 || position + static_cast<size_t>(more) > text.size()) return 0xFFFD;
    char32_t character = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        const auto next = static_cast<unsigned char>(text[position]);
        if ((next & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (next & 0x3F);
        ++position;
    }
    return character;
}
