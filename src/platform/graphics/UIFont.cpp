#include "platform/graphics/UIFont.h"

#include "platform/base/Unicode.h"
#include "platform/graphics/FontFace.h"
#include "platform/graphics/TextLines.h"
#include "platform/graphics/TextPictures.h"

UIFont::UIFont() : UIFont(systemFontOfSize(17)) {}
UIFont UIFont::systemFontOfSize(CGFloat size) {
    return UIFont(FontFace::get(FontPlain, size));
}
UIFont UIFont::boldSystemFontOfSize(CGFloat size) {
    return UIFont(FontFace::get(FontStyleBold, size));
}
UIFont UIFont::italicSystemFontOfSize(CGFloat size) {
    return UIFont(FontFace::get(FontStyleItalic, size));
}

UIFont UIFont::fontWithName(std::string_view name, CGFloat size) {
    int style = FontPlain;
    if (name.find("Bold") != name.npos) style |= FontStyleBold;
    if (name.find("Oblique") != name.npos || name.find("Italic") != name.npos) style |= FontStyleItalic;
    return UIFont(FontFace::get(style, size));
}

UIFont UIFont::fontWithSize(CGFloat size) const {
    return UIFont(FontFace::get(face_->style, size));
}

void UIFont::useTestFont(bool on) {
    FontFace::useTestFont(on);
}
CGFloat UIFont::lineHeightOfSize(CGFloat size) {
    return FontFace::lineHeight(size);
}

CGFloat UIFont::pointSize() const {
    return face_->pointSize;
}
CGFloat UIFont::leading() const {
    return face_->leading;
}
CGFloat UIFont::ascender() const {
    return face_->ascender;
}
CGFloat UIFont::widthOfCharacter(char32_t character) const {
    return face_->widthOf(character);
}

CGFloat UIFont::widthOfText(std::string_view given) const {
    const std::string text = inOneLine(given);
    CGFloat width = 0;
    for (size_t i = 0; i < text.size();) width += face_->widthOf(TextPictures::next(text, i));
    return width;
}

CGFloat UIFont::drawnWidth(std::u32string_view characters, CGFloat measured) const {
    return face_->drawnWidth(characters, measured);
}

CGSize sizeWithFont(std::string_view text, const UIFont& font) {
    return {font.widthOfText(text), text.empty() ? 0 : font.leading()};
}

CGSize sizeWithFont(std::string_view text, const UIFont& font, CGSize constrainedToSize,
                    UILineBreakMode lineBreakMode, int numberOfLines) {
    if (text.empty()) return {};
    return TextLines(text, font, constrainedToSize, lineBreakMode, numberOfLines).size();
}
