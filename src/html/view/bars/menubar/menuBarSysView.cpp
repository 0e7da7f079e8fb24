#include "html/view/bars/menubar/menuBarSysView.h"

#include <cmath>

#include "html/view/bars/menubar/MenuBarView.h"
#include "os/utils/Colours.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr int MostMenus = 10;
}  // namespace

menuBarSysView::menuBarSysView(const CGRect& frame, MenuBarView& owner)
    : CellGroup(frame), owner_(&owner), menuBackView_(std::make_shared<UIView>()) {
    const MenuBarLook& look = owner.look();
    setBackgroundColor(toUIColor(look.backgroundColor));
    menuBackView_->setUserInteractionEnabled(false);
    addSubview(menuBackView_);
    if (look.overlay) {
        const auto overlay = std::make_shared<UIImageView>(bounds());
        overlay->setImage(look.overlay->getImage());
        addSubview(overlay);
    }
    const int count = std::min(int(owner.entries().size()), MostMenus);
    for (int i = 0; i < count; ++i) {
        const CGFloat width = frame.size.width / count;
        const CGFloat step = look.showType == MenuIconAbove ? width : std::trunc(width);
        const CGRect place(i * step, 0, width, frame.size.height);
        addCell(std::make_shared<threeStateView>(place, owner, owner.entries()[i], look.showType), *this);
    }
    selectMarked();
}

bool menuBarSysView::takesTouch(const UITouch& touch) const {
    return CellGroup::takesTouch(touch) && owner_ && !owner_->isOpeningSubMenu();
}

void menuBarSysView::standsOut(BarCell* cell, CellState state) {
    menuBackView_->setHidden(!cell);
    if (!cell || !owner_) return;
    const MenuBarLook& look = owner_->look();
    menuBackView_->setFrame(cell->frame());
    menuBackView_->setBackgroundColor(
        toUIColor(state == CellState::Pressed ? look.clickColor : look.currentColor));
}

void menuBarSysView::chosen(int index) {
    if (owner_) owner_->popSubViewWithTag(index, *cells_[index]);
}
