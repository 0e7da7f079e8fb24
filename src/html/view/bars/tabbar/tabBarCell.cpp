#include "html/view/bars/tabbar/tabBarCell.h"

#include "html/view/bars/tabbar/TabBarView.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"
#include "platform/views/CALayer.h"

tabBarCell::tabBarCell(const CGRect& frame, TabBarView& bar, const JRef<BarEntry*>& tab)
    : BarCell(frame, bar, tab),
      borderColor_(bar.look().borderColor),
      borderCurrentColor_(bar.look().borderCurrentColor) {
    CGFloat height = frame.size.height;
    if (bar.look().tabType == TabTrapezium) {
        height -= HiddenFoot;
        backgroundView_->setFrame({0, 0, frame.size.width, height});
        layer()->setCornerRadius(4);
        layer()->setBorderWidth(1);
        layer()->setMasksToBounds(true);
    }
    const int margin = Utils::getPixelByDp(4);
    switch (bar.look().showType) {
        case TabText:
            addCentredCaption(0, height, margin);
            break;
        case TabIconLeft:
            createMixhStyle(height);
            break;
        case TabIconAbove:
            addIconAboveCaption(height, margin);
            break;
    }
}

void tabBarCell::createMixhStyle(CGFloat height) {
    const int gap = Utils::getPixelByDp(4), side = iconSide();
    const CellLooks& looks = entry().looks;
    if (!looks.normal.icon && !looks.current.icon) return addCentredCaption(0, height, gap);

    const int room = int(bounds().size.width), textWidth = getTextWidth();
    const int together = textWidth > 0 ? side + gap + textWidth : side;
    const int iconX = std::max(gap, (room - together) / 2), textX = iconX + side + gap;
    addIcon(CGRect(iconX, int(height - side) / 2, side, side));
    addCaption(CGRect(textX, 0, std::max(0, std::min(textWidth, room - gap - textX)), height),
               entry().text->str(), font(), UITextAlignmentLeft);
    textLabel_->setTag(g_textLableTagToSetTipViewPosition);
}

void tabBarCell::setState(CellState state) {
    BarCell::setState(state);
    layer()->setBorderColor(toUIColor(state == CellState::Normal ? borderColor_ : borderCurrentColor_));
}
