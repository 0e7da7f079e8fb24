#include "html/view/menus/menuThreeStateView.h"

#include "html/HtmlPage.h"
#include "html/view/core/Option.h"
#include "html/view/menus/ContextMenuView.h"
#include "html/view/menus/menuSysView.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"

using Utils::getPixelByDp;

namespace {
// In dp.
constexpr int IconSide = 24;
constexpr int CaptionHeight = 22;
constexpr int Gap = 4;

constexpr unsigned DisabledTextColor = MAKE_RGB(170, 170, 170, 255);
}  // namespace

menuThreeStateView::menuThreeStateView(const CGRect& frame, ContextMenuView& menu, int index,
                                       const Form& form, const CellLooks& looks)
    : StateCell(frame, menu), menu_(&menu), looks_(looks), index_(index) {
    const Option& option = *menu.getOptions().at<Option*>(index);
    disabled_ = option.disabled;
    if (disabled_) looks_.normal.textColor = looks_.current.textColor = DisabledTextColor;
    if (form.isCell) {
        createMixMenuBar(option.caption->str(), form);
    } else {
        createVerticalSubMenuBar(option.caption->str(), form);
    }
    setDefaultStates();
}

void menuThreeStateView::createMixMenuBar(const std::string& caption, const Form& form) {
    const CGSize size = bounds().size;
    const int icon = getPixelByDp(IconSide), gap = getPixelByDp(Gap), height = getPixelByDp(CaptionHeight);
    if (!form.isTextOnly) addIcon(CGRect(std::floor((size.width - icon) / 2), gap, icon, icon));
    const CGFloat top = form.isTextOnly ? (size.height - height) / 2 : gap + icon;
    addCaption(CGRect(gap / 2, top, size.width - gap, height), caption, form.font, UITextAlignmentCenter);
}

void menuThreeStateView::createVerticalSubMenuBar(const std::string& caption, const Form& form) {
    const CGSize size = bounds().size;
    const int icon = getPixelByDp(IconSide), gap = getPixelByDp(Gap);
    if (!form.isTextOnly) addIcon(CGRect(gap, 2 * gap, icon, icon));
    const int left = form.isTextOnly ? gap / 2 : icon + 2 * gap;
    addCaption(CGRect(left, 0, size.width - left - gap / 2, size.height), caption, form.font,
               form.isTextOnly ? UITextAlignmentCenter : UITextAlignmentLeft);
}

void menuThreeStateView::setDefaultStates() {
    show(looks_.normal);
}

void menuThreeStateView::setCurretnTouchEndStatus() {
    show(looks_.current);
    if (menu_) menu_->markOffered(index_);
}

bool menuThreeStateView::takes(const UITouchSet& touches) const {
    return menu_ && menu_->isOpen() && !disabled_ && touches.front()->tapCount() <= 1;
}

void menuThreeStateView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    if (!takes(touches)) return;
    if (auto* menu = dynamic_cast<menuSysView*>(superview())) menu->touchDownWithView(*this);
    show(looks_.pressed);
}

void menuThreeStateView::touchesMoved(const UITouchSet& touches, UIEvent&) {
    if (takes(touches)) setCurretnTouchEndStatus();
}

void menuThreeStateView::touchesCancelled(const UITouchSet&, UIEvent&) {
    show(menu_ && menu_->getSelectIndex() == index_ ? looks_.current : looks_.normal);
}

void menuThreeStateView::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    if (!takes(touches)) return;
    if (!bounds().contains(touches.front()->locationInView(this))) return touchesCancelled(touches, event);
    const JRef<ContextMenuView*> menu = menu_.get();
    const JRef<HtmlPage*> page = menu->getPage();  // the link may close it
    setCurretnTouchEndStatus();
    // First, as the link may show this menu or another one.
    menu->close();
    menu->openOption(index_);
}
