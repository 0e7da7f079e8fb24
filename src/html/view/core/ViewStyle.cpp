// How a view comes to its style, and what follows when the style changes.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/css/MyStyle.h"
#include "html/css/SkinInfo.h"
#include "html/css/SkinManager.h"
#include "html/css/StyleCodes.h"
#include "html/css/StyleData.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/text/TextStyle.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/image/ImageExt.h"
#include "os/utils/FontSizes.h"
#include "view/window/WinManagerModule.h"

namespace {

bool isLandscape() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows && windows->getIsUIInterfaceOrientationLands();
}

/// Properties whose change moves the children too.
bool changesChildren(std::string_view property) {
    for (const char* name : {"width", "height", "display", "line-height"}) {
        if (property == name) return true;
    }
    return property.starts_with("padding") || property.starts_with("border") || property.starts_with("font");
}

bool isNone(const JRef<String*>& display) {
    return display && display->equalsIgnoreCase("none");
}

/// Takes a property out of what the element's own "style" says.
void removeStyle(AttributeSet& attributes, std::string_view property) {
    StyleMap own = MyStyle::parseDeclarations(attributes.getAttribute_Str(AttrStyle, ""));
    if (!own.contains(property)) return;
    own.remove(property);
    std::string left;
    for (int i = 0; i < own.size(); ++i) left += own.keyAt(i)->str() + ":" + own.valueAt(i)->str() + ";";
    attributes.setAttribute(AttrStyle, newString(left));
}

}  // namespace

void View::setParent(View* newParent) {
    parent = newParent;
    if (!element) return;
    loadSkinStyle();
    applyPageStyle();
    initCssProperties();
}

void View::resetParent(View* newParent) {
    View::setParent(newParent);
}

void View::applyPageStyle() {
    const HtmlPage* page = getPage();
    if (page && page->styleSheet) styleMap = MyStyle::layered(styleMap, page->styleSheet->match(*element));
    styleMap = MyStyle::layered(styleMap, MyStyle::parseDeclarations(getAttribute(AttrStyle)));
    if (isLandscape()) {
        const JRef<String*> landClass = getAttribute(AttrLandclass);
        if (page && page->styleSheet && !isEmpty(landClass)) {
            styleMap = MyStyle::layered(styleMap, page->styleSheet->matchClasses(*element, landClass));
        }
        styleMap = MyStyle::layered(styleMap, MyStyle::parseDeclarations(getAttribute(AttrLandstyle)));
    }
    style = CSSTable(MyStyle::layered(MyStyle::layered(style, styleMap), scriptStyles));
    const JRef<String*> fillMode = style.get("background-fillmode");
    if (!fillMode) return;
    isPoint9 = fillMode->equals("point9");
}

void View::copySkinStyle(int controlType) {
    const HtmlPage* page = getPage();
    skin = page && page->theme ? page->theme->get(controlType) : nullptr;
    if (!skin) skin = SkinManager::getInstance()->getControlSkinInfo(controlType, getAppId());
    if (!skin) return;
    styleMap = MyStyle::layered(styleMap, skin->style);
    if (!skin->classStyles.empty()) {
        std::string classNames = " " + getCssClassName()->str() + " ";
        for (const char blank : {'\t', '\r', '\n'}) std::ranges::replace(classNames, blank, ' ');
        for (const auto& [name, properties] : skin->classStyles) {
            if (classNames.find(" " + name + " ") != std::string::npos) styleMap.add(properties);
        }
    }
    style.beginCSS(styleMap);
}

bool View::hasLandscapeStyle() const {
    return !isEmpty(getAttribute(AttrLandclass)) || !isEmpty(getAttribute(AttrLandstyle));
}

void View::restyle() {
    TextStyle::stylesHaveChanged();
    // Paddings that the old style gave go with it.
    int* const paddings[] = {&paddingTop, &paddingRight, &paddingBottom, &paddingLeft};
    for (int side = 0; side < 4; ++side) {
        if (style.box().padding[side].kind != StyleLength::Unset) *paddings[side] = 0;
    }
    styleMap.clear();
    style.clear();
    backgroundImage = nullptr;
    View::setParent(parent);
}

void View::resetAllAttrsAndStyle(bool force) {
    parseBaseAttribute();
    if (force || hasLandscapeStyle()) restyle();
}

JRef<String*> View::getCssClassName() const {
    return getAttribute(AttrClass);
}

void View::setCssClassName(const JRef<String*>& classNames) {
    if (!attributes) return;
    attributes->setAttribute(AttrClass, classNames ? classNames : String::nullString());
    restyle();
    markForLayout(true);
    onStyleChanged(true);
}

/// A script may have put another picture into the file.
static bool hasStalePicture(View& view, const JRef<String*>& property) {
    if (view.isPoint9 || !property->equals("background-image")) return false;
    const JRef<ImageExt*> image = view.getCSSBGImage();  // the same one as long as the file is
    return image && (!view.backgroundImage || image->getImage() != view.backgroundImage->getImage());
}

void View::setCssStyleFromJS(const JRef<String*>& property, const JRef<String*>& text, int code) {
    if (!property || !text) return;
    const JRef<String*> old = style.get(property);
    if (code == StyleCodeDisplay) {
        if (isNone(old) == isNone(text)) return;
    } else if (old && old->equals(text) && !hasStalePicture(*this, property)) {
        return;
    }
    // An empty text lets the style sheet and the theme decide again, unless the element would stay hidden.
    const auto isTakenBack = [&] {
        if (!isEmpty(text)) return false;
        if (attributes) removeStyle(*attributes, property->str());
        scriptStyles.remove(property);
        restyle();
        return code != StyleCodeDisplay || !isNone(style.get("display"));
    };
    if (!isTakenBack()) {
        TextStyle::stylesHaveChanged();
        styleMap.put(property, text);
        scriptStyles.put(property, text);
        style.put(property, text);
    }
    markForLayout(changesChildren(property->str()));
    onCssChangedNoRedraw();
    onStyleChanged(true);
}

// What has to be laid out again.

void View::setIsNeedLayout(bool isNeeded) {
    needsLayout_ = isNeeded;
    if (!isNeeded) return;
    for (View* above = parent; above; above = above->parent) above->someChildNeedsLayout_ = true;
}

void View::markForLayout(bool withChildren) {
    setIsNeedLayout(true);
    if (withChildren) setIsNeedLayoutSubViews(true);
}

void View::preferenceChanged(View*, bool, bool, bool) {
    onStyleChanged(true);
}

void View::onStyleChanged(bool layoutChanged) {
    if (layoutChanged) setIsNeedLayout(true);
    if (getPage()) return PendingLayout::add(*this, layoutChanged);
    if (!isDisplayed() || isHidden()) removeFromSuperView();
    redrawSelf();
}

// What drawing takes from the style.

const TextStyle& View::textStyle() const {
    if (!textStyle_ || textStyleChange_ != TextStyle::changes()) {
        textStyle_ = TextStyle::below(parent ? &parent->textStyle() : TextStyle::none(), style);
        textStyleChange_ = TextStyle::changes();
    }
    return *textStyle_;
}

JRef<Font*> View::textFont() const {
    const TextStyle& text = textStyle();
    int flags = 0;
    for (const int given : {text.bold, text.italic, text.decoration}) flags |= std::max(given, 0);
    const int size = text.fontSize > 0 ? text.fontSize : style.getFontsize(20, false);
    return TextStyle::sharedFont(flags, size, text.lineSpacing);
}

unsigned View::textColor() const {
    const unsigned color = textStyle().color;
    return color ? color : TextStyle::DefaultColor;
}

void View::getCSSValue() {
    backgroundColor = getCSSBGColor(backgroundColor);
    fontColor = getCSSFontColor(fontColor);
    font = getCSSFont();
}

JRef<Font*> View::getCSSFont() {
    const int flags = style.getFontWeight(0) | style.getFontStyle(0) | style.getTextDecoration(0);
    return ResMng::getFont(flags, style.getFontsize(20, false));
}

unsigned View::getCSSFontColor(unsigned defaultColor) {
    return style.getFontcolor(defaultColor);
}

unsigned View::getCSSBGColor(unsigned defaultColor) {
    return style.getBackgroundColor(defaultColor);
}

JRef<ImageExt*> View::getCSSBGImage() {
    return getStyleImage(style.getBackgroundImage());
}

JRef<ImageExt*> View::getStyleImage(const JRef<String*>& path) {
    const bool isNone = ::isEmpty(path) || path->equals("none");
    const JRef<ImageExt*> image = isNone ? nullptr : getJImage(path->c_str(), false);
    if (!image || !isPoint9) return image;
    Point9Area area;
    getPoint9Area(style.get("point9area"), area);
    return new ImageExt(getPoint9ImageWithOriImage(image->getImage(), area));
}

JRef<Font*> View::getFontByStyle(const JRef<String*>& inlineStyle, unsigned& color) {
    const CSSTable table(MyStyle::parseDeclarations(inlineStyle));
    color = table.getFontcolor(color);
    return ResMng::getFont(table.getFontWeight(0) | table.getFontStyle(0), table.getFontsize(20, false));
}

int View::getFontSize(const JRef<String*>& text, int defaultSize) {
    return Utils::getFontSizeByValue(text, defaultSize, true);
}

bool View::getAttrBoolValue(const JRef<String*>& text) {
    return text && !text->equals("false");
}

int View::getStyleHeight(int base) const {
    if (base <= 0 && style.isHeightRelative()) {
        const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer();
        base = container ? container->rect.height : 0;
        if (base <= 0) return SizeNotSet;
    }
    return style.getStyleHeight(base);
}

void View::getPadding() {
    // While a block lays its children out, its width is the one inside its own paddings.
    const View* holder = parent;
    while (holder && holder->rect.width <= 0) holder = holder->parent;
    const int base = holder ? holder->rect.width : Global::getGlobal()->getScreenWidth();
    const auto take = [](int& side, int styled) {
        if (styled >= 0) side = styled;
    };
    take(paddingTop, style.getPaddingTop(base, SizeNotSet));
    take(paddingRight, style.getPaddingRight(base, SizeNotSet));
    take(paddingBottom, style.getPaddingBottom(base, SizeNotSet));
    take(paddingLeft, style.getPaddingLeft(base, SizeNotSet));
}
