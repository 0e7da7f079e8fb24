#include "html/view/pens/penColorView.h"

#include "os/utils/Sizes.h"
#include "platform/controls/UIControl.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/CALayer.h"

namespace {

constexpr int SideDp = 32, Columns = 5, FirstTag = 100;

CGRect markOn(const UIView& button) {
    return {button.frame().right() - 13, button.frame().bottom() - 13, 16, 16};
}

}  // namespace

penColorView::penColorView(const CGRect& frame, int selectIndex,
                           std::function<void(const UIColor&, int)> chosen)
    : PenPopup(frame, frame.size.width / 2) {
    const CGFloat margin = Utils::getPixelByDp(MarginDp), side = Utils::getPixelByDp(SideDp);
    const auto mark = std::make_shared<UIImageView>();
    mark->setImage(UIImage::imageNamed("toolsbar_color_current.png"));
    for (int i = 0; i < int(Colors.size()); ++i) {
        const auto button = std::make_shared<UIControl>(CGRect(
            margin + i % Columns * (margin + side), margin + i / Columns * (margin + side), side, side));
        button->setTag(FirstTag + i);
        button->setBackgroundColor(UIColor::colorWithARGB(Colors[i]));
        button->layer()->setCornerRadius(2);
        button->layer()->setBorderColor(UIColor::whiteColor());  // the grey one would vanish on the panel
        button->layer()->setBorderWidth(1);
        const auto touched = [mark, chosen, i](UIControl& sender) {
            mark->setFrame(markOn(sender));
            chosen(sender.backgroundColor(), i);
        };
        button->addTarget(this, touched, UIControlEventTouchDown);
        addSubview(button);
        if (i == selectIndex) mark->setFrame(markOn(*button));
    }
    addSubview(mark);
}
