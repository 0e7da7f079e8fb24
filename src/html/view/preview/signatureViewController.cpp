#include "html/view/preview/signatureViewController.h"

#include "platform/views/Display.h"
#include "view/window/WinManagerModule.h"

signatureViewController::signatureViewController(BaseViewController& screen)
    : screen_(&screen), appOrientation_(screen.setland()) {
    screen.setSetland(AppBothOrientations);
}

signatureViewController::~signatureViewController() {
    if (screen_) screen_->setSetland(appOrientation_);
}

void signatureViewController::setCanRotate(bool can) {
    if (!screen_) return;
    const CGSize size = screen_->view()->bounds().size;
    screen_->setSetland(can ? AppBothOrientations : size.width > size.height ? AppLandscape : AppPortrait);
    if (can) Display::main().turnWithDevice();  // which may have turned meanwhile
}
