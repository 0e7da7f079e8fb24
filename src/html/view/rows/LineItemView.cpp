#include "html/view/rows/LineItemView.h"

#include <sstream>

#include "conn/PreviewDataInfo.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "html/view/core/BlockView.h"
#include "html/view/rows/IconFit.h"
#include "html/view/text/UIImageViewBridge.h"
#include "html/view/text/WrappedText.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr int LeastHeightDp = 48;
constexpr int LineGapDp = 4;
constexpr int ItemGapDp = 8;
constexpr int CaptionSlack = 5;  // pixels that the captions may reach into the gap behind them
constexpr int DisplayCode = 49;  // "display" in a script's style object
enum Valign { Top = 0, Middle = 50, Bottom = 100 };

// Where neither page nor skin says otherwise.
constexpr unsigned TextColor = MAKE_RGB(170, 170, 170, 255);
constexpr unsigned PressedColor = MAKE_RGB(255, 136, 0, 255);
constexpr unsigned LabelColor = MAKE_RGB(0, 153, 204, 255);
constexpr unsigned SeparatorColor = MAKE_RGB(153, 153, 153, 255);

/// Breaks a text into lines of a width and answers their height; an empty text takes one line.
int wrap(Font& font, const JRef<String*>& text, int width, std::u16string& lines) {
    WrappedText wrapped;
    if (width > 0 && !isEmpty(text)) wrapped = WrappedText::of(font, utf16(text), width, width);
    lines = std::move(wrapped.text);
    return std::max(1, wrapped.lineCount) * font.getHeight();
}

void drawLines(Graphics& graphics, const JRef<Font*>& font, const std::u16string& lines, const RectExt& place,
               unsigned color) {
    graphics.drawString(font, lines, 0, static_cast<int>(lines.size()), place, color,
                        AlignLeft | AlignMiddle);
}

/// Ends with an ellipsis where the text is too long.
void drawOneLine(Graphics& graphics, Font& font, const JRef<String*>& text, const RectExt& place,
                 unsigned color) {
    CGRect line = place.GetCGRect();
    line.size.width += 1;  // it was measured in whole pixels
    CGContext& context = *graphics.getContext();
    context.setFillColor(toUIColor(color));
    context.drawText(cText(text), line, font.getSysFont(), UILineBreakModeTailTruncation, UITextAlignmentLeft,
                     1);
}

}  // namespace

LineItemView::LineItemView(Element* of, bool hasTwoLines)
    : RowView(of),
      hasTwoLines_(hasTwoLines),
      wrapsSecond_(getAttribute(AttrSndshowtype)->equals("multiple")),
      rightCaption_(getAttribute(AttrRcaption)->trim()) {
    if (attributes->getAttribute_Bool(AttrCheckbox, false)) {
        boxSide = getAttribute(AttrCheckboxLocation)->equalsIgnoreCase("right") ? BoxRight : BoxLeft;
        checked = defaultChecked = attributes->getAttribute_Bool(AttrChecked, false);
    }
    loadIcon(icon_, AttrIcon, AttrDefaulticon);
    loadIcon(rightIcon_, AttrRicon, AttrDefaultricon);
}

LineItemView::~LineItemView() = default;

// ---- Style and pictures

void LineItemView::initCssProperties() {
    readPaddings();
    const int flags = style.getFontStyle(0) | style.getFontWeight(0);
    font = ResMng::getFont(flags, style.getFontsize(20, false));
    sndFont_ = ResMng::getFont(flags, style.getSndFontSize(16, false));
    rightFont_ = ResMng::getFont(flags, style.getRightFontSize(16, false));
    labelSize_ = std::max(0, style.getBorderSize("label-size", 0, true));
    borderSize = std::max(0, style.getBorderSize(1, true));
}

void LineItemView::loadImages() {
    backgroundImage = styleImage("background-image", "");
    clickImage_ = styleImage("background-click-image", "");
    readBoxStyle();
}

void LineItemView::readBoxStyle() {
    boxLook = {};
    const JRef<SkinInfo*> boxSkin = SkinStyle::find(*this, SkinListItemCheckBox);
    if (!boxSkin) return;
    CSSTable boxStyle = boxSkin->style;
    std::istringstream classNames(getCssClassName()->str());
    for (std::string className; classNames >> className;) {
        const auto found = boxSkin->classStyles.find(className);
        if (found != boxSkin->classStyles.end()) boxStyle.add(found->second);
    }
    boxLook.take(boxStyle);
    boxLook.radius = boxStyle.getBorderRadius(boxLook.radius, true);
}

void LineItemView::loadIcon(RowIcon& icon, int sourceId, int defaultId) {
    const JRef<String*> source = getAttribute(sourceId);
    const JRef<ImageExt*> standIn = imageOf(defaultId);
    icon = {};
    icon.hasDefault = standIn != nullptr;
    icon.address = UIImageViewBridge::addressToFetch(*this, source);
    if (!icon.address.empty() && !standIn) icon.picture = getJImageFromBundle("waitimage.png");
    if (icon.address.empty() && !isEmpty(source))
        setImageWithImageName(source, icon.picture, "errorimage.png");
    if (!icon.picture) icon.picture = standIn;
}

void LineItemView::initIconImage(RowIcon& icon) {
    if (icon.address.empty()) return;
    icon.loader = std::make_shared<UIImageViewBridge>();
    icon.loader->setModuleview(WeakRef<Module>(this));
    const bool isCached = attributes->getAttribute_Bool(AttrCached, false);
    // A picture in memory would come at once, and change the layout in the middle of the drawing.
    RunLoop::main().callAfter(
        0, this, [loader = icon.loader, source = std::exchange(icon.address, {}), isCached] {
            loader->setImageWithURL(
                source, nullptr, isCached ? UIImageViewBridge::Normal : UIImageViewBridge::MemoryCacheOnly);
        });
}

void LineItemView::childViewOnStart() {
    for (RowIcon* icon : {&icon_, &rightIcon_})
        if (icon->loader) icon->loader->askAgain();
}

int LineItemView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventNetWorkImageShowFinished) return 0;
    const auto& arrival = static_cast<NetWorkImageShowFinishedEvent&>(event);
    for (RowIcon* icon : {&icon_, &rightIcon_}) {
        if (arrival.source != icon->loader.get() || (arrival.failed && icon->hasDefault)) continue;
        icon->picture = arrival.failed ? nullptr : ImageExt::LoadImageFromUIImage(arrival.source->image());
        refresh();
    }
    return 1;
}

// ---- For scripts and the page

void LineItemView::setRCaption(const JRef<String*>& text) {
    rightCaption_ = text;
    refresh();
}

void LineItemView::setRiconText(const JRef<String*>& text) {
    attributes->setAttribute(AttrRicontext, text);
    redrawSelf();
}

void LineItemView::setPicture(int attributeId, const JRef<String*>& source) {
    attributes->setAttribute(attributeId, source);
    if (attributeId == AttrIcon) loadIcon(icon_, AttrIcon, AttrDefaulticon);
    if (attributeId == AttrRicon) loadIcon(rightIcon_, AttrRicon, AttrDefaultricon);
    refresh();
}

void LineItemView::setHasCheckBox(bool hasBox) {
    boxSide = hasBox ? BoxLeft : NoBox;
    setFlagAttribute(AttrCheckbox, hasBox);
    refresh();
}

void LineItemView::setSelected(bool isOn) {
    storeTick(isOn);
    redrawSelf();
}

void LineItemView::remove() {
    const JRef<View*> kept = this;
    setCssStyleFromJS(newString("display"), newString("none"), DisplayCode);
    if (auto* block = dynamic_cast<BlockView*>(parent)) block->removeChild(*this);
    removeView();
}

JRef<String*> LineItemView::getCtrlName() {
    return getAttribute(AttrType);
}

void LineItemView::execAction() {
    const JRef<String*> link = getAttribute(AttrHref);
    if (popContextmenu(link)) return;
    if (!isPreviewRow() || link->equals("script:close")) {
        openLink(link, getTarget());
        return;
    }
    const JRef<PreviewDataInfo*> request = newPreviewRequest();
    const bool isFolder = getAttribute(AttrUrltype)->equalsIgnoreCase("dir");
    request->url = isFolder ? link : getAttribute(AttrPath);
    if (isFolder) request->previewPath = getAttribute(AttrPath);
    if (const HtmlPage* page = getPage()) request->charset = page->charset;
    sendPreviewRequest(request);
}

// ---- Layout

SizeExt LineItemView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    placeAcross();
    const int lineGap = hasTwoLines_ ? Utils::getPixelByDp(LineGapDp) : 0;
    const int content = std::max({places.icon.height, places.rightIcon.height,
                                  places.caption.height + lineGap + places.sndCaption.height});
    const int least = Utils::getPixelByDp(LeastHeightDp) + borderSize;
    takeSize(styleWidth, styleHeight, availableWidth, std::max(least, paddingTop + content + paddingBottom));
    placeDown();
    return {rect.width, rect.height};
}

RectExt LineItemView::iconSize(const RowIcon& icon, int styleWidth, int styleHeight) const {
    if (!icon.picture) return {};
    const int half = rect.width / 2;
    const RectExt size =
        IconFit::sized(*icon.picture, std::min(styleWidth, half), std::min(styleHeight, half));
    return IconFit::within(*icon.picture, size, half, half);
}

void LineItemView::placeAcross() {
    const int gap = Utils::getPixelByDp(ItemGapDp), width = rect.width;
    int left = paddingLeft + labelSize_, right = width - paddingRight;
    const auto putLeft = [&](RectExt& part) {
        part.x = left;
        if (part.width > 0) left += part.width + gap;
    };
    const auto putRight = [&](RectExt& part) {
        part.x = right - part.width;
        if (part.width > 0) right = part.x - gap;
    };

    places = {};
    if (isHasCheckBox()) places.box.set(0, 0, CheckBoxLook::side(), CheckBoxLook::side());
    if (boxSide == BoxLeft) putLeft(places.box);
    if (boxSide == BoxRight) putRight(places.box);
    places.icon = iconSize(icon_, style.getIconWidth(0, true, width), style.getIconHeight(0, true, width));
    putLeft(places.icon);
    places.rightIcon =
        iconSize(rightIcon_, style.getRIconWidth(0, true, width), style.getRIconHeight(0, true, width));
    putRight(places.rightIcon);
    const int wanted = rightFont_->widthInOneLine(rightCaption_);
    const int free = std::max(0, right - left);
    // One that would push the captions out leaves them the room that they need, up to half of it.
    const int captions = std::max(font->measureTextWidth(caption, 0, caption->NSLength()),
                                  sndFont_->measureTextWidth(sndCaption, 0, sndCaption->NSLength()));
    const int most = free - std::min(captions + gap, free / 2);
    rightCaptionPlace_.set(0, 0, std::clamp(wanted, 0, most), rightFont_->getHeight());
    putRight(rightCaptionPlace_);

    const int room = std::max(0, right - left);
    places.caption.set(left, 0, room, wrap(*font, caption, room, captionLines_));
    if (!hasTwoLines_) return;
    const int height = wrapsSecond_ ? wrap(*sndFont_, sndCaption, room, secondLines_) : sndFont_->getHeight();
    places.sndCaption.set(left, 0, room, height);
}

int LineItemView::topFor(int alignment, int height) const {
    if (alignment == Top) return paddingTop;
    const int spare = rect.height - height - paddingTop - paddingBottom;
    return paddingTop + std::max(0, alignment == Bottom ? spare - borderSize : spare / 2);
}

void LineItemView::placeDown() {
    auto& [icon, rightIcon, box, upper, lower] = places;
    box.y = topFor(Middle, box.height);
    icon.y = topFor(style.getIconValign(Middle), icon.height);
    rightIcon.y = topFor(style.getRIconValign(Middle), rightIcon.height);
    if (hasTwoLines_) {
        const int lineGap = Utils::getPixelByDp(LineGapDp);
        upper.y = std::max(0, (rect.height - upper.height - lineGap - lower.height) / 2);
        lower.y = upper.y + upper.height + lineGap;
    } else {
        upper.y = topFor(Middle, upper.height);
    }
    rightCaptionPlace_.y = rightCaptionTop();
}

int LineItemView::rightCaptionTop() const {
    const int height = rightCaptionPlace_.height, line = lineHeight();
    const RectExt& upper = places.caption;
    const int alignment = hasTwoLines_ || upper.height > line ? style.getRightCaptionValign(Top) : Top;
    if (alignment == Middle) return topFor(Middle, height);
    if (alignment == Top) return upper.y + (line - height) / 2;
    if (hasTwoLines_) return places.sndCaption.y + (sndFont_->getHeight() - height) / 2;
    return upper.y + upper.height - (line + height) / 2;
}

// ---- Painting

void LineItemView::paint(Graphics* graphics, const RectExt& area) {
    initIconImage(icon_);
    initIconImage(rightIcon_);
    graphics->setClip(area);
    paintBackground(*graphics, area);
    paintCaptions(*graphics, area);
    paintIcons(*graphics, area);
    if (isHasCheckBox()) boxLook.paint(*this, *graphics, placedIn(area, places.box), checked, isQuiet());
    graphics->setClip();
}

void LineItemView::paintBackground(Graphics& graphics, const RectExt& area) {
    const bool isDown = isPressed(Row);
    const unsigned fill = isDown ? style.getBackgroundClickColor(PressedColor) : style.getBackgroundColor(0);
    graphics.fillRectangle(shownFill(fill), area);
    if (!isQuiet()) graphics.drawImage(isDown ? clickImage_ : backgroundImage, area);
    graphics.fillRectangle(style.getLableColor(LabelColor), {area.x, area.y, labelSize_, area.height});
    graphics.fillRectangle(style.getCSSBorderColor(SeparatorColor),
                           {area.x, area.y + area.height - borderSize, area.width, borderSize});
}

void LineItemView::paintCaptions(Graphics& graphics, const RectExt& area) {
    RectExt upper = placedIn(area, places.caption);
    upper.width += CaptionSlack;
    drawLines(graphics, font, captionLines_, upper, shownInk(style.getFontcolor(TextColor)));

    const RectExt lower = placedIn(area, places.sndCaption);
    const unsigned sndColor = shownInk(style.getSndFontColor(TextColor));
    if (wrapsSecond_) {
        drawLines(graphics, sndFont_, secondLines_, lower, sndColor);
    } else {
        drawOneLine(graphics, *sndFont_, sndCaption, lower, sndColor);
    }

    RectExt right = rightCaptionPlace_;
    right.x = std::min(right.x + CaptionSlack, area.width - right.width);
    drawOneLine(graphics, *rightFont_, rightCaption_, placedIn(area, right),
                shownInk(style.getRightFontColor(TextColor)));
}

void LineItemView::paintIcons(Graphics& graphics, const RectExt& area) {
    const auto draw = [&](const RowIcon& icon, Part part, int pressedId, const RectExt& place) {
        const JRef<ImageExt*> pressed = isPressed(part) ? imageOf(pressedId) : nullptr;
        if (place.width > 0) graphics.drawImage(pressed ? pressed : icon.picture, placedIn(area, place));
    };
    draw(icon_, Icon, AttrClickicon, places.icon);
    draw(rightIcon_, RightIcon, AttrClickricon, places.rightIcon);

    const JRef<String*> text = getAttribute(AttrRicontext);
    if (isEmpty(text)) return;
    const JRef<Font*> textFont =
        ResMng::getFont(font->flags, style.getFontSizeForKey("riconfont-size", 16, false));
    const unsigned color = shownInk(style.getColor("ricontextcolor", TextColor));
    const RectExt whole = placedIn(area, places.rightIcon);
    RectExt inner = whole;
    inner.zoom(-Utils::getPixelByDp(1));
    if (isPressed(RightIcon) || textFont->getHeight() <= inner.height) {
        graphics.drawSingleLineString(textFont, text, inner, color, AlignCenter, AlignMiddle);
    } else {
        graphics.drawSingleLineString(textFont, text, whole, color, AlignLeft, AlignTop);
    }
}
