#include "html/view/rows/ListItemView.h"

#include "html/view/rows/AppEntryPage.h"
#include "html/view/rows/IconFit.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/graphics/UIColor.h"
#include "platform/loop/NSTimer.h"

namespace {

constexpr int GapDp = 2;
constexpr int DownloadIconDp = 16;
constexpr int AppIconRadius = 6;
constexpr int ScrollStep = 2;  // pixels
constexpr NSTimeInterval ScrollInterval = 0.1;
constexpr unsigned CaptionColor = MAKE_RGB(51, 51, 51, 255);
constexpr unsigned QuietCaptionColor = MAKE_RGB(177, 175, 176, 255);
constexpr unsigned PressedColor = MAKE_RGB(255, 110, 0, 255);
constexpr unsigned White = MAKE_RGB(255, 255, 255, 255);
constexpr std::string_view SkimMark = "skim@";

int gap() {
    return Utils::getPixelByDp(GapDp);
}

/// What a part takes of the row's width, with the gaps beside it.
int roomOf(const RectExt& part) {
    return part.width > 0 ? part.width + 2 * gap() : 0;
}

}  // namespace

ListItemView::ListItemView(Element* of)
    : RowView(of), wrapsSecond_(getAttribute(AttrSndshowtype)->equalsIgnoreCase("multiple")) {
    if (isEmpty(caption) && !isEmpty(getAttribute(AttrCaption))) caption = newString(" ");
    if (attributes->getAttribute_Bool(AttrCheckbox, false))
        boxSide = getAttribute(AttrCheckboxshowtype)->equalsIgnoreCase("right") ? BoxRight : BoxLeft;
    first_.color = attributes->getAttribute_Color(AttrCapcolor, CaptionColor);
    second_.color = attributes->getAttribute_Color(AttrSndcapcolor, CaptionColor);
    href = getAttribute(AttrHref);
    isSkimLink_ = href->str().starts_with(SkimMark);
    if (isSkimLink_) href = newString(href->str().substr(SkimMark.size()));
    loadIcons();
}

ListItemView::~ListItemView() = default;

void ListItemView::loadIcons() {
    icon_ = imageOf(AttrIcon);
    rightIcon_ = imageOf(AttrRicon);
    if (!isAppEntry()) return;
    if (!icon_ && !isEmpty(getIcon())) icon_ = getJImage(AppEntryPage::defaultIcon()->c_str(), false);
    if (isEmpty(getAttribute(AttrRicon))) rightIcon_ = getJImageFromBundle("down_l.png");
}

void ListItemView::initCssProperties() {
    readPaddings();
    const auto fontOf = [this](int sizeId) {
        const int size = Utils::getFontSizeByValue(attributes->getAttribute_Str(sizeId, "1em"), 14, true);
        return ResMng::getFont(style.getFontStyle(0), size);
    };
    first_.font = fontOf(AttrCapsize);
    second_.font = fontOf(AttrSndcapsize);
    backgroundColor = style.getBackgroundColor(0);
}

void ListItemView::loadImages() {
    backgroundImage = styleImage("background-image", "");
    clickImage_ = styleImage("background-click-image", "");
}

// ---- For scripts

void ListItemView::setIcon(const JRef<String*>& source) {
    attributes->setAttribute(AttrIcon, source);
    loadIcons();
    refresh();
}

JRef<String*> ListItemView::getHref() {
    return hasScriptLink_ ? href : getPath(href, nullptr);
}

void ListItemView::setHref(const JRef<String*>& link) {
    href = link;
    hasScriptLink_ = true;
}

JRef<String*> ListItemView::getCapColor() const {
    return Utils::getRGBString(toUIColor(first_.color));
}

JRef<String*> ListItemView::getSndCapColor() const {
    return Utils::getRGBString(toUIColor(second_.color));
}

void ListItemView::setCapColor(const JRef<String*>& text) {
    first_.color = Utils::parseColorStr(text, White);
    redrawSelf();
}

void ListItemView::setSndCapColor(const JRef<String*>& text) {
    second_.color = Utils::parseColorStr(text, White);
    redrawSelf();
}

// ---- Layout

RectExt ListItemView::iconSize(const JRef<ImageExt*>& picture, int widthId, int heightId,
                               int rowWidth) const {
    if (!picture) return {};
    const JRef<String*> widthText = getAttribute(widthId), heightText = getAttribute(heightId);
    const bool isDp = Global::getGlobal()->isNewApp();
    const bool isDownloadSign = widthId == AttrRiconwidth && isEmpty(getAttribute(AttrRicon));
    int width = isDownloadSign ? Utils::getPixelByDp(DownloadIconDp) : 0, height = width;
    if (!isEmpty(heightText)) {
        const int fallback = heightText->endsWith("%") ? 0 : picture->getHeight();
        height = Utils::getPixelByData(heightText, isDp, fallback, false);
    }
    if (widthText->endsWith("%")) {
        const int percent = Utils::parseToInt(widthText->substring(0, widthText->length() - 1), -1);
        width = percent < 0 ? -1 : limitedLength(percent / 100.0 * (parent ? parent->rect.width : rowWidth));
    } else if (!isEmpty(widthText)) {
        width = Utils::getPixelByData(widthText, isDp, picture->getWidth(), false);
    }
    const bool isSetToNothing = width == 0 && height == 0 && !(isEmpty(widthText) && isEmpty(heightText));
    if (width < 0 || height < 0 || isSetToNothing) return {};
    return IconFit::within(*picture, IconFit::sized(*picture, width, height), rowWidth / 2 - 2 * gap());
}

int ListItemView::getPreferredHeight(int width) {
    places = {};
    places.icon = iconSize(icon_, AttrIconwidth, AttrIconheight, width);
    places.rightIcon = iconSize(rightIcon_, AttrRiconwidth, AttrRiconheight, width);
    if (isHasCheckBox()) places.box.set(0, 0, CheckBoxLook::side(), CheckBoxLook::side());
    first_.textWidth = first_.font->widthInOneLine(caption);
    second_.textWidth = second_.font->widthInOneLine(sndCaption);

    const int room = std::max(0, width - roomOf(places.icon) - roomOf(places.rightIcon) - roomOf(places.box));
    if (!isEmpty(caption)) places.caption.set(0, 0, room, first_.font->getHeight());
    if (!isEmpty(sndCaption)) places.sndCaption.set(0, 0, room, second_.font->getHeight());
    secondLines_.clear();
    if (wrapsSecond_ && places.sndCaption.width > 0) {
        WrappedText wrapped = WrappedText::of(*second_.font, utf16(sndCaption), room, room);
        secondLines_ = std::move(wrapped.text);
        places.sndCaption.height *= std::max(1, wrapped.lineCount);
    }
    const int tallest = std::max({places.icon.height, places.rightIcon.height, places.box.height});
    return std::max(tallest + 2 * gap(), places.caption.height + places.sndCaption.height + 3 * gap());
}

SizeExt ListItemView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int wanted = getPreferredHeight(styleWidth > SizeNotSet ? styleWidth : availableWidth);
    takeSize(styleWidth, styleHeight, availableWidth, wanted);
    rect.height = std::max({rect.height, places.icon.height, places.rightIcon.height});
    placeParts();
    return {rect.width, rect.height};
}

int ListItemView::getPreferredSpan(int axis) {
    if (axis != 0) return axis == 1 ? rect.height : 0;
    const int screen = static_cast<int>(Global::getGlobal()->getCurrentScreenSize().width);
    const int width = style.getStyleWidth(screen);
    return width > 0 ? width : screen;
}

int ListItemView::iconTop(int alignmentId, int height) const {
    const JRef<String*> alignment = getAttribute(alignmentId);
    const int spare = rect.height - height;
    if (alignment->equalsIgnoreCase("top")) return std::min(gap(), spare);
    return std::max(0, alignment->equalsIgnoreCase("bottom") ? spare - gap() : spare / 2);
}

void ListItemView::placeParts() {
    auto& [icon, rightIcon, box, upper, lower] = places;
    int left = gap(), right = rect.width - gap();
    box.y = (rect.height - box.height) / 2;
    if (boxSide == BoxLeft) {
        box.x = left;
        left += box.width + gap();
    } else if (boxSide == BoxRight) {
        box.x = right - gap() - box.width;
        right = box.x - gap();
    }
    icon.setLocation({left, iconTop(AttrIconvalign, icon.height)});
    rightIcon.setLocation({right - rightIcon.width, iconTop(AttrRiconvalign, rightIcon.height)});
    if (icon.width > 0) left += icon.width + gap();

    const int between = upper.height > 0 && lower.height > 0 ? gap() : 0;
    upper.setLocation({left, (rect.height - upper.height - between - lower.height) / 2});
    lower.setLocation({left, upper.y + upper.height + between});
}

// ---- Painting

void ListItemView::paint(Graphics* graphics, const RectExt& area) {
    startOrStopScrolling();
    graphics->setClip(area);
    graphics->fillRectangle(backgroundColor, area);
    if (isPressed() && !clickImage_) graphics->fillRectangle(PressedColor, area);
    graphics->drawImage(isPressed() ? clickImage_ : backgroundImage, area);
    if (isHasCheckBox()) boxLook.paint(*this, *graphics, placedIn(area, places.box), checked, isQuiet());
    paintIcon(*graphics, RightIcon, placedIn(area, places.rightIcon));
    paintIcon(*graphics, Icon, placedIn(area, places.icon));

    const unsigned upperColor = isQuiet() ? QuietCaptionColor : style.getFontcolor(first_.color);
    const unsigned lowerColor = isQuiet() ? QuietCaptionColor : second_.color;
    const RectExt lower = placedIn(area, places.sndCaption);
    if (wrapsSecond_) {
        graphics->drawString(second_.font, secondLines_, 0, static_cast<int>(secondLines_.size()), lower,
                             lowerColor, AlignLeft | AlignMiddle);
    } else {
        paintCaption(*graphics, second_, sndCaption, lower, lowerColor);
    }
    paintCaption(*graphics, first_, caption, placedIn(area, places.caption), upperColor);
    graphics->setClip();
}

void ListItemView::paintCaption(Graphics& graphics, Caption& look, const JRef<String*>& text, RectExt place,
                                unsigned color) {
    if (look.offset < 0) {
        graphics.setClip(place);
        place.x += look.offset;
        place.width -= look.offset;
    }
    graphics.drawSingleLineString(look.font, text, place, color, AlignLeft, AlignMiddle);
    if (look.offset < 0) graphics.setClip();
}

void ListItemView::paintIcon(Graphics& graphics, Part part, const RectExt& place) {
    if (place.width <= 0) return;
    JRef<ImageExt*> picture =
        isPressed(part) ? imageOf(part == Icon ? AttrClickicon : AttrClickricon) : nullptr;
    if (!picture) picture = part == Icon ? icon_ : rightIcon_;
    if (isAppEntry()) {
        graphics.drawImageWithin(picture, place, place, AppIconRadius);
    } else {
        graphics.drawImage(picture, place);
    }
}

// ---- Captions that run

bool ListItemView::hasLongCaption() const {
    return first_.textWidth > places.caption.width ||
           (!wrapsSecond_ && second_.textWidth > places.sndCaption.width);
}

void ListItemView::startOrStopScrolling() {
    const bool runs = focus && isUsable() && hasLongCaption() && getPage();
    if (runs && !scrollTimer_) {
        scrollTimer_ = NSTimer::scheduledTimerWithTimeInterval(
            ScrollInterval, this, [this](NSTimer&) { scrollCaptions(); }, true);
    } else if (!runs && scrollTimer_) {
        std::exchange(scrollTimer_, nullptr)->invalidate();
        first_.offset = second_.offset = 0;
    }
}

void ListItemView::scrollCaptions() {
    const auto advance = [](Caption& look, int room) {
        const bool goesOn = look.textWidth > room && look.offset - ScrollStep + look.textWidth > 0;
        look.offset = goesOn ? look.offset - ScrollStep : 0;
    };
    advance(first_, places.caption.width);
    advance(second_, places.sndCaption.width);
    startOrStopScrolling();
    redrawSelf();
}
