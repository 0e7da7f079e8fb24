#include "platform/graphics/FontFace.h"

#include <QApplication>

#include <QFontMetricsF>
#include <QGlyphRun>
#include <QPainter>
#include <QPainterPath>
#include <QVarLengthArray>
#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "platform/base/Unicode.h"
#include "platform/device/Language.h"
#include "platform/graphics/PaintedTexts.h"
#include "platform/graphics/TextPictures.h"
#include "platform/loop/QtLoopHost.h"

namespace {

// Parts of the point size, as the Latin font has them: from a line's foot up, down, and the gap to the next.
constexpr double Ascent = 0.905273;
constexpr double Descent = 0.212402;
constexpr double LineGap = 0.033203;

const QString PictureFamily = QStringLiteral("Noto Color Emoji");

constexpr double TestWidth = 10;
constexpr double TestHeight = 20;

bool testFont = false;

std::string nameOf(int style) {
    static const char* const names[] = {"Helvetica", "Helvetica-Bold", "Helvetica-Oblique",
                                        "Helvetica-BoldOblique"};
    return names[style & 3];
}

QFont makeFont(const QStringList& families, int style, double pixelSize) {
    QFont font(families);
    font.setPixelSize(std::max(1, static_cast<int>(std::lround(pixelSize))));
    font.setBold(style & FontStyleBold);
    font.setItalic(style & FontStyleItalic);
    // Letters keep their shape at every zoom of the window; only their feet are set on whole pixels.
    font.setHintingPreference(QFont::PreferVerticalHinting);
    return font;
}

/// Korean letters behind the first of their syllable, which is drawn in that one's place. Macs write the
/// names of files so.
bool isInSyllable(char32_t c) {
    return c >= 0x1160 && c < 0x1200;
}

bool isInvisible(char32_t c) {
    return c < 0x20 || c == 0x7F || c == 0xAD || isInSyllable(c) || (c >= 0x200B && c <= 0x200F) ||
           c == 0xFEFF || (c >= 0xFE00 && c <= 0xFE0F);
}

/// Characters that change places, join or stand on others: the scripts from Hebrew to Burmese, Khmer, and
/// marks that follow their letter.
bool dependsOnOthers(char32_t c) {
    if (c < 0x300) return false;
    return c < 0x370 || (c >= 0x590 && c < 0x10A0) || isInSyllable(c) || (c >= 0x1780 && c < 0x1800) ||
           c == 0x200D || c == 0x3099 || c == 0x309A || (c >= 0xFB1D && c < 0xFE00) ||
           (c >= 0xFE70 && c < 0xFEFF);
}

QString textOf(std::u32string_view drawn) {
    const std::u32string text = TextPictures::spelled(drawn);
    // No font has the mark "as a picture", which would tear the others apart.
    return QString::fromUcs4(text.data(), static_cast<qsizetype>(text.size())).remove(QChar(0xFE0F));
}
QString joinedTextOf(std::u32string_view drawn) {
    return textOf(drawn).normalized(QString::NormalizationForm_C);
}

/// Both fonts have these: a Chinese reader expects them as wide as the characters around them.
bool isQuoteInChinese(char32_t c) {
    return (c == 0x201C || c == 0x201D) && Language::spoken() == "zh";
}

}  // namespace

const FontFace& FontFace::get(int style, double pointSize) {
    // Sizes below a point come from sizes that no list knows; the text is to be read all the same.
    if (!(pointSize >= 1)) pointSize = 17;
    static std::map<std::tuple<bool, int, double>, std::unique_ptr<const FontFace>> faces;
    auto& face = faces[{testFont, style & 3, pointSize}];
    if (!face) {
        if (!qApp) QtLoopHost::install();
        face.reset(new FontFace(style & 3, pointSize));
    }
    return *face;
}

void FontFace::useTestFont(bool on) {
    testFont = on;
}
double FontFace::lineHeight(double pointSize) {
    return std::ceil(pointSize * (Ascent + Descent + LineGap));
}

FontFace::FontFace(int fontStyle, double size)
    : style(fontStyle),
      pointSize(size),
      name(nameOf(fontStyle)),
      leading(testFont ? TestHeight : lineHeight(size)),
      ascender(testFont ? 15 : std::round(size * Ascent)) {
    const QString latin = QStringLiteral("Liberation Sans"), chinese = QStringLiteral("Noto Sans CJK SC");
    fonts_[Latin] = makeFont({latin, chinese}, style, testFont ? 12 : size);
    fonts_[Chinese] = makeFont({chinese}, style, testFont ? TestWidth : size);
    fonts_[Picture] = makeFont({PictureFamily, latin, chinese}, FontPlain, size);
}

const QRawFont& FontFace::raw(Source source) const {
    if (!raw_[source].isValid()) raw_[source] = QRawFont::fromFont(fonts_[source]);
    return raw_[source];
}

const FontFace::Glyph& FontFace::load(char32_t character) const {
    Glyph* glyph;
    const uint32_t number = character >> 8;
    if (number < pages_.size()) {
        if (!pages_[number]) pages_[number] = std::make_unique<Page>();
        glyph = &(*pages_[number])[character & 255];
    } else {
        glyph = &rare_[character];
        if (glyph->width >= 0) return *glyph;
    }
    if (isInvisible(character)) {
        glyph->width = 0;
        if (character == '\t') glyph->width = 4 * widthOf(' ');
        glyph->advance = glyph->width;
        glyph->index = glyph->width > 0 ? this->glyph(' ').index : 0;
        return *glyph;
    }
    const QString text = textOf({&character, 1});
    glyph->source = TextPictures::isPicture(character) ? Picture : Other;
    const Source first = isQuoteInChinese(character) ? Chinese : Latin;
    for (Source source : {first, Chinese}) {
        if (glyph->source == Picture) break;
        const QVector<quint32> found = raw(source).glyphIndexesForString(text);
        if (found.size() != 1 || found[0] == 0) continue;
        glyph->source = source;
        glyph->index = found[0];
        const QVector<QPointF> advances = raw(source).advancesForGlyphIndexes(found);
        glyph->advance = static_cast<float>(advances.value(0).x());
        break;
    }
    if (glyph->source >= Picture)
        glyph->advance = static_cast<float>(QFontMetricsF(fontOf(*glyph)).horizontalAdvance(text));
    glyph->width =
        testFont ? TestWidth : std::max(glyph->advance > 0.01F ? 1.0F : 0.0F, std::round(glyph->advance));
    return *glyph;
}

QFont FontFace::editorFont() const {
    QFont font = qtFont();
    font.setFamilies(font.families() << PictureFamily);
    return font;
}

QFont FontFace::fontOf(std::u32string_view characters) const {
    return std::ranges::any_of(characters, TextPictures::isPicture) ? editorFont() : qtFont();
}

double FontFace::drawnWidth(std::u32string_view characters, double measured) const {
    if (std::ranges::none_of(characters, dependsOnOthers)) return measured;
    return std::min(measured,
                    std::ceil(QFontMetricsF(fontOf(characters)).horizontalAdvance(joinedTextOf(characters))));
}

double FontFace::draw(QPainter& painter, std::u32string_view characters, double x, double baseline) const {
    double width = 0, natural = 0;
    QVarLengthArray<const Glyph*, 128> glyphs(static_cast<int>(characters.size()));
    for (size_t i = 0; i < characters.size(); ++i) {
        const Glyph& found = glyph(characters[i]);
        glyphs[static_cast<int>(i)] = &found;
        width += found.width;
        natural += found.advance;
    }
    if (PaintedTexts::isRecording()) {
        std::string text;
        for (const char32_t character : TextPictures::spelled(characters)) appendUtf8(text, character);
        const double letters = ascender / 2;  // the height that every text fills
        const double drawn = drawnWidth(characters, width);
        PaintedTexts::add(painter, std::move(text), {x, baseline - ascender, drawn, leading},
                          {x, baseline - letters, drawn, letters});
    }
    if (std::ranges::any_of(characters, dependsOnOthers)) {
        painter.setFont(fontOf(characters));
        painter.drawText(QPointF(x, baseline), joinedTextOf(characters));
        return width;
    }
    const double stretch = natural > 0 ? width / natural : 1;

    QVarLengthArray<quint32, 128> indexes;
    QVarLengthArray<QPointF, 128> positions;
    Source source = Latin;
    const QTransform& way = painter.transform();
    const bool isTilted = std::abs(way.m11() * way.m12()) > 1e-6;
    const auto flush = [&] {
        if (indexes.isEmpty()) return;
        if (isTilted) {  // each letter's foot would be set on a whole pixel: the line would be ragged
            QPainterPath outline;
            outline.setFillRule(Qt::WindingFill);
            for (int i = 0; i < indexes.size(); ++i)
                outline.addPath(raw(source).pathForGlyph(indexes[i]).translated(positions[i]));
            painter.fillPath(outline.translated(x, baseline), painter.pen().brush());
        } else {
            QGlyphRun run;
            run.setRawFont(raw(source));
            run.setRawData(indexes.constData(), positions.constData(), static_cast<int>(indexes.size()));
            painter.drawGlyphRun(QPointF(x, baseline), run);
        }
        indexes.clear();
        positions.clear();
    };
    double at = 0;
    for (int i = 0; i < glyphs.size(); ++i) {
        const Glyph& next = *glyphs[i];
        if (next.width > 0) {
            if (next.source != source) flush(), source = next.source;
            if (next.source >= Picture) {
                painter.setFont(fontOf(next));
                painter.drawText(QPointF(x + at, baseline), textOf(characters.substr(i, 1)));
            } else {
                indexes.append(next.index);
                positions.append(QPointF(testFont ? at + (TestWidth - next.advance) / 2 : at, 0));
            }
        }
        at += testFont ? next.width : next.advance * stretch;
    }
    flush();
    return width;
}
