#include "html/view/LabelView.h"

#include "event/ViewEvents.h"
#include "html/view/TextStyle.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/AttributeLink.h"
#include "os/Font.h"
#include "os/Global.h"
#include "os/Graphics.h"
#include "os/ResMng.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/base/Unicode.h"

namespace {
constexpr unsigned PressedColor = 0xFFFF8800;
constexpr int DefaultSizeDp = 20;

/// What "size", "big" and "small" say, or 0. A bare number is no size here.
int sizeOfTags(const AttributeFont& tags) {
    if (!isEmpty(tags.sizeText) && !Utils::IsNumber(tags.sizeText, true)) {
        return Utils::getFontSizeByValue(tags.sizeText, DefaultSizeDp, false);
    }
    if (tags.size == AttributeFont::DefaultSize) return 0;
    return Utils::getFontSizeByEm(double(tags.size) / AttributeFont::DefaultSize,
                                  Global::getGlobal()->isNewApp());
}

/// The text with a line feed in place of the last blank of each line, where a line would else end within a
/// word. Fonts measure and draw by characters, which is right for Chinese only.
JRef<String*> wrappedAtWords(Font& font, const JRef<String*>& text, int width) {
    std::u16string wrapped(utf16(text));
    const int length = static_cast<int>(wrapped.size());
    for (int start = 0; start < length;) {
        int end = font.measureTextPos(wrapped, start, width);
        if (end >= length) break;
        const auto isLatin = [](char16_t c) { return c > u' ' && c < 0x2E80; };
        if (isLatin(wrapped[end - 1]) && isLatin(wrapped[end])) {
            const size_t blank = wrapped.rfind(u' ', end - 1);
            if (blank != std::u16string::npos && static_cast<int>(blank) > start)
                end = static_cast<int>(blank);
        }
        if (wrapped[end] == u' ') wrapped[end++] = u'\n';
        start = std::max(end, start + 1);
    }
    return newString(utf8FromUtf16(wrapped));
}

/// Whether white space stands between two places of a markup text, tags left out.
bool hasBlankBetween(const std::string& markup, int from, int to) {
    bool isInTag = false;
    for (int i = std::max(from, 0); i < std::min(to, static_cast<int>(markup.size())); ++i) {
        const char c = markup[i];
        if (c == '<') isInTag = true;
        if (!isInTag && (c == ' ' || c == '\n' || c == '\t' || c == '\r')) return true;
        if (c == '>') isInTag = false;
    }
    return false;
}
}  // namespace

LabelView::LabelView(Element* of) : View(of) {
    if (!of) return;
    value = getAttribute(AttrValue);
    disabled = attributes->getAttribute_Bool(AttrDisabled, false);
}

void LabelView::prepareFont() {
    if (fontChange_ == TextStyle::changes) return;
    fontChange_ = TextStyle::changes;
    const TextStyle& text = textStyle();
    const JRef<AttributeFont*> tags = attributes ? attributes->getAttribute_Font() : nullptr;

    // Closest first: the run's own style, what the inline tags say, then the blocks above.
    int size = text.fontSize;
    const int tagSize = tags && !style.contains("font-size") ? sizeOfTags(*tags) : 0;
    if (tagSize > 0) size = tagSize;
    if (size <= 0) size = style.getFontsize(DefaultSizeDp, false);
    lineHeight_ = 0;
    if (tags && tags->decoration & AttributeFont::Superscript) {
        lineHeight_ = TextStyle::sharedFont(0, size, text.lineSpacing)->getHeight();
        size = size * 2 / 3;
    }

    int flags = tags ? tags->style | (tags->decoration & AttributeFont::StrikeThrough) : 0;
    if (text.bold >= 0) flags |= text.bold;
    if (text.italic >= 0) flags |= text.italic;
    if (text.decoration >= 0) flags |= text.decoration;
    const JRef<Font*> found = TextStyle::sharedFont(flags, size, text.lineSpacing);
    if (font != found) measuredWidth_ = -1;
    font = found;

    fontColor = text.color;
    const unsigned tagColor = tags && !style.contains("color") ? Utils::parseColorStr(tags->colorText, 0) : 0;
    if (tagColor) fontColor = tagColor;
    if (!fontColor) fontColor = TextStyle::DefaultColor;
}

void LabelView::onCssChangedNoRedraw() {
    fontChange_ = 0;
}

SizeExt LabelView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    prepareFont();
    const int limit = styleWidth > SizeNotSet && styleWidth != SizeFillRest ? styleWidth : availableWidth;
    if (measuredWidth_ != limit || needsLayout_) {
        measuredWidth_ = limit;
        shown_ = value;
        JRef<SizeExt*> size = font->measureText(value, limit);
        if (size->height > font->getHeight() && value->indexOf(' ') >= 0) {
            shown_ = wrappedAtWords(*font.get(), value, limit);
            size = font->measureText(shown_, limit);
        }
        int width = size->width;
        if (blankFollows_ && width < limit) width += font->measureTextWidth(u" ", 0, 1);
        rect.width = styleWidth > 0 ? styleWidth : std::min(width, limit);
        rect.height = styleHeight > SizeNotSet ? styleHeight : std::max(size->height, lineHeight_);
        contentWidth = size->width;
        contentHeight = size->height;
    }
    return {rect.width, rect.height};
}

void LabelView::setNextText(const LabelView& next) {
    // The parser trims every text. Chinese ones need no blank between them.
    const bool areLatin =
        !isEmpty(value) && !isEmpty(next.value) && value->str().back() > 0 && next.value->str()[0] > 0;
    const HtmlDocument* document = element->getDocument();
    blankFollows_ =
        areLatin && document && document == next.element->getDocument() &&
        hasBlankBetween(document->getText()->str(), element->endOffset - 1, next.element->startOffset + 1);
}

void LabelView::createSysView() {
    // Only a parent that paints nothing itself leaves the text a native view of its own.
    if (sysView || (parent && !parent->paintsChildren())) View::createSysView();
}

void LabelView::paint(Graphics* graphics, const RectExt& area) {
    prepareFont();
    constexpr Alignment none = static_cast<Alignment>(0);
    int horizontal = style.getTextAlign(none);
    // Lines of a text that fills its block stand as the block places shorter ones.
    if (!horizontal && parent && parent->style.data()) horizontal = parent->style.getTextAlign(none);
    // Lines are only placed one by one when the text is centred on an axis; it fills its height anyway.
    const bool isLeft = !horizontal || horizontal == AlignLeft;
    const int alignment =
        (isLeft ? int(AlignLeft) : horizontal) | style.getVerticalAlign(isLeft ? AlignTop : AlignMiddle);
    graphics->drawString(font, shown_, area, pressed ? PressedColor : fontColor, alignment);
}

// Touches.

int LabelView::handleEvent(EventObj& event) {
    switch (event.typeId) {
        case EventDraw:
            paint(static_cast<DrawEvent&>(event).graphics, GetClientRect());
            return 1;
        case EventPenDown:
            if (!hasLink()) return parentDoWithTouchEvent(event) ? 1 : 0;
            showPressed(true);
            return 1;
        case EventPenUp:
            if (!hasLink()) return parentDoWithTouchEvent(event) ? 1 : 0;
            showPressed(false);
            openOwnLink();
            return 1;
        case EventTouchCancel:
            showPressed(false);
            return parentDoWithTouchEvent(event) ? 1 : 0;
        case EventPenLongTouch:
            return handlePenLongTouchEvent(static_cast<PenLongTouchEvent&>(event));
        default:
            return 0;
    }
}

void LabelView::showPressed(bool isPressed) {
    if (pressed == isPressed) return;
    pressed = isPressed;
    redrawSelf(false);
}

bool LabelView::hasLink() const {
    if (disabled || !attributes) return false;
    return attributes->containsAttribute(AttrLinkRecord) || attributes->containsAttribute(AttrOnclick);
}

void LabelView::openOwnLink() {
    const JRef<AttributeLink*> record = jrefCast<AttributeLink*>(attributes->getAttribute(AttrLinkRecord));
    if (!record) {
        openLink(getAttribute(AttrOnclick), getAttribute(AttrTarget), getAttribute(AttrUrltype));
        return;
    }
    openLink(record->link, Utils::getTargetType(record->target), getAttribute(AttrUrltype));
}

// Scripts.

void LabelView::setFocus(bool hasFocus) {
    if (hasFocus) {
        View::setFocus(true);
        return;
    }
    focus = false;
    touchCancellEvent cancel;
    for (View* above = parent; above; above = above->parent) {
        if (above->getTagType() == TagDiv || above->getTagType() == TagEdiv) above->handleUIEvent(cancel);
    }
}

void LabelView::setValue(const JRef<String*>& text) {
    value = ResMng::inUserLanguage(text);
    if (attributes) attributes->setAttribute(AttrValue, text);
    measuredWidth_ = -1;
    onStyleChanged(true);
}

void LabelView::imitateClick() {
    if (!disabled) openLink(getAttribute(AttrOnclick), getAttribute(AttrTarget), getAttribute(AttrUrltype));
}
