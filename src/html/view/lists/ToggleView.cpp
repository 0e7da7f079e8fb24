#include "html/view/lists/ToggleView.h"

#include <cmath>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/css/StyleCodes.h"
#include "html/view/bars/cells/StateCell.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/text/UIImageViewBridge.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlConst.h"
#include "os/base/Integer.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"

using Utils::getPixelByDp;

namespace {
constexpr int GapDp = 8;
constexpr int LeastHeightDp = 48;
constexpr unsigned CaptionColor = 0xFF333333;
constexpr unsigned PaleColor = 0xFFAAAAAA;
constexpr int FirstIconPart = 1;
enum { ValignTop = 0, ValignMiddle = 50, ValignBottom = 100 };

constexpr int TextAttributes[] = {AttrCaption, AttrRcaption, AttrRicontext};
constexpr int CurrentTextAttributes[] = {AttrCurrentcaption, AttrCurrentrcaption, AttrCurrentricontext};

/// Attributes and style properties of the left and of the right icon.
constexpr struct {
    int image, currentImage, meanwhile, link, target;
    const char *width, *height;
    int missingSizeDp;
} IconNames[] = {
    {AttrIcon, AttrCurrenticon, AttrDefaulticon, AttrIconhref, AttrIcontarget, "iconwidth", "iconheight", 36},
    {AttrRicon, AttrCurrentricon, AttrDefaultricon, AttrRiconhref, AttrRicontarget, "riconwidth",
     "riconheight", 24},
};

SizeExt getTextSize(const std::string& text, Font& font, int width) {
    if (text.empty() || width < 1) return {0, 0};
    const CGSize size = sizeWithFont(text, font.getSysFont(), {CGFloat(width), 1e6});
    return {static_cast<int>(std::ceil(size.width)), static_cast<int>(std::ceil(size.height))};
}

bool hasSeveralLines(int height, Font& font) {
    return font.getHeight() > 0 && height / font.getHeight() >= 2;
}
}  // namespace

ToggleView::ToggleView(Element* of)
    : View(of),
      showType_(getAttribute(AttrShowtype)->equals("multiple") ? Multiple : Single),
      isSelected_(attributes->getAttribute_Bool(AttrSelected, false)) {
    parseBaseAttribute();
    MarkupNotes::addUnshownText(*of, "caption");
    for (const Text which : {Caption, RightCaption, RightIconText})
        texts_[which] = getAttribute(TextAttributes[which]);
    loadIcon(Left);
    loadIcon(Right);
}

ToggleView::~ToggleView() = default;

void ToggleView::loadSkinStyle() {
    copySkinStyle(TagToggle);
}

// ---- Icons

void ToggleView::loadIcon(Side side) {
    Icon& icon = icons_[side];
    const auto& names = IconNames[side];
    const JRef<String*> source = getAttribute(names.image);
    icon.link = getAttribute(names.link);
    icon.target = getAttribute(names.target);
    icon.isNamed = !isEmpty(source);
    if (!icon.isNamed) return;
    if (UIImageViewBridge::addressToFetch(*this, source).empty()) {
        setImageWithImageName(source, icon.image, "");
        setImageWithImageNameAndDefaultImage(getAttribute(names.currentImage), icon.currentImage, icon.image);
        return;
    }
    setImageWithImageName(getAttribute(names.meanwhile), icon.image, "waitimage.png");
    icon.currentImage = icon.image;
}

void ToggleView::createSysView() {
    View::createSysView();
    for (const Side side : {Left, Right}) {
        const std::string source =
            UIImageViewBridge::addressToFetch(*this, getAttribute(IconNames[side].image));
        std::shared_ptr<UIImageViewBridge>& loader = icons_[side].loader;
        if (loader || source.empty() || !isDisplayed()) continue;
        loader = std::make_shared<UIImageViewBridge>();
        loader->setModuleview(WeakRef<Module>(this));
        const bool onDisk = attributes->getAttribute_Bool(AttrCached, false);
        loader->setImageWithURL(source, nullptr,
                                onDisk ? UIImageViewBridge::Normal : UIImageViewBridge::MemoryCacheOnly);
    }
}

void ToggleView::childViewOnStart() {
    for (const Icon& icon : icons_)
        if (icon.loader) icon.loader->askAgain();
}

int ToggleView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventNetWorkImageShowFinished) return 0;
    const UIImageViewBridge* source = static_cast<NetWorkImageShowFinishedEvent&>(event).source;
    for (Icon& icon : icons_) {
        if (source && icon.loader.get() == source) {
            icon.image = icon.currentImage = ImageExt::LoadImageFromUIImage(source->image());
        }
    }
    onStyleChanged(true);
    return 1;
}

// ---- Layout

void ToggleView::setStyle() {
    const int all = style.getBorderSize(0, true),
              bottom = style.getBorderSize("border-bottom-size", -1, true);
    borders_ = {style.getBorderSize("border-top-size", all, true),
                style.getBorderSize("border-right-size", all, true),
                bottom >= 0 ? bottom
                : all > 0   ? all
                            : getPixelByDp(1),
                style.getBorderSize("border-left-size", all, true)};
    borderRadius = style.getBorderRadius(0, true);
    backgroundImage = getCSSBGImage();
    setImageWithImageNameAndDefaultImage(style.getImageForKey("background-current-image"),
                                         currentBackgroundImage_, backgroundImage);
    fonts_ = {ResMng::getFont(0, style.getFontsize(20, false)),
              ResMng::getFont(0, style.getFontSizeForKey("rfont-size", 16, false)),
              ResMng::getFont(0, style.getFontSizeForKey("riconfont-size", 16, false))};
}

SizeExt ToggleView::iconSize(Side side, int room) const {
    const Icon& icon = icons_[side];
    const auto& names = IconNames[side];
    const int missing = icon.isNamed ? getPixelByDp(names.missingSizeDp) : 0;
    const int naturalWidth = icon.image ? icon.image->getWidth() : missing;
    const int naturalHeight = icon.image ? icon.image->getHeight() : missing;
    long width = side == Left ? style.getIconWidth(naturalWidth, true, room)
                              : style.getRIconWidth(naturalWidth, true, room);
    long height = side == Left ? style.getIconHeight(naturalHeight, true, room)
                               : style.getRIconHeight(naturalHeight, true, room);

    const bool hasWidth = style.contains(names.width), hasHeight = style.contains(names.height);
    const bool hasShape = naturalWidth > 0 && naturalHeight > 0;
    if (hasWidth && !hasHeight) height = hasShape ? width * naturalHeight / naturalWidth : width;
    if (hasHeight && !hasWidth) width = hasShape ? height * naturalWidth / naturalHeight : height;
    const int half = std::max(0, room / 2);
    if (width > half) return {half, static_cast<int>(height * half / width)};
    return {static_cast<int>(width), static_cast<int>(height)};
}

std::string ToggleView::shownText(Text which) const {
    const bool hasOwn = isSelected_ && attributes->containsAttribute(CurrentTextAttributes[which]);
    return withLineBreaks(cText(hasOwn ? getCurrentText(which) : texts_[which]));
}

/// The right caption takes what it needs, the caption the rest. One that would push the caption out leaves it
/// the room that it needs, up to half of it.
void ToggleView::setCaptionSize() {
    const int gap = getPixelByDp(GapDp);
    const RectExt &left = icons_[Left].rect, &right = icons_[Right].rect;
    const int afterIcon = left.x + left.width + gap;

    const int free = std::max(0, right.x - gap - afterIcon);
    const int captionWidth = getTextSize(shownText(Caption), *fonts_[Caption], free).width;
    const int room = free - std::min(captionWidth + gap, free / 2);
    SizeExt size = getTextSize(shownText(RightCaption), *fonts_[RightCaption], room);
    if (hasSeveralLines(size.height, *fonts_[RightCaption])) size.width = room;
    const bool isRightEmpty = size.width < 1 && !icons_[Right].isNamed;
    rightCaptionRect_ = {isRightEmpty ? rect.width : right.x - gap - size.width, 0, size.width, size.height};

    const int width = std::max(0, rightCaptionRect_.x - afterIcon);
    captionRect_ = {icons_[Left].isNamed ? afterIcon : gap, 0, width,
                    getTextSize(shownText(Caption), *fonts_[Caption], width).height};
}

void ToggleView::placeVertically() {
    const int gap = getPixelByDp(GapDp);
    const auto place = [&](RectExt& icon, int alignment) {
        icon.y = alignment == ValignTop      ? borders_.top + gap
                 : alignment == ValignBottom ? rect.height - icon.height - borders_.bottom - gap
                                             : (rect.height - icon.height) / 2;
    };
    place(icons_[Left].rect, style.getIconValign(ValignMiddle));
    place(icons_[Right].rect, style.getRIconValign(ValignMiddle));

    captionRect_.y = std::max(0, (rect.height - captionRect_.height) / 2);
    const int alignment = hasSeveralLines(captionRect_.height, *fonts_[Caption])
                              ? style.getRightCaptionValign(ValignTop)
                              : ValignMiddle;
    rightCaptionRect_.y =
        captionRect_.y + (captionRect_.height - rightCaptionRect_.height) * alignment / ValignBottom;
}

SizeExt ToggleView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    setStyle();
    const int gap = getPixelByDp(GapDp);
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    const int room = rect.width - borders_.left - borders_.right;
    const SizeExt left = iconSize(Left, room), right = iconSize(Right, room);
    icons_[Left].rect = {gap, 0, left.width, left.height};
    icons_[Right].rect = {right.width > 0 ? rect.width - gap - right.width : rect.width, 0, right.width,
                          right.height};
    setCaptionSize();

    if (styleHeight > SizeNotSet) {
        rect.height = styleHeight;
        for (RectExt* caption : {&captionRect_, &rightCaptionRect_}) {
            caption->height = std::min(caption->height, styleHeight - gap);
        }
    } else {
        rect.height = borders_.top + borders_.bottom +
                      std::max({captionRect_.height, rightCaptionRect_.height, left.height + 2 * gap,
                                right.height + 2 * gap, getPixelByDp(LeastHeightDp)});
    }
    placeVertically();
    return {rect.width, rect.height};
}

// ---- Painting, into the own native view

void ToggleView::paint(Graphics* graphics, const RectExt& area) {
    if (!fonts_[Caption]) return;  // never laid out
    CGContext& context = *graphics->getContext();
    context.saveGState();
    if (borderRadius > 0) context.clipToPath(CGPath::withRoundedRect(area.GetCGRect(), borderRadius));

    const unsigned normal = style.getBackgroundColor(0);
    if (const unsigned fill = isSelected_ ? style.getBackgroundCurrentColor(normal) : normal) {
        context.setFillColor(toUIColor(fill).colorWithAlphaComponent(style.getBackgroundOpacity(1)));
        context.fillRect(area.GetCGRect());
    }
    if (const JRef<ImageExt*>& image = isSelected_ ? currentBackgroundImage_ : backgroundImage) {
        graphics->drawImage(image, area);
    }
    for (const Icon& icon : icons_) {
        if (const JRef<ImageExt*>& image = isSelected_ ? icon.currentImage : icon.image)
            graphics->drawImage(image, icon.rect);
    }

    const auto write = [&](Text which, const CGRect& place, unsigned color, UITextAlignment alignment) {
        if (place.isEmpty()) return;
        context.setFillColor(toUIColor(color));
        context.drawText(shownText(which), place, fonts_[which]->getSysFont(), UILineBreakModeWordWrap,
                         alignment);
    };
    write(Caption, captionRect_.GetCGRect(), style.getFontcolor(CaptionColor), UITextAlignmentLeft);
    write(RightCaption, rightCaptionRect_.GetCGRect(), style.getRightFontColor(PaleColor),
          UITextAlignmentLeft);
    const CGRect button = icons_[Right].rect.GetCGRect();
    const unsigned titleColor = style.getColor("ricontextcolor", PaleColor);
    write(RightIconText,
          button.inset(getPixelByDp(4), (button.size.height - fonts_[RightIconText]->getHeight()) / 2),
          titleColor ? titleColor : PaleColor, UITextAlignmentCenter);

    const unsigned line = style.getCSSBorderColor(PaleColor);
    graphics->fillRectangle(line, {0, 0, rect.width, borders_.top});
    graphics->fillRectangle(line, {0, 0, borders_.left, rect.height});
    graphics->fillRectangle(line, {0, rect.height - borders_.bottom, rect.width, borders_.bottom});
    graphics->fillRectangle(line, {rect.width - borders_.right, 0, borders_.right, rect.height});
    context.restoreGState();
}

// ---- Touches

int ToggleView::partAt(PointExt point) {
    if (disabled) return DeadPart;
    for (const Side side : {Right, Left}) {
        const Icon& icon = icons_[side];
        if (!isEmpty(icon.link) && icon.rect.contains(point.x, point.y)) return FirstIconPart + side;
    }
    return WholeView;
}

void ToggleView::onTap(int part) {
    if (part == WholeView) {
        const JRef<View*> kept = this;
        const bool opens = !isSelected_;
        HtmlPage::tellChangeBefore(*this);  // what it shows may tell the sum of what was typed
        setSelected(opens, true);
        // What has closed may have stood above it.
        PendingLayout::flush();
        if (sysView) bringIntoSight(sysView->bounds());
        return;
    }
    const Icon& icon = icons_[part - FirstIconPart];
    if (!readonly) openLink(icon.link, icon.target);
}

// ---- The state

JRef<String*> ToggleView::getBindId() {
    return getAttribute(AttrBindid);
}

JRef<String*> ToggleView::getGroupId() {
    return getAttribute(AttrGroupid);
}

void ToggleView::setShowType(int type) {
    showType_ = type == Multiple ? Multiple : Single;
    attributes->setAttribute(AttrShowtype, newString(showType_ == Multiple ? "multiple" : "single"));
}

void ToggleView::setSelected(bool selected, bool byUser) {
    const PendingLayout::Hold oneLayout;  // for all that opens and closes
    const bool isNew = std::exchange(isSelected_, selected) != selected;
    if (isNew) attributes->setAttribute(AttrSelected, new Integer(selected));
    if (isNew && byUser && showType_ == Single) closeOthersOfGroup();
    // After the others of its group, as one of them may open the same view.
    if (const JRef<View*> bound = boundView_.get()) {
        bound->setCssStyleFromJS(newString("display"), newString(selected ? "block" : "none"),
                                 StyleCodeDisplay);
    }
    if (isNew) onStyleChanged(true);
}

void ToggleView::closeOthersOfGroup() {
    const HtmlPage* page = getPage();
    if (!page || isEmpty(getGroupId())) return;
    const JRef<ArrayList*> toggles = page->viewsByTag.list(HtmlConst::tagName(TagToggle));
    for (int i = 0; i < toggles->length(); ++i) {
        auto* other = dynamic_cast<ToggleView*>(toggles->at<View*>(i));
        if (other && other != this && other->getGroupId()->equals(getGroupId()))
            other->setSelected(false, false);
    }
}

// ---- Texts

void ToggleView::setText(Text which, const JRef<String*>& text) {
    texts_[which] = ResMng::inUserLanguage(text);
    onStyleChanged(true);
}

JRef<String*> ToggleView::getCurrentText(Text which) const {
    return getAttribute(CurrentTextAttributes[which]);
}

void ToggleView::setCurrentText(Text which, const JRef<String*>& text) {
    attributes->setAttribute(CurrentTextAttributes[which], text);
    onStyleChanged(true);
}
