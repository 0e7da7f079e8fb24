#include "html/view/text/LabelView.h"

#include "html/view/core/BlockView.h"
#include "html/view/text/TextStyle.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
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
#include "platform/graphics/LineBreaks.h"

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
    // A link can do without its line.
    if (attributes && attributes->containsAttribute(AttrLinkRecord) && style.contains("text-decoration"))
        flags &= ~FontUnderline;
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
        flow_.reset();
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

bool LabelView::isApart() const {
    return style.getStyleWidth(0) != SizeNotSet || style.getStyleHeight(0) != SizeNotSet ||
           marginLeft + marginRight + marginTop + marginBottom != 0;
}

bool LabelView::goOnFrom(int x, int width, int roomAfter) {
    if (getTagType() != TagText || isApart() || lineHeight_ > 0 || x >= width) return false;
    const WrappedText wrapped = wrap(width - x, width, roomAfter);
    if (wrapped.lineCount < 2) return false;
    lines_.reset();
    isWrapped_ = true;
    measuredWidth_ = -1;  // elsewhere it is measured anew
    const int lastY = (wrapped.lineCount - 1) * font->getHeight();
    flow_ = std::make_unique<Flow>(Flow{.firstX = x,
                                        .firstRoom = width - x,
                                        .firstWidth = wrapped.firstWidth,
                                        .roomAfter = roomAfter,
                                        .lastWidth = wrapped.lastWidth,
                                        .lastTop = lastY,
                                        .lastY = lastY});
    rect = {0, rect.y, width, lastY + font->getHeight()};
    return true;
}

void LabelView::placeFirst(int shift, int y, int roomAbove, int height) {
    rect.y = y + roomAbove;
    flow_->firstX += shift;
    flow_->restY = height - roomAbove;
    const int added = flow_->restY - font->getHeight();
    flow_->lastTop += added;
    flow_->lastY += added;
    rect.height += added;
}

void LabelView::placeLast(int x, int roomAbove) {
    flow_->lastX = x;
    flow_->lastY += roomAbove;
    rect.height += roomAbove;
}

int LabelView::widthBoundTo(const LabelView& before) const {
    if (isApart() || before.isApart()) return 0;
    const std::u16string text = unitsOf(value), other = unitsOf(before.value);
    if (text.empty() || other.empty() || canLineEndBetween(other.back(), text.front())) return 0;
    return font->measureTextWidth(text, 0, static_cast<int>(WrappedText::wordEnd(text, 0)));
}

int LabelView::widthOfLongestWord(Whole whole) const {
    // One that has never been shown has no font.
    return font ? WrappedText::widthOfLongestWord(*font.get(), unitsOf(value), whole) : 0;
}

bool LabelView::Container(int x, int y) const {
    if (!View::Container(x, y)) return false;
    if (!flow_) return true;
    const PointExt at{x - rect.x, y - rect.y};
    if (at.y < flow_->restY) return at.x >= flow_->firstX;
    return at.y < flow_->lastTop || (at.x >= flow_->lastX && at.x < flow_->lastX + flow_->lastWidth);
}

LabelView* LabelView::of(View& view) {
    const int tag = view.getTagType();
    return tag == TagText || tag == TagLabel ? dynamic_cast<LabelView*>(&view) : nullptr;
}

int LabelView::blankAfter(View& view) {
    const LabelView* text = of(view);
    return text ? text->blankAfter() : 0;
}

int LabelView::blankAfter() const {
    if (flow_) return blankFollows_ ? blankWidth() : 0;
    return endsWithBlank_ && !isWrapped_ ? std::clamp(rect.width - contentWidth, 0, blankWidth()) : 0;
}

int LabelView::blankWidth() const {
    const int width = font ? font->measureTextWidth(u" ", 0, 1) : 0;
    return lineHeight_ > 0 ? width * 3 / 2 : width;  // a raised text is smaller than those around it
}

void LabelView::setNext(const View& next) {
    const int tag = next.getTagType();
    const bool isText = tag == TagText || tag == TagLabel;
    const Element::Blank blank =
        isText || tag == TagImg ? element->blankBefore(*next.element) : Element::Blank::None;
    blankFollows_ = blank != Element::Blank::None;
    if (blank != Element::Blank::LineEnd || !isText) return;
    // Chinese texts have no blanks between words: there the markup only goes on in its next line, but for a
    // row of links.
    const auto isLink = [](const View& view) {
        return view.attributes && view.attributes->containsAttribute(AttrLinkRecord);
    };
    if (isLink(*this) && isLink(next)) return;
    const std::u16string own = unitsOf(value), other = unitsOf(next.value);
    blankFollows_ = own.empty() || other.empty() || !isChinese(own.back()) || !isChinese(other.front());
}

void LabelView::setPrevious(const View& previous) {
    blankPrecedes_ =
        previous.getTagType() == TagImg && previous.element->blankBefore(*element) != Element::Blank::None;
}

WrappedText LabelView::wrap(int firstWidth, int width, int roomAfter) const {
    return WrappedText::of(*font.get(), unitsOf(value), firstWidth, width, std::numeric_limits<int>::max(),
                           roomAfter);
}

const LabelView::Lines& LabelView::lines() {
    if (lines_) return *lines_;
    lines_ = std::make_unique<Lines>();
    if (!flow_) {
        lines_->rest = isWrapped_ ? wrap(rect.width, rect.width, 0).text : unitsOf(value);
        return *lines_;
    }
    const std::u16string text = wrap(flow_->firstRoom, rect.width, flow_->roomAfter).text;
    const size_t firstEnd = flow_->restY > 0 ? text.find(u'\n') + 1 : 0, last = text.rfind(u'\n') + 1;
    lines_->first = text.substr(0, firstEnd);
    if (last > firstEnd) lines_->rest = text.substr(firstEnd, last - 1 - firstEnd);
    lines_->last = text.substr(last);
    return *lines_;
}

void LabelView::createSysView() {
    // Only a parent that paints nothing itself leaves the text a native view of its own.
    if (sysView || (parent && !parent->paintsChildren())) View::createSysView();
}

/// The colour of a run of several lines ends with the words of each.
void LabelView::fillBehind(Graphics& graphics, const std::u16string& text, const RectExt& area, int alignment,
                           unsigned color) const {
    if (getTagType() != TagText || isApart() || !isWrapped_) return graphics.fillRectangle(color, area);
    RectExt line = area;
    line.height = font->getHeight();
    for (size_t start = 0, end = 0; end != text.npos && line.y < area.y + area.height; start = end + 1) {
        end = text.find(u'\n', start);
        const size_t count = std::min(end, text.size()) - start;
        line.width = std::min(area.width, font->measureTextWidth(text, int(start), int(count)));
        const int free = area.width - line.width;
        line.x = area.x + (alignment & AlignRight ? free : alignment & AlignCenter ? free / 2 : 0);
        graphics.fillRectangle(color, line);
        line.y += line.height;
    }
}

void LabelView::paint(Graphics* graphics, const RectExt& area) {
    prepareFont();
    int horizontal = style.getTextAlign(static_cast<Alignment>(0));
    // Lines of a text that fills its block stand as the block places shorter ones.
    const auto* block = horizontal ? nullptr : dynamic_cast<const BlockView*>(parent);
    if (block) horizontal = block->textAlignment();
    // Lines are only placed one by one when the text is centred on an axis; it fills its height anyway.
    const bool isLeft = !horizontal || horizontal == AlignLeft;
    const int alignment = (isLeft ? int(AlignLeft) : horizontal) |
                          style.getVerticalAlign(isLeft || lineHeight_ > 0 ? AlignTop : AlignMiddle);
    const unsigned color = isPressed(WholeView) ? PressedColor : fontColor,
                   fill = style.getBackgroundColor(0);
    const auto draw = [&](const std::u16string& text, const RectExt& into, int aligned) {
        if (fill >> 24) fillBehind(*graphics, text, into, aligned, fill);
        graphics->drawString(font, text, 0, static_cast<int>(text.size()), into, color, aligned);
    };
    const Lines& parts = lines();
    if (!flow_) {
        // The blank before the next text stays at the end, however the line is placed.
        const int above =
            isLeft || lineHeight_ == 0 ? 0 : font->extraSpacing / 2;  // as its neighbours have it
        return draw(parts.rest, {area.x, area.y + above, area.width - blankAfter(), area.height}, alignment);
    }
    const int height = font->getHeight(), endAlignment = AlignLeft | (isLeft ? AlignTop : AlignMiddle);
    const Flow& flow = *flow_;
    if (!parts.first.empty())
        draw(parts.first, {area.x + flow.firstX, area.y, flow.firstWidth, height}, endAlignment);
    if (!parts.rest.empty())
        draw(parts.rest, {area.x, area.y + flow.restY, area.width, flow.lastTop - flow.restY}, alignment);
    draw(parts.last, {area.x + flow.lastX, area.y + flow.lastY, flow.lastWidth, height}, endAlignment);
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
