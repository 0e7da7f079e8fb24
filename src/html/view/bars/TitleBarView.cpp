#include "html/view/bars/TitleBarView.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/css/MyStyle.h"
#include "html/css/SkinStyle.h"
#include "html/view/bars/FittedTitle.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int SlotWidthDp = 64;
constexpr int SlotHeightDp = 32;
constexpr int InsetDp = 4;
constexpr int HeightReserveDp = 12;
constexpr int TitleDp = 24;  // about as large as the captions
constexpr int CaptionSize = 20;
constexpr unsigned White = 0xFFFFFFFF;
}  // namespace

TitleBarView::TitleBarView(Element* of) : View(of) {
    MarkupNotes::addUnshownText(*of, "title");
}

void TitleBarView::loadSkinStyle() {
    skin = SkinStyle::find(*this, TagTitlebar);
}

void TitleBarView::setParent(View* newParent) {
    View::setParent(newParent);
    // Once only: from then on scripts change the texts and hide the buttons.
    if (!title) setPropertiesFromAttributes();
}

void TitleBarView::setPropertiesFromAttributes() {
    parseBaseAttribute();
    title = getAttribute(AttrTitle);
    left.caption = getAttribute(AttrCaption);
    right.caption = getAttribute(AttrRcaption);
    left.isHidden = attributes->getAttribute_Bool(AttrHideicon, skin && skin->style.getHideLicon());
    right.isHidden = attributes->getAttribute_Bool(AttrHidericon, skin && skin->style.getHideRicon());
}

void TitleBarView::initCssProperties() {
    const CSSTable look(skin ? MyStyle::layered(skin->style, style) : StyleMap(style));
    const int flags = style.getFontStyle(0) | style.getFontWeight(0);
    titleFont_ =
        ResMng::getFont(flags, look.getTitleFontsize(ResMng::getInstance()->getFontSize(TitleDp), true));
    left.font = ResMng::getFont(flags, look.getFontsize(CaptionSize, true));
    right.font = ResMng::getFont(flags, look.getRightFontSize(CaptionSize, true));
    titleColor_ = look.getTitleColor(White);
    left.color = look.getFontcolor(White);
    right.color = look.getRightFontColor(White);
    backgroundColor = look.getBackgroundColor(White);

    overlay_ = loadPicture("overlay", nullptr, "titlebar_overlay.png");
    left.icon = loadPicture("icon", getAttribute(AttrIcon), "titlebar_back.png");
    left.clickIcon = loadPicture("clickicon", getAttribute(AttrClickicon), "titlebar_back_click.png");
    right.icon = loadPicture("ricon", getAttribute(AttrRicon), "titlebar_ok.png");
    right.clickIcon = loadPicture("clickricon", getAttribute(AttrClickricon), "titlebar_ok_click.png");
}

TitleBarView::Picture TitleBarView::loadPicture(const char* property, const JRef<String*>& ofAttribute,
                                                const char* bundleName) {
    const JRef<ImageExt*> own = getJImageFromBundle(bundleName);
    JRef<ImageExt*> image = own;
    const JRef<String*> ofSkin = skin ? skin->style.getImageForKey(property) : nullptr;
    for (const JRef<String*>& path : {ofSkin, style.getImageForKey(property), ofAttribute}) {
        setImageWithImageNameAndDefaultImage(path, image, image);
    }
    return {image, image == own};
}

void TitleBarView::setIcon(int attributeId, const JRef<String*>& path) {
    attributes->setAttribute(attributeId, path);
    Button& button = attributeId == AttrIcon || attributeId == AttrClickicon ? left : right;
    Picture& picture = attributeId == AttrIcon || attributeId == AttrRicon ? button.icon : button.clickIcon;
    const JRef<ImageExt*> before = picture.image;
    setImageWithImageNameAndDefaultImage(path, picture.image, before);
    if (picture.image != before) picture.isClientsOwn = false;
    redrawSelf();
}

SizeExt TitleBarView::setSize(int availableWidth, int, int, int styleHeight) {
    rect.width = availableWidth;
    rect.height = styleHeight;
    if (styleHeight <= SizeNotSet) {
        rect.height = std::max({titleFont_->getHeight(), left.font->getHeight(), right.font->getHeight(),
                                Utils::getPixelByDp(SlotHeightDp)}) +
                      Utils::getPixelByDp(HeightReserveDp);
    }
    return {rect.width, rect.height};
}

// Painting.

JRef<ImageExt*> TitleBarView::Button::shownIcon() const {
    // The client's pressed picture goes with its own icon only.
    const bool showsClick = isPressed && clickIcon.image && (icon.isClientsOwn || !clickIcon.isClientsOwn);
    const Picture& shown = showsClick ? clickIcon : icon;
    return shown.isClientsOwn && !isEmpty(caption) ? nullptr : shown.image;
}

void TitleBarView::placeButton(Button& button, bool isRight, const RectExt& area) {
    const int height = Utils::getPixelByDp(SlotHeightDp), inset = Utils::getPixelByDp(InsetDp);
    const int y = area.y + std::max(0, (area.height - height) / 2);
    const int most = std::max(0, area.width / 2 - inset);  // the other half is the other button's
    button.captionWidth = button.isHidden ? 0 : std::min(most, button.font->widthInOneLine(button.caption));
    const int width = std::max(Utils::getPixelByDp(SlotWidthDp), button.captionWidth);
    button.slot = {isRight ? area.x + area.width - inset - width : area.x + inset, y, width, height};
    RectExt& place = button.iconRect = button.slot;
    const JRef<ImageExt*> icon = button.shownIcon();
    // Icons and words keep to the bar's edge.
    int iconWidth = icon ? icon->getWidth() : button.captionWidth,
        iconHeight = icon ? icon->getHeight() : height;
    if (icon && (iconWidth > width || iconHeight > height)) {
        const RectExt fitted = Utils::getCenterImageRect(place, iconWidth, iconHeight);
        iconWidth = fitted.width;
        iconHeight = fitted.height;
    }
    place = {isRight ? place.x + width - iconWidth : place.x, y + (height - iconHeight) / 2, iconWidth,
             iconHeight};
}

void TitleBarView::paintButton(Graphics* graphics, const Button& button) {
    if (button.isHidden) return;
    if (const JRef<ImageExt*> icon = button.shownIcon()) graphics->drawImage(icon, button.iconRect);
    if (isEmpty(button.caption)) return;
    // Over the middle of the icon, but within the button.
    const RectExt& over = button.iconRect;
    const int x = std::clamp(over.x + (over.width - button.captionWidth) / 2, button.slot.x,
                             button.slot.x + button.slot.width - button.captionWidth);
    graphics->drawSingleLineString(
        button.font, fittedTitle(button.caption, *button.font, button.captionWidth),
        {x, over.y, button.captionWidth + 1, over.height}, button.color, AlignCenter, AlignMiddle);
}

void TitleBarView::paint(Graphics* graphics, const RectExt& area) {
    placeButton(left, false, area);
    placeButton(right, true, area);

    graphics->fillRectangle(backgroundColor, area);
    if (overlay_.image) graphics->drawImage(overlay_.image, area);
    const int inset = Utils::getPixelByDp(InsetDp), start = left.slot.x + left.slot.width + inset;
    const RectExt between(start, area.y, right.slot.x - inset - start, area.height);
    graphics->drawSingleLineString(titleFont_, fittedTitle(title, *titleFont_, between.width), between,
                                   titleColor_, AlignCenter, AlignMiddle);
    paintButton(graphics, left);
    paintButton(graphics, right);
}

// Touches.

int TitleBarView::partAt(PointExt point) {
    const auto isOver = [&](const Button& button) {
        return !button.isHidden && point.x >= button.slot.x && point.x <= button.slot.x + button.slot.width;
    };
    if (isOver(left)) return LeftButton;
    return isOver(right) ? RightButton : DeadPart;
}

void TitleBarView::onPressChanged() {
    left.isPressed = isPressed(LeftButton);
    right.isPressed = isPressed(RightButton);
    redrawSelf();
}

int TitleBarView::handlePenUpEvent(PenUpEvent& event) {
    // Where the finger lifts counts, wherever it went down.
    cancelPress();
    openButtonAt(event);
    return 1;
}

int TitleBarView::handlePenLongTouchEvent(PenLongTouchEvent& event) {
    openButtonAt(event);
    return 1;
}

RectExt TitleBarView::tappedPart() {
    const Button& button = leftClick_ ? left : right;
    return {button.iconRect.x, 0, button.iconRect.width, rect.height};
}

void TitleBarView::openButtonAt(const PenEvent& event) {
    const int part = partAt(pointOf(event));
    if (part != DeadPart) openButton(part == LeftButton);
}

void TitleBarView::openButton(bool isLeft) {
    const JRef<View*> kept = this;  // that script may remove the bar, or set its links
    HtmlPage::tellChangeBefore(*this);
    const JRef<String*> link = isLeft ? getLeftBtnHref() : getRightBtnHref();
    if (isEmpty(link)) return;
    leftClick_ = isLeft;
    openLink(link, isLeft ? getLeftBtnTarget() : getRightBtnTarget());
}

JRef<String*> TitleBarView::getLeftBtnHref() {
    return getAttribute(AttrIconhref);
}

void TitleBarView::setLeftBtnHref(const JRef<String*>& link) {
    if (attributes) attributes->setAttribute(AttrIconhref, link);
}

JRef<String*> TitleBarView::getRightBtnHref() {
    return getAttribute(AttrRiconhref);
}

void TitleBarView::setRightBtnHref(const JRef<String*>& link) {
    if (attributes) attributes->setAttribute(AttrRiconhref, link);
}

JRef<String*> TitleBarView::getLeftBtnTarget() {
    return getAttribute(AttrIcontarget);
}

JRef<String*> TitleBarView::getRightBtnTarget() {
    return getAttribute(AttrRicontarget);
}
