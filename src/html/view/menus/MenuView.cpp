#include "html/view/menus/MenuView.h"

#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "html/HtmlPage.h"
#include "html/view/menus/MenuItem.h"
#include "html/view/menus/PopupMenu.h"
#include "html/view/text/WrappedText.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "view/window/WinManagerModule.h"

namespace {

/// The button with this picture shows how many apps are open.
constexpr const char* OpenAppsIcon = "/res/img/menubar_app.png|/res/img/menubar_app_selected.png";

constexpr unsigned Black = MAKE_RGB(0, 0, 0, 255);
constexpr unsigned White = MAKE_RGB(255, 255, 255, 255);
constexpr unsigned Grey = MAKE_RGB(100, 100, 100, 255);
constexpr unsigned FocusColor = MAKE_RGB(255, 174, 0, 127);
constexpr int Radius = 6;
constexpr int CaptionGap = 5;
constexpr int Centred = AlignCenter | AlignMiddle;

int lengthOf(const AttributeSet& attributes, int id, double whole) {
    const JRef<AttributeLength*> length = attributes.getAttribute_Length(id);
    if (!length) return 0;
    return length->percent ? static_cast<int>(whole * length->value / 100) : std::max<int>(0, length->value);
}

int widthAtHeight(const JRef<ImageExt*>& image, int height) {
    return image ? Utils::getProportionalWidth(image->getWidth(), image->getHeight(), height) : 0;
}

int textWidth(Font& font, const JRef<String*>& text) {
    return font.measureTextWidth(text, 0, text->getJunicharLen());
}

int textHeight(Font& font, const JRef<String*>& text, int width) {
    return font.measureText(WrappedText::within(font, text, width), width)->height;
}

int leastWidth() {
    return Utils::getScreenWidthNum(20);
}

int lineHeight() {
    return Utils::getScreenHeightNum(20);
}

}  // namespace

MenuView::MenuView(Element* of) : View(of) {
    parseBaseAttribute();
    name = attributes->getAttribute_Str(AttrName, "menu");
    caption_ = getAttribute(AttrCaption);
    icon_ = getAttribute(AttrIcon);
    position_ = getAttribute(AttrPosition);
    menuType_ = attributes->getAttribute_Int(AttrMenutype, -1);
    enabled_ = !getAttribute(AttrEnabled)->equals("false");
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    setWidth_ = lengthOf(*attributes, AttrWidth, screen.width);
    setHeight_ = lengthOf(*attributes, AttrHeight, screen.height);
}

MenuView::~MenuView() = default;

void MenuView::setParent(View* newParent) {
    View::setParent(newParent);
    options_.clear();
    MenuItem::addChildItems(*element, options_);
}

JRef<Font*> MenuView::captionFont() const {
    return ResMng::getFont(style.getFontWeight(0) | style.getFontStyle(0), style.getFontsize(16, false));
}

JRef<ImageExt*> MenuView::iconImage(bool selected) {
    JRef<ImageExt*>& image = images_[selected];
    if (image) return image;
    const int bar = icon_->indexOf('|');
    JRef<String*> path = icon_;
    if (bar >= 0) path = selected ? icon_->substring(bar + 1) : icon_->substring(0, bar);
    image = getJImage(path->trim()->c_str(), false);
    return image;
}

// ---- Size

SizeExt MenuView::setSize(int, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : getPreferredSpan(0);
    rect.height = styleHeight > SizeNotSet ? styleHeight : getPreferredSpan(1);
    return {rect.width, rect.height};
}

int MenuView::getPreferredSpan(int axis) {
    if (axis == 0) return setWidth_ ? setWidth_ : naturalSize().width;
    if (axis == 1) return setHeight_ ? setHeight_ : naturalSize().height;
    return 0;
}

SizeExt MenuView::naturalSize() {
    if (isEmpty(caption_)) {
        if (isEmpty(icon_)) return {leastWidth(), leastWidth()};
        const JRef<ImageExt*> image = iconImage(true);
        return image ? SizeExt(image->getWidth(), image->getHeight()) : SizeExt(leastWidth(), lineHeight());
    }
    if (!isEmpty(icon_)) return sizeWithCaptionAndIcon();
    const JRef<Font*> text = captionFont();
    const int width = textWidth(*text, caption_);
    const int height = textHeight(*text, caption_, setWidth_ ? setWidth_ : width);
    return {width, std::max(lineHeight(), height)};
}

SizeExt MenuView::sizeWithCaptionAndIcon() {
    const JRef<Font*> text = captionFont();
    const int screenWidth = static_cast<int>(Global::getGlobal()->getCurrentScreenSize().width);
    int captionWidth = textWidth(*text, caption_), iconHeight = lineHeight();
    if (captionWidth > screenWidth) {
        iconHeight *= captionWidth / screenWidth + 1;
        captionWidth = screenWidth;
    }
    const JRef<ImageExt*> image = iconImage(true);
    if (!image) iconHeight = 0;
    const int iconWidth = widthAtHeight(image, iconHeight);

    const bool isOverlaid = position_->equals("center");
    int captionHeight = lineHeight();
    if (setWidth_) {
        const int wrapAt = isOverlaid ? captionWidth : setWidth_;
        captionHeight = std::max(captionHeight, textHeight(*text, caption_, wrapAt));
    }
    if (position_->equals("left") || position_->equals("right"))
        return {iconWidth + captionWidth + CaptionGap, std::max(captionHeight, iconHeight)};
    return {std::max(iconWidth, captionWidth),
            isOverlaid ? std::max(captionHeight, iconHeight) : captionHeight + iconHeight};
}

// ---- Drawing

void MenuView::paint(Graphics* graphics, const RectExt& area) {
    if (menuType_ == PictureLook) {
        paintPicture(*graphics, area);
    } else if (menuType_ == TileLook) {
        paintTile(*graphics, area);
    } else {
        paintCaption(*graphics, area);
    }
}

void MenuView::paintPicture(Graphics& graphics, const RectExt& area) {
    const JRef<ImageExt*> image = iconImage(false);
    if (!image) return;
    const int width = image->getWidth();
    graphics.drawImage(image, {area.x + (area.width - width) / 2, area.y, width, image->getHeight()});
    WinManagerModule* windows = WinManagerModule::instance();
    if (!windows || !icon_->equals(OpenAppsIcon)) return;
    const JRef<String*> count = newString(std::to_string(windows->getWindows().length() - 1));
    graphics.drawString(ResMng::getFont(FontBold, 13), count, {area.x + 30, area.y + 26, 12, 12}, White,
                        Centred);
}

void MenuView::paintTile(Graphics& graphics, const RectExt& area) {
    if (icon_->indexOf('|') < 0) return;
    const int side = Utils::getScreenWidthNum(45);
    const RectExt picture(area.x + Utils::getScreenWidthNum(4), area.y + Utils::getScreenHeightNum(2), side,
                          side);
    graphics.drawImage(iconImage(focus), picture);
    const JRef<Font*> text = ResMng::getFont(0, 14);
    graphics.drawString(text, caption_, {picture.x, picture.y + side, side, text->getHeight()}, Black,
                        Centred);
    if (focus) graphics.drawRoundRect(FocusColor, area, Radius, FocusColor, 0);
}

void MenuView::paintCaption(Graphics& graphics, const RectExt& area) {
    if (attributes->getAttribute_Int(AttrBorder, 0) > 0) graphics.drawRoundRect(Grey, area, Radius, 0, 1);
    const JRef<ImageExt*> image = isEmpty(icon_) ? nullptr : iconImage(false);
    RectExt picture = area, caption = area;
    if (!isEmpty(icon_) && !isEmpty(caption_)) {
        const bool takesFullHeight =
            position_->equals("left") || position_->equals("right") || position_->equals("center");
        picture.height = takesFullHeight ? area.height : area.height / 2;
        picture.width = widthAtHeight(image, picture.height);
        picture.x += (area.width - picture.width) / 2;
        if (position_->equals("left")) {
            caption.width -= picture.width;
            picture.x = area.x + caption.width;
        } else if (position_->equals("right")) {
            picture.x = area.x;
            caption.x += picture.width + CaptionGap;
            caption.width -= picture.width + CaptionGap;
        } else if (position_->equals("top")) {
            caption.height -= picture.height;
            picture.y += caption.height;
        } else if (!takesFullHeight) {
            caption.y += picture.height;
            caption.height -= picture.height;
        }
    }
    graphics.drawImage(image, picture);
    const JRef<Font*> text = captionFont();
    graphics.drawString(text, WrappedText::within(*text, caption_, caption.width, caption.height), caption,
                        enabled_ && !disabled ? Black : Grey, Centred);
}

// ---- Choosing

int MenuView::partAt(PointExt) {
    if (!disabled && !readonly) return WholeView;
    focus = false;
    return DeadPart;
}

void MenuView::onTap(int) {
    if (options_.isEmpty()) {
        followLink();
    } else {
        showMenu();
    }
}

int MenuView::handleKeyDownEvent() {
    redrawSelf();
    if (!enabled_) return 1;
    if (isEmpty(getAttribute(AttrOnclick))) {
        showMenu();
    } else {
        followLink();
    }
    return 1;
}

void MenuView::followLink() {
    const HtmlPage* page = getPage();
    const JRef<String*> link = getAttribute(AttrOnclick);
    if (!page || isEmpty(link)) return;
    if (page->isPopup) closePage();
    openLink(link, attributes->getAttribute_Str(AttrTarget, "_blank"));
}

void MenuView::showMenu() {
    if (options_.isEmpty() || !getPage()) return;
    PopupMenu menu;
    menu.title = getAttribute(AttrTitle);
    const RectExt place = Utils::getPopPageRect(PopupMenu::shownCount(options_), false);
    EventManager::getInstance()->postEvent(ModuleWindows,
                                           PopupMenu::request(*this, menu.markup(options_), place));
}
