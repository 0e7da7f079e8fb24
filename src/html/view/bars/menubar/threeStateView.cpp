#include "html/view/bars/menubar/threeStateView.h"

#include "os/utils/Sizes.h"
#include "platform/controls/UIImageView.h"

threeStateView::threeStateView(const CGRect& frame, View& bar, const JRef<BarEntry*>& shown,
                               SHOWTYPE showType)
    : BarCell(frame, bar, shown) {
    const RectExt area(bounds());
    const int side = iconSide(), gap = Utils::getPixelByDp(4);
    switch (showType) {
        case MenuIcon:
            addIcon(area.getCenterRect(side, side).GetCGRect());
            iconView_->setTag(g_textLableTagToSetTipViewPosition);
            break;
        case MenuText:
            addCentredCaption(0, area.height, 0);
            break;
        case MenuIconAbove:
            addIconAboveCaption(area.height, 0);
            break;
        case MenuIconLeft: {
            const int textX = gap + side + gap;
            addIcon(CGRect(gap, (area.height - side) / 2, side, side));
            addCaption(CGRect(textX, 0, area.width - textX - gap / 2, area.height), shown->text->str(),
                       font(), UITextAlignmentLeft);
            break;
        }
    }
}
