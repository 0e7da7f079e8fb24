#include "html/view/bars/tabbar/TabBarView.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/css/SkinStyle.h"
#include "html/view/bars/tabbar/TabAttribute.h"
#include "html/view/bars/tabbar/tabBarSysView.h"
#include "html/view/containers/paged/PageControlView.h"
#include "os/utils/Text.h"

void TabBarView::loadSkinStyle() {
    skin = SkinStyle::find(*this, TagTabbar);
}

void TabBarView::readTypes() {
    const auto typeOf = [this](const char* property, int attributeId, const char* first, const char* second) {
        return 1 + firstKnownWord({style.get(property), getAttribute(attributeId), skinValue(property)},
                                  {first, second}, true);
    };
    look_.tabType = TABLETYPE(typeOf("tabtype", AttrTabtype, "rect", "slide"));
    look_.showType = TABSHOWTYPE(typeOf("showtype", AttrShowtype, "mixh", "mixv"));
    look_.columns = Utils::parseToInt(getAttribute(AttrCol), 3);
    if (look_.columns < 1) look_.columns = 3;
    look_.showsPrompts =
        getAttribute(AttrIsshowprompt)->equals("true") && look_.columns < int(entries_.size());
}

void TabBarView::setStyle() {
    if (skin) {
        SkinStyle::copy(
            *skin,
            {"background-color", "background-image", "tab-background-color", "tab-background-click-color",
             "tab-background-current-color", "border-color", "border-current-color", "color", "click-color",
             "current-color", "tab-background-image", "tab-background-current-image", "left-prompt-icon",
             "right-prompt-icon"},
            style);
        style.add(scriptStyles);
    }
    readTypes();
    fontSize_ = style.getFontsize(look_.showType == TabText ? 20 : 18, false);

    CellLooks tabs;
    tabs.normal.backgroundColor = style.getColor("tab-background-color", 0xFFDDDDDD);
    tabs.pressed.backgroundColor = style.getColor("tab-background-click-color", tabs.normal.backgroundColor);
    tabs.current.backgroundColor = style.getColor("tab-background-current-color", 0xFFF7F7F7);
    tabs.normal.textColor = style.getColor("color", 0xFFAAAAAA);
    tabs.pressed.textColor = style.getColor("click-color", tabs.normal.textColor);
    tabs.current.textColor = style.getColor("current-color", 0xFF858585);
    setImageWithImageName(style.getImageForKey("tab-background-image"), tabs.normal.background, "");
    setImageWithImageName(style.getImageForKey("tab-background-current-image"), tabs.current.background, "");
    for (const JRef<BarEntry*>& tab : entries_) {
        tab->looks.takeAllButIcons(tabs);
        tab->fontSize = fontSize_;
    }

    look_.backgroundColor = style.getBackgroundColor(0);
    look_.tabBackgroundColor = tabs.normal.backgroundColor;
    look_.borderColor = style.getColor("border-color", look_.tabType == TabSlide ? 0 : 0xFFD7D7D7);
    look_.borderCurrentColor = style.getColor("border-current-color", 0xFFAAAAAA);
    look_.markerColor = look_.borderCurrentColor;
    if (!look_.markerColor && look_.borderColor) look_.markerColor = tabs.current.backgroundColor;
    setImageWithImageName(style.getBackgroundImage(), look_.backgroundImage, "");
    if (!look_.showsPrompts) return;
    setImageWithImageName(style.getImageForKey("left-prompt-icon"), look_.leftPromptIcon,
                          "icon_arrow_left.png");
    setImageWithImageName(style.getImageForKey("right-prompt-icon"), look_.rightPromptIcon,
                          "icon_arrow_right.png");
}

int TabBarView::naturalHeight() const {
    if (look_.showType == TabIconAbove) return fontSize_ > 18 ? fontSize_ + 36 : 56;
    const int largestSmall = look_.showType == TabIconLeft ? 18 : 20;
    return fontSize_ > largestSmall ? fontSize_ + 20 : 40;
}

std::shared_ptr<CellGroup> TabBarView::makeNativeBar() {
    return std::make_shared<tabBarSysView>(rect.GetCGRect(), *this);
}

// Tabs.

JRef<BarEntry*> TabBarView::makeEntry(const Element& tab, Origin origin) {
    const JRef<BarEntry*> entry = new TabAttribute(*this, *tab.getAttributes());
    if (origin == Origin::Appended)
        entry->showTip = tab.getAttributes()->getAttribute_Bool(AttrIsshowtip, true);
    return entry;
}

void TabBarView::checkSelectedIndex() {
    auto marked = std::ranges::find_if(entries_, [](const auto& tab) { return tab->selected; });
    // New tabs for pages that are there already.
    if (marked == entries_.end() && sysView)
        marked = std::ranges::find_if(entries_, [this](const auto& tab) {
            const JRef<PageControlView*> page = boundPage(*tab);
            return page && page->getIsShow();
        });
    selectedIndex_ = marked == entries_.end() ? 0 : int(marked - entries_.begin());
    markTab(selectedIndex_);
}

void TabBarView::markTab(int index) {
    for (int i = 0; i < int(entries_.size()); ++i) entries_[i]->selected = i == index;
}

JRef<String*> TabBarView::getInnerHtml() const {
    std::string markup;
    for (int i = 0; i < int(entries_.size()); ++i) {
        markup += static_cast<const TabAttribute&>(*entries_[i]).toMarkup(i == selectedIndex_);
    }
    return newString(markup);
}

// Choosing.

void TabBarView::setSelectedIndex(int index) {
    if (sysView) nativeBar()->select(index);
}

void TabBarView::openLinkWithTag(int index) {
    if (index >= int(entries_.size())) return;
    const JRef<View*> kept = this;
    const JRef<BarEntry*> tab = entries_[index];
    if (isEmpty(tab->bindPage)) {
        HtmlPage::tellChangeBefore(*this);
        if (popContextmenu(tab->href)) return setSelectedIndex(selectedIndex_);
        selectedIndex_ = index;
        openLink(tab->href, tab->target);
        return;
    }
    const bool isOther = std::exchange(selectedIndex_, index) != index;
    const JRef<PageControlView*> page = boundPage(*tab);
    if (page && (isOther || !page->getIsShow())) page->show();
}

void TabBarView::synPageIndex(const JRef<View*>& page) {
    const JRef<String*> pageId = idOfShownPage(page);
    const auto tab = std::ranges::find_if(
        entries_, [&](const auto& entry) { return pageId && entry->bindPage->equalsIgnoreCase(pageId); });
    if (tab == entries_.end()) return;
    selectedIndex_ = int(tab - entries_.begin());
    markTab(selectedIndex_);
    setSelectedIndex(selectedIndex_);
}
