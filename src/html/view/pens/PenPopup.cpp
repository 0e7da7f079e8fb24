#include "html/view/pens/PenPopup.h"

#include "html/view/bars/menubar/triangleView.h"
#include "os/utils/Sizes.h"
#include "platform/device/UIDevice.h"
#include "platform/views/CALayer.h"

namespace {
constexpr CGFloat Opacity = 0.5;
constexpr CGFloat PointerRoom = 5;
}  // namespace

PenPopup::PenPopup(const CGRect& frame, CGFloat pointerX) : UIView(frame) {
    const CGFloat inset = Utils::getPixelByDp(2), bottom = frame.size.height - PointerRoom;
    const auto panel = std::make_shared<UIView>(CGRect(inset, 0, frame.size.width - 2 * inset, bottom));
    panel->setBackgroundColor(UIColor::colorWithWhite(0, Opacity));
    panel->layer()->setCornerRadius(3);
    addSubview(panel);

    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    const auto pointer = std::make_shared<triangleView>(isTablet ? CGRect(pointerX - 7, bottom, 15, 10)
                                                                 : CGRect(pointerX - 4, bottom, 8, 5));
    pointer->setAlpahValue(Opacity);
    addSubview(pointer);
}
