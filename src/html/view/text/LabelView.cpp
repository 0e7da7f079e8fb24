#include "html/view/text/LabelView.h"

#include "html/view/core/BlockView.h"
#include "html/view/text/TextStyle.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/net/UrlUtil.h"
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

/// Whether white space stands between two elements in their markup, tags left out.
bool hasBlankBetween(const Element& first, const Element& second) {
    if (!first.getDocument() || first.getDocument() != second.getDocument()) return false;
    const std::string& markup = first.getDocument()->getText()->str();
    const int end = std::min(second.startOffset + 1, static_cast<int>(markup.size()));
    bool isInTag = false;
    for (int i = std::max(first.endOffset - 1, 0); i < end; ++i) {
        const char c = markup[i];
        if (c == '<') isInTag = true;
        if (!isInTag && (c == ' ' || c == '\n' || c == '\t' || c == '\r')) return true;
        if (c == '>') isInTag = false;
    }
    return false;
}

/// Characters and marks of Chinese, by a UTF-16 unit; the rare ones of two units don't count.
bool isChinese(char16_t unit) {
    return (unit >= 0x2E80 && unit <= 0x9FFF) || (unit >= 0xF900 && unit <= 0xFAFF) ||
           (unit >= 0xFF00 && unit <= 0xFFEF);
}

/// A copy for the moment: the one that the text would keep is too much for thousands of rows.
std::u16string unitsOf(const JRef<String*>& text) {
    return text ? utf16FromUtf8(text->str()) : std::u16string();
}
}  // namespace

LabelView::LabelView(Element* of) : View(of) {
    if (!of) return;
    value = getAttribute(AttrValue);
    disabled = attributes->getAttribute_Bool(AttrDisabled, false);
}

void LabelView::prepareFont() {
    if (fontChange_ == TextStyle::changes()) return;
    fontChange_ = TextStyle::changes();
    const TextStyle& text = textStyle();
    const JRef<AttributeFont*> tags = attributes ? attributes->getAttribute_Font() : nullptr;

    // Closest first: the run's own style, what the inline tags say, then the blocks above.
    int size = text.fontSize;
    const int tagSize = tags && !style.contains("font-size") ? sizeOfTags(*tags) : 0;
    if (tagSize > 0) size = tagSize;
    if (size <= 0) size = style.getFontsize(DefaultSizeDp, false);
    lineHeight_ = 0;
    if (tags && tags->decoration & AttributeFont::Superscript) {
        lineHeight_ = static_cast<int16_t>(TextStyle::sharedFont(0, size, text.lineSpacing)->getHeight());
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

SizeExt LabelView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    prepareFont();
    const int limit = styleWidth > SizeNotSet && styleWidth != SizeFillRest ? styleWidth : availableWidth;
    if (measuredWidth_ != limit || getIsNeedLayout()) {
        measuredWidth_ = limit;
        isWrapped_ = false;
        indent_ = lastWidth_ = 0;
        lines_.reset();
        const std::u16string text = unitsOf(value);
        JRef<SizeExt*> size = font->measureText(text, limit);
        if (size->height > font->getHeight()) {
            isWrapped_ = true;
            size->height = WrappedText::of(*font.get(), text, limit, limit).lineCount * font->getHeight();
        }
        int width = size->width;
        endsWithBlank_ = blankFollows_ && !text.empty() && width < limit && styleWidth <= 0;
        if (endsWithBlank_) width += blankWidth();
        rect.width = styleWidth > 0 ? styleWidth : std::min(width, limit);
        rect.height = styleHeight > SizeNotSet ? styleHeight : std::max<int>(size->height, lineHeight_);
        contentWidth = size->width;
        contentHeight = size->height;
    }
    return {rect.width, rect.height};
}

int LabelView::lineHeight() const {
    return std::max<int>(font->getHeight(), lineHeight_);
}

bool LabelView::goOnFrom(int x, int width) {
    const bool isPlain = style.getStyleWidth(width) == SizeNotSet && style.getStyleHeight(0) == SizeNotSet &&
                         marginLeft + marginRight + marginTop + marginBottom == 0 && lineHeight_ == 0 &&
                         !style.contains("background-color");
    if (!isPlain || x >= width) return false;
    const WrappedText wrapped = WrappedText::of(*font.get(), unitsOf(value), width - x, width);
    if (wrapped.lineCount < 2) return false;
    lines_.reset();
    isWrapped_ = true;
    indent_ = x;
    lastWidth_ = wrapped.lastWidth;
    if (blankFollows_) lastWidth_ += blankWidth();
    measuredWidth_ = -1;  // elsewhere it is measured anew
    rect.x = 0;
    rect.width = width;
    rect.height = wrapped.lineCount * font->getHeight();
    return true;
}

bool LabelView::Container(int x, int y) const {
    if (!View::Container(x, y)) return false;
    if (lastWidth_ == 0) return true;  // all lines are whole; one that was never laid out has no font either
    const bool isInFirst = y < rect.y + lineHeight(), isInLast = y >= rect.y + rect.height - lineHeight();
    return !((isInFirst && x < rect.x + indent_) || (isInLast && x >= rect.x + lastWidth_));
}

LabelView* LabelView::of(View& view) {
    const int tag = view.getTagType();
    return tag == TagText || tag == TagLabel ? dynamic_cast<LabelView*>(&view) : nullptr;
}

int LabelView::blankAfter() const {
    return endsWithBlank_ && !isWrapped_ ? std::clamp(rect.width - contentWidth, 0, blankWidth()) : 0;
}

int LabelView::blankWidth() const {
    const int width = font ? font->measureTextWidth(u" ", 0, 1) : 0;
    return lineHeight_ > 0 ? width * 3 / 2 : width;  // a raised text is smaller than those around it
}

void LabelView::setNext(const View& next) {
    const int tag = next.getTagType();
    const bool isText = tag == TagText || tag == TagLabel;
    blankFollows_ = (isText || tag == TagImg) && hasBlankBetween(*element, *next.element);
    if (!blankFollows_ || !isText) return;
    const std::u16string own = unitsOf(value), other = unitsOf(next.value);
    blankFollows_ = own.empty() || other.empty() || !isChinese(own.back()) || !isChinese(other.front());
}

void LabelView::setPrevious(const View& previous) {
    blankPrecedes_ = previous.getTagType() == TagImg && hasBlankBetween(*previous.element, *element);
}

const LabelView::Lines& LabelView::lines() {
    if (lines_) return *lines_;
    std::u16string text = unitsOf(value);
    if (isWrapped_) text = WrappedText::of(*font.get(), text, rect.width - indent_, rect.width).text;
    const size_t firstEnd = indent_ > 0 ? text.find(u'\n') + 1 : 0;
    lines_ = std::make_unique<Lines>(Lines{text.substr(0, firstEnd), text.substr(firstEnd)});
    return *lines_;
}

void LabelView::createSysView() {
    // Only a parent that paints nothing itself leaves the text a native view of its own.
    if (sysView || (parent && !parent->paintsChildren())) View::createSysView();
}

void LabelView::paint(Graphics* graphics, const RectExt& area) {
    prepareFont();
    int horizontal = style.getTextAlign(static_cast<Alignment>(0));
    // Lines of a text that fills its block stand as the block places shorter ones.
    const auto* block = horizontal ? nullptr : dynamic_cast<const BlockView*>(parent);
    if (block) horizontal = block->textAlignment();
    // Lines are only placed one by one when the text is centred on an axis; it fills its height anyway.
    const bool isLeft = !horizontal || horizontal == AlignLeft;
    const int alignment =
        (isLeft ? int(AlignLeft) : horizontal) | style.getVerticalAlign(isLeft ? AlignTop : AlignMiddle);
    const unsigned color = isPressed(WholeView) ? PressedColor : fontColor,
                   fill = style.getBackgroundColor(0);
    if (fill >> 24) graphics->fillRectangle(fill, area);
    const auto draw = [&](const std::u16string& text, const RectExt& into, int aligned) {
        graphics->drawString(font, text, 0, static_cast<int>(text.size()), into, color, aligned);
    };
    if (indent_ == 0) {
        // The blank before the next text stays at the end, however the line is placed.
        return draw(lines().rest, {area.x, area.y, area.width - blankAfter(), area.height}, alignment);
    }
    const int line = font->getHeight();
    draw(lines().first, {area.x + indent_, area.y, area.width - indent_, line}, AlignLeft | AlignTop);
    draw(lines().rest, {area.x, area.y + line, area.width, area.height - line}, AlignLeft | AlignTop);
}

// Touches.

bool LabelView::hasLink() const {
    if (disabled || !attributes) return false;
    return attributes->containsAttribute(AttrLinkRecord) || attributes->containsAttribute(AttrOnclick);
}

void LabelView::openOwnLink() {
    const JRef<AttributeLink*> record = jrefCast<AttributeLink*>(attributes->getAttribute(AttrLinkRecord));
    JRef<String*> link = getAttribute(AttrOnclick);
    if (record && (isEmpty(link) || !UrlUtil::leadsNowhere(record->link))) link = record->link;
    const JRef<String*> target = record ? Utils::getTargetType(record->target) : getAttribute(AttrTarget);
    openLink(link, target, getAttribute(AttrUrltype));
}

// Scripts.

void LabelView::setValue(const JRef<String*>& text) {
    value = ResMng::inUserLanguage(text);
    if (attributes) attributes->setAttribute(AttrValue, text);
    if (element && element->tagId == TagText) element->noteChange();
    measuredWidth_ = -1;
    onStyleChanged(true);
}

void LabelView::imitateClick() {
    if (hasLink()) openOwnLink();
}
