#include "html/view/desktop/DesktopAppTabView.h"

namespace {
constexpr CGFloat LogoSide = 50;
}

void DesktopAppTabView::drawRect(const CGRect&, CGContext& context) {
    const ServiceInfo& app = *serviceInfo_;
    if (!logoImg_) {
        logoImg_ = DesktopPictures::ofApp(app, app.logo, "desktop_app_tab_img.png");
        logoSelectedImg_ = DesktopPictures::ofApp(
            app, isEmpty(app.selectedLogo) ? app.logo : app.selectedLogo, "desktop_app_tab_img_s.png");
    }
    const CGPoint middle = bounds().center();
    DesktopPictures::drawFitted(context, isSelected() ? logoSelectedImg_ : logoImg_,
                                {middle.x - LogoSide / 2, middle.y - LogoSide / 2, LogoSide, LogoSide});
}
