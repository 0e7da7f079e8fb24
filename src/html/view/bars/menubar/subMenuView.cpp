#include "html/view/bars/menubar/subMenuView.h"

#include "html/view/bars/menubar/MenuBarView.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/views/CALayer.h"

using Utils::getPixelByDp;

namespace {
constexpr int ItemsInRow = 5;
}  // namespace

subMenuView::subMenuView(MenuBarView& owner, const JRef<MenuAttribute*>& menu)
    : CellGroup({}), owner_(&owner), menu_(menu), scrollView_(std::make_shared<UIScrollView>()) {
    addSubview(scrollView_);
    const MenuBarLook& look = owner.look();
    const int forLargeFont = std::max(0, look.fontSize - 20);
    const CGSize size = look.isVertical ? placeInColumn(owner, getPixelByDp(forLargeFont + 40))
                                        : placeInRows(owner, getPixelByDp(forLargeFont + 50));
    scrollView_->setContentSize(size);
    setFrame({{}, size});
    setBackgroundColor(toUIColor(look.panelColor));
    setClipsToBounds(true);
    layer()->setCornerRadius(4);
    selectMarked();
}

void subMenuView::setFrame(const CGRect& frame) {
    CellGroup::setFrame(frame);
    scrollView_->setFrame(bounds());
}

CGSize subMenuView::placeInRows(MenuBarView& owner, int rowHeight) {
    const int width = owner.rect.width - 2 * getPixelByDp(2);
    const int count = int(menu_->subMenus.size()), columns = std::min(count, ItemsInRow);
    for (int i = 0; i < count; ++i) {
        const JRef<SubMenuAttribute*>& item = menu_->subMenus[i];
        const int column = i % columns, x = column * (width / columns);
        const int itemWidth = column == ItemsInRow - 1 ? width - x : width / columns;
        const CGRect place(x, i / columns * rowHeight, itemWidth, rowHeight);
        addCell(
            std::make_shared<threeStateView>(place, owner, item, item->showIcon ? MenuIconAbove : MenuText),
            *scrollView_);
    }
    return {CGFloat(width), CGFloat((count + ItemsInRow - 1) / ItemsInRow * rowHeight)};
}

CGSize subMenuView::placeInColumn(MenuBarView& owner, int rowHeight) {
    const int needed = getMaxLabelWidth(), margin = getPixelByDp(2);
    const int width = needed > owner.rect.width ? owner.rect.width - 4 * margin : needed - 2 * margin;
    int y = 0;
    for (const JRef<SubMenuAttribute*>& item : menu_->subMenus) {
        const CGRect place(0, y, width, rowHeight);
        addCell(
            std::make_shared<threeStateView>(place, owner, item, item->showIcon ? MenuIconLeft : MenuText),
            *scrollView_);
        y += rowHeight;
    }
    return {CGFloat(width), CGFloat(y)};
}

int subMenuView::getMaxLabelWidth() const {
    int widest = 0;
    for (const JRef<SubMenuAttribute*>& item : menu_->subMenus) {
        widest = std::max(widest, captionWidth(item->text->str(), UIFont::systemFontOfSize(item->fontSize)));
    }
    return getPixelByDp(40) + widest;
}

void subMenuView::chosen(int index) {
    if (owner_) owner_->openSubLinkWithTag(menu_->subMenus[index]);
}
