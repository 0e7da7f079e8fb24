#include "html/view/bars/radial/AnimationMenuView.h"

#include "html/HtmlPage.h"
#include "html/view/bars/cells/StateCell.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"

using Utils::getPixelByDp;

namespace {
constexpr int ButtonSide = 56;

/// The middle of something that keeps a distance to one of two sides; the first beats the second.
int middleBetween(int near, int far, int half, int room) {
    if (near >= 0) return near + half;
    return far >= 0 ? room - far - half : room / 2;
}
}  // namespace

AnimationMenuView::AnimationMenuView(Element* of) : View(of) {
    View::parseBaseAttribute();
    for (int i = 0; i < of->getElementCount(); ++i) options_.emplace_back(of->getElement(i));
}

int AnimationMenuView::sizeInStyle(const char* property, int defaultSize) const {
    return style.getStyleIntValue(property, rect.width, defaultSize);
}

SizeExt AnimationMenuView::setSize(int, int, int, int) {
    const HtmlPage* page = getPage();
    rect = {};
    if (!page || !parent || parent->getTagType() != TagFixset) return {0, 0};
    rect.width = page->rect.width;
    rect.height = page->rect.height;
    const int half = getPixelByDp(sizeInStyle("icon-width", ButtonSide)) / 2;
    const auto side = [this](const char* property, int base) {
        return style.getStyleIntValue(property, base, -1);
    };
    rect.x = middleBetween(side("left", rect.width), side("right", rect.width), half, rect.width);
    rect.y = middleBetween(side("top", rect.height), side("bottom", rect.height), half, rect.height);
    return {rect.width, rect.height};
}

// The native menu.

void AnimationMenuView::createSysView() {
    HtmlPage* page = getPage();
    const std::shared_ptr<UIView> pageView = page ? page->getSysView() : nullptr;
    if (!pageView || rect.width == 0 || !isDisplayed() || isHidden()) {
        releaseSysView();
        return;
    }
    if (isMenuStale_ || !sysView) {
        releaseSysView();
        sysView = makeMenu();
        isMenuStale_ = false;
    }
    sysView->setFrame(rect.GetCGRect());
    pageView->addSubview(sysView);
}

std::shared_ptr<UIImage> AnimationMenuView::picture(const JRef<String*>& path, const char* bundleName) {
    JRef<ImageExt*> image;
    setImageWithImageName(path, image, bundleName);
    return nativeImage(image);
}

std::shared_ptr<RadialMenu> AnimationMenuView::makeMenu() {
    RadialMenuItem::Look look;
    look.background = picture(style.getIconOverlayImage(), "animationmenu_overlay.png");
    look.textColor = toUIColor(style.getColor("color", 0xFFBABABA));
    look.selectedColor = toUIColor(style.getColor("current-color", 0xFFFF8400));
    look.side = sizeInStyle("overlay-width", 40);
    look.iconSide = sizeInStyle("cell-width", 24);
    const bool showsTitles = getAttribute(AttrShowtype)->equals("mix");
    RadialMenu::Items items;
    for (const JRef<Element*>& option : options_) {
        const AttributeSet& of = *option->getAttributes();
        look.icon = picture(of.getAttribute_Str(AttrIcon, ""));
        look.pressedIcon = picture(of.getAttribute_Str(AttrCurrenticon, ""));
        look.title = showsTitles ? of.getAttribute_Str(AttrText, "")->str() : "";
        items.push_back(std::make_shared<RadialMenuItem>(look));
    }

    RadialMenuItem::Look button;
    button.icon = picture(getAttribute(AttrIcon), "animationmenu_menu.png");
    button.side = button.iconSide = sizeInStyle("icon-width", ButtonSide);
    const auto menu = std::make_shared<RadialMenu>(rect.GetCGRect(), std::make_shared<RadialMenuItem>(button),
                                                   std::move(items), itemPaths());
    menu->isAnimation = attributes->getAttribute_Bool(AttrIsanimation, true);
    menu->delegate = this;
    return menu;
}

std::vector<RadialPath> AnimationMenuView::itemPaths() const {
    const int count = int(options_.size());
    const JRef<String*> layout = attributes->getAttribute_Str(AttrLayout, "lineh");
    if (layout->equals("circle")) {
        // Unlike lengths, degrees may be negative and don't grow with the screen's density.
        const auto angle = [this](const char* property, int defaultAngle) {
            return Utils::parseToInt(style.get(property), sizeInStyle(property, defaultAngle));
        };
        return RadialLayout::circle(count, angle("startangle", 0), angle("endangle", 180),
                                    sizeInStyle("distance", getPixelByDp(120)));
    }
    const int range = sizeInStyle("range", getPixelByDp(280));
    const std::string direction = getAttribute(AttrDirection)->str();
    if (layout->equals("lineh")) return RadialLayout::lineAlong(count, range, direction);
    // The range takes in the outer halves of the first and the last item.
    return RadialLayout::lineAcross(count, range - getPixelByDp(40),
                                    sizeInStyle("distance", getPixelByDp(65)), direction);
}

void AnimationMenuView::didSelectIndex(int index) {
    if (index >= int(options_.size())) return;
    const JRef<View*> kept = this;
    const JRef<AttributeSet*> option = options_[index]->getAttributes();
    openLink(option->getAttribute_Str(AttrHref, ""), option->getAttribute_Str(AttrTarget, ""));
}

// Inner markup.

void AnimationMenuView::setInnerHtml(const JRef<String*>& markup) {
    const MarkupFragment fragment = MarkupFragment::unwrapping(*this, markup, "bodytmp");
    if (fragment.isEmpty()) return;
    options_ = fragment.elements();
    innerMarkup_ = fragment;
    isMenuStale_ = true;
    if (sysView) createSysView();
}

JRef<String*> AnimationMenuView::toinnerXml() const {
    std::string markup;
    for (const JRef<Element*>& option : options_) markup += option->toXml()->str();
    return newString(markup);
}
