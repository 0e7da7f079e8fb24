#include "html/view/bars/menubar/MenuBarView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/css/MyStyle.h"
#include "html/css/SkinStyle.h"
#include "html/view/bars/menubar/SubMenuPopup.h"
#include "html/view/bars/menubar/menuBarSysView.h"
#include "html/view/bars/menubar/subMenuView.h"
#include "html/view/containers/paged/PageControlView.h"

namespace {
constexpr unsigned Black = 0xFF000000;
constexpr unsigned Orange = 0xFFFF8400;

/// What a skin doesn't say of the panels, it says with the bar's property.
constexpr std::pair<const char*, const char*> PanelDefaults[] = {
    {"submenu-background-color", "background-color"},
    {"submenu-background-click-color", "menu-background-click-color"},
    {"submenu-background-current-color", "menu-background-current-color"}};
}  // namespace

MenuBarView::MenuBarView(Element* of) : PageBarView(of) {
    wndStyle |= WndStyleFocusable;
}

MenuBarView::~MenuBarView() {
    closeSubMenu(true);
}

// Style.

void MenuBarView::loadSkinStyle() {
    skin = SkinStyle::find(*this, TagMenubar);
    if (!skin) return;
    for (const auto& [ofPanel, ofBar] : PanelDefaults) {
        if (!isEmpty(skinValue(ofBar))) styleMap.put(newString(ofPanel), skinValue(ofBar));
        SkinStyle::copy(*skin, {ofPanel, ofBar}, styleMap);
    }
    SkinStyle::copy(*skin,
                    {"overlay", "menu-background-image", "menu-background-click-image",
                     "menu-background-current-image", "menu-color", "menu-click-color", "menu-current-color"},
                    styleMap);
}

bool MenuBarView::hasTextOptions() const {
    return getAttribute(AttrOptiontype)->equals("text");
}

void MenuBarView::loadBackgrounds(const CSSTable& from, const std::string& prefix, CellLooks& into) {
    const auto path = [&](const char* property) { return from.getImageForKey((prefix + property).c_str()); };
    setImageWithImageName(path("background-image"), into.normal.background, "");
    const JRef<ImageExt*> normal = into.normal.background;
    setImageWithImageNameAndDefaultImage(path("background-click-image"), into.pressed.background, normal);
    setImageWithImageNameAndDefaultImage(path("background-current-image"), into.current.background, normal);
}

void MenuBarView::setStyle() {
    const int shown = firstKnownWord(
        {style.get("showtype"), getAttribute(AttrShowtype), skinValue("showtype")}, {"icon", "text"}, false);
    look_.showType = shown < 0 ? MenuIconAbove : SHOWTYPE(shown);
    look_.isVertical = firstKnownWord({style.get("layout"), getAttribute(AttrLayout), skinValue("layout")},
                                      {"vertical"}, false) == 0;
    look_.fontSize = style.getFontsize(look_.showType == MenuIconAbove ? 18 : 20, false);
    look_.backgroundColor = style.getBackgroundColor(0xFF222222);
    look_.panelColor = style.getColor("submenu-background-color", look_.backgroundColor);
    look_.clickColor = style.getColor("menu-background-click-color", Black);
    look_.currentColor = style.getColor("menu-background-current-color", Black);
    setImageWithImageName(style.getOverlayImage(), look_.overlay, "menubar_overlay.png");

    CellLooks menus;
    menus.normal.textColor = style.getColor("menu-color", 0xFFBABABA);
    menus.pressed.textColor = style.getColor("menu-click-color", Orange);
    menus.current.textColor = style.getColor("menu-current-color", Orange);
    CellLooks subMenus = menus;
    subMenus.pressed.backgroundColor = style.getColor("submenu-background-click-color", look_.clickColor);
    subMenus.current.backgroundColor = style.getColor("submenu-background-current-color", look_.currentColor);
    loadBackgrounds(style, "menu-", menus);
    const int subMenuFontSize = style.getFontsize(hasTextOptions() ? 20 : 18, false);

    for (int i = 0; i < int(entries_.size()); ++i) {
        MenuAttribute& menu = menuAt(i);
        menu.fontSize = look_.fontSize;
        menu.looks.takeAllButIcons(menus);
        for (CellLook CellLooks::*state : {&CellLooks::normal, &CellLooks::pressed, &CellLooks::current}) {
            if (const JRef<ImageExt*>& own = (menu.ownLooks.*state).background)
                (menu.looks.*state).background = own;
        }
        for (const JRef<SubMenuAttribute*>& subMenu : menu.subMenus) {
            subMenu->fontSize = subMenuFontSize;
            subMenu->looks.takeAllButIcons(subMenus);
        }
    }
}

int MenuBarView::naturalHeight() const {
    if (look_.showType == MenuIconAbove) return std::max(look_.fontSize, 18) + 32;
    return std::max(look_.fontSize, 20) + 30;
}

// Menus.

JRef<BarEntry*> MenuBarView::makeEntry(const Element& of, Origin origin) {
    const bool isOfPage = origin == Origin::Page;
    const JRef<MenuAttribute*> menu = new MenuAttribute(*this, *of.getAttributes());
    menu->style = of.getAttribute(AttrStyle);
    if (!isEmpty(menu->style)) loadOwnBackgrounds(of, *menu);
    if (isOfPage && isEmpty(menu->target)) menu->target = newString("_blank");
    parseSubMenuAttribue(of, isOfPage, *menu);
    return menu;
}

void MenuBarView::parseSubMenuAttribue(const Element& of, bool isOfPage, MenuAttribute& menu) {
    for (int i = 0; i < of.getElementCount(); ++i) {
        if (of.getElement(i)->tagId == TagText) continue;
        const JRef<SubMenuAttribute*> subMenu =
            new SubMenuAttribute(*this, *of.getElement(i)->getAttributes());
        subMenu->showTip = false;
        subMenu->tipText = String::nullString();
        subMenu->showIcon = !isOfPage || !hasTextOptions();
        if (isOfPage && isEmpty(subMenu->target)) subMenu->target = newString("_blank");
        menu.subMenus.push_back(subMenu);
    }
}

void MenuBarView::loadOwnBackgrounds(const Element& menu, MenuAttribute& record) {
    const HtmlPage* page = getPage();
    const StyleMap ofSheet = page && page->styleSheet ? page->styleSheet->match(menu) : StyleMap();
    const CSSTable own(MyStyle::layered(ofSheet, MyStyle::parseDeclarations(record.style)));
    loadBackgrounds(own, "", record.ownLooks);
}

JRef<String*> MenuBarView::getInnerHtml() const {
    std::string markup;
    for (int i = 0; i < int(entries_.size()); ++i) markup += menuAt(i).toMarkup();
    return newString(markup);
}

// The native bar.

std::shared_ptr<CellGroup> MenuBarView::makeNativeBar() {
    closeSubMenu(true);
    return std::make_shared<menuBarSysView>(rect.GetCGRect(), *this);
}

void MenuBarView::createSysView() {
    // A panel doesn't follow a bar that moves.
    if (sysView && sysView->frame() != rect.GetCGRect()) closeSubMenu(true);
    PageBarView::createSysView();
}

void MenuBarView::removeFromSuperView() {
    closeSubMenu(true);
    PageBarView::removeFromSuperView();
}

void MenuBarView::removeAllSelectStatus() {
    if (!sysView) return;
    nativeBar()->removeSelectStatus();
    for (int i = 0; i < int(entries_.size()); ++i) {
        for (const JRef<SubMenuAttribute*>& subMenu : menuAt(i).subMenus) subMenu->selected = false;
    }
}

// Pages.

bool MenuBarView::isForPage(const JRef<String*>& pageId) const {
    const auto names = [&](const auto& entry) { return entry->bindPage->equalsIgnoreCase(pageId); };
    for (int i = 0; i < int(entries_.size()); ++i)
        if (names(entries_[i]) || std::ranges::any_of(menuAt(i).subMenus, names)) return true;
    return false;
}

void MenuBarView::synPageIndex(const JRef<View*>& page) {
    const JRef<String*> pageId = idOfShownPage(page);
    if (!pageId || !sysView || !isForPage(pageId)) return;
    bool isFound = false;
    for (int i = 0; i < int(entries_.size()); ++i) {
        for (const JRef<SubMenuAttribute*>& subMenu : menuAt(i).subMenus) {
            subMenu->selected = !isFound && subMenu->bindPage->equals(pageId);
            if (subMenu->selected) nativeBar()->select(i);
        }
        if (!isFound && menuAt(i).bindPage->equalsIgnoreCase(pageId)) isFound = nativeBar()->select(i);
    }
}

// Choosing.

void MenuBarView::setSelectedIndex(int index) {
    if (!sysView || !nativeBar()->select(index)) return;
    if (const JRef<PageControlView*> page = boundPage(*entries_[index])) page->show();
}

void MenuBarView::popSubViewWithTag(int index, const UIView& cell) {
    if (index >= int(entries_.size()) || isOpeningSubMenu()) return;
    const bool wasOpen = popup_ && popupIndex_ == index;
    closeSubMenu(false);
    if (menuAt(index).subMenus.empty()) {
        carryOut(menuAt(index));
    } else if (!wasOpen) {
        popSubMenu(index, cell);
    }
}

void MenuBarView::openSubLinkWithTag(const JRef<SubMenuAttribute*>& subMenu) {
    closeSubMenu(false);
    carryOut(*subMenu);
}

void MenuBarView::carryOut(const BarEntry& entry) {
    // A script that runs now may replace the entries, or remove the bar.
    const JRef<View*> kept = this;
    const JRef<String*> link = entry.href, linkTarget = entry.target;
    if (isEmpty(entry.bindPage)) {
        openLink(link, linkTarget);
    } else if (const JRef<PageControlView*> page = boundPage(entry)) {
        page->show();
    }
}

// Panels.

void MenuBarView::popSubMenu(int index, const UIView& cell) {
    HtmlPage* page = getPage();
    const std::shared_ptr<UIView> pageView = page ? page->getSysView() : nullptr;
    if (!pageView) return;
    const SubMenuPopup::Place place{{{}, pageView->bounds().size},
                                    sysView->convertRectToView(sysView->bounds(), pageView.get()),
                                    cell.convertRectToView(cell.bounds(), pageView.get())};
    const auto tappedBeside = [bar = WeakRef<MenuBarView>(this)] {
        if (bar) bar->onGrayBgClick();
    };
    popup_ = std::make_shared<SubMenuPopup>(place, std::make_shared<subMenuView>(*this, &menuAt(index)),
                                            !look_.isVertical, look_.backgroundColor, tappedBeside);
    popupIndex_ = index;
    popup_->open(*pageView);
}

bool MenuBarView::isOpeningSubMenu() const {
    return popup_ && popup_->isOpening();
}

void MenuBarView::closeSubMenu(bool immediately) {
    const std::shared_ptr<SubMenuPopup> popup = std::exchange(popup_, nullptr);
    if (!popup) return;
    if (immediately) {
        popup->removeFromSuperview();
    } else {
        popup->close();
    }
}

void MenuBarView::setFocus(bool hasFocus) {
    View::setFocus(hasFocus);
    if (!hasFocus) closeSubMenu(false);
}
