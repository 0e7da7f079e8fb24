#include "html/view/bars/TitleBarView.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/css/SkinInfo.h"
#include "html/css/SkinManager.h"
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
constexpr unsigned White = 0xFFFFFFFF;
}  // namespace

TitleBarView::TitleBarView(Element* of) : View(of) {}

void TitleBarView::loadSkinStyle() {
    const SkinManager* skins = SkinManager::getInstance();
    skin = skins->getControlSkinInfo(skins->getTagid(this, -1), getAppId());
    if (!skin) return;
    const CSSTable& look = skin->style;
    setImageWithImageName(look.getOverlayImage(), overlay, "titlebar_overlay.png");
    setImageWithImageName(look.getLIcon(), left.icon, "titlebar_back.png");
    setImageWithImageName(look.getRIcon(), right.icon, "titlebar_ok.png");
    setImageWithImageName(look.getClickLIcon(), left.clickIcon, "titlebar_back_click.png");
    setImageWithImageName(look.getClickRIcon(), right.clickIcon, "titlebar_ok_click.png");
    if (isEmpty(look.getLIcon())) left.ownPicture = left.icon;
    if (isEmpty(look.getRIcon())) right.ownPicture = right.icon;
    if (isEmpty(look.getClickLIcon())) left.ownClickPicture = left.clickIcon;
    if (isEmpty(look.getClickRIcon())) right.ownClickPicture = right.clickIcon;
    titleSize_ = look.getTitleFontsize(ResMng::getInstance()->getFontSize(TitleDp), true);
    left.fontSize = look.getFontsize(20, true);
    right.fontSize = look.getRightFontSize(20, true);
    left.color = look.getFontcolor(White);
    titleColor = look.getTitleColor(White);
    right.color = look.getRightFontColor(White);
    backgroundColor = look.getBackgroundColor(White);
    left.isHidden = look.getHideLicon();
    right.isHidden = look.getHideRicon();
}

void TitleBarView::setParent(View* newParent) {
    View::setParent(newParent);
    const int flags = style.getFontStyle(0) | style.getFontWeight(0);
    titleFont_ = ResMng::getFont(flags, style.getTitleFontsize(titleSize_, true));
    left.font = ResMng::getFont(flags, style.getFontsize(left.fontSize, true));
    right.font = ResMng::getFont(flags, style.getRightFontSize(right.fontSize, true));
    setPropertiesFromAttributes();
}

void TitleBarView::loadIcon(JRef<ImageExt*>& slot, const char* styleName, int attributeId) {
    const JRef<String*> styled = style.getImageForKey(styleName);
    const JRef<String*> own = getAttribute(attributeId);
    setImageWithImageNameAndDefaultImage(isEmpty(own) ? styled : own, slot, slot);
}

void TitleBarView::setPropertiesFromAttributes() {
    if (!attributes) return;
    parseBaseAttribute();
    title = getAttribute(AttrTitle);
    left.caption = getAttribute(AttrCaption);
    right.caption = getAttribute(AttrRcaption);
    left.isHidden = attributes->getAttribute_Bool(AttrHideicon, left.isHidden);
    right.isHidden = attributes->getAttribute_Bool(AttrHidericon, right.isHidden);
    loadIcon(left.icon, "icon", AttrIcon);
    loadIcon(right.icon, "ricon", AttrRicon);
    loadIcon(left.clickIcon, "clickicon", AttrClickicon);
    loadIcon(right.clickIcon, "clickricon", AttrClickricon);
}

void TitleBarView::resetAllAttrsAndStyle(bool force) {
    if (!force && !hasLandscapeStyle()) return;
    restyle();
    setPropertiesFromAttributes();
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
    const JRef<ImageExt*>& shown = isPressed && clickIcon ? clickIcon : icon;
    const bool isOwn = shown == ownPicture || shown == ownClickPicture;
    return isOwn && !isEmpty(caption) ? nullptr : shown;
}

void TitleBarView::placeButton(Button& button, bool isRight, const RectExt& area) {
    const int height = Utils::getPixelByDp(SlotHeightDp), inset = Utils::getPixelByDp(InsetDp);
    const int y = area.y + std::max(0, (area.height - height) / 2);
    button.captionWidth = button.font->measureTextWidth(button.caption, 0, button.caption->NSLength());
    const int width = std::max(Utils::getPixelByDp(SlotWidthDp), button.captionWidth);
    button.slot = {isRight ? area.x + area.width - inset - width : area.x + inset, y, width, height};
    RectExt& place = button.iconRect = button.slot;
    const JRef<ImageExt*> icon = button.shownIcon();
    if (!icon) return;
    int iconWidth = icon->getWidth(), iconHeight = icon->getHeight();
    if (iconWidth > width || iconHeight > height) {
        const RectExt fitted = Utils::getCenterImageRect(place, iconWidth, iconHeight);
        iconWidth = fitted.width;
        iconHeight = fitted.height;
    }
    // The icon keeps to the bar's edge.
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
    graphics->drawSingleLineString(button.font, button.caption,
                                   {x, over.y, button.captionWidth + 1, over.height}, button.color,
                                   AlignCenter, AlignMiddle);
}

void TitleBarView::paint(Graphics* graphics, const RectExt& area) {
    left.color = style.getFontcolor(left.color);
    right.color = style.getRightFontColor(right.color);
    titleColor = style.getTitleColor(titleColor);
    backgroundColor = style.getBackgroundColor(backgroundColor);
    placeButton(left, false, area);
    placeButton(right, true, area);

    graphics->fillRectangle(backgroundColor, area);
    if (overlay) graphics->drawImage(overlay, area);
    const int inset = Utils::getPixelByDp(InsetDp), start = left.slot.x + left.slot.width + inset;
    graphics->drawSingleLineString(titleFont_, title,
                                   {start, area.y, right.slot.x - inset - start, area.height}, titleColor,
                                   AlignCenter, AlignMiddle);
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
    redrawSelf(false);
}

void TitleBarView::onTap(int part) {
    openButton(part == LeftButton);
}

int TitleBarView::handlePenLongTouchEvent(PenLongTouchEvent& event) {
    const int part = partAt(pointOf(event));
    if (part != DeadPart) onTap(part);
    return 1;
}

void TitleBarView::openButton(bool isLeft) {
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
