#include "Classes/app/DefaultViewController.h"

#include "Classes/common/Look.h"
#include "Classes/pad/PadBaseVC.h"
#include "os/utils/Files.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/UIImage.h"

namespace {

constexpr int WheelSize = 48;
constexpr int WheelDistance = 64;  // from the lower right corner

std::shared_ptr<UIImage> startImage() {
    const std::string path = cText(Utils::getStartupimgPath());
    const auto shipped = UIImage::imageNamed(path);
    return shipped ? shipped : UIImage::imageWithContentsOfFile(path);
}

bool startsNamedApp() {
    const auto settings = NSBundle::mainBundle().pathForResource("kestsetting", "plist");
    return settings && !PropertyList::readDictionary(*settings)["home"].text().empty();
}

}  // namespace

void DefaultViewController::viewDidLoad() {
    const CGSize screen = UIScreen::mainScreen().bounds().size;
    view()->setFrame({{0, 0}, screen});
    view()->setBackgroundColor(UIColor::whiteColor());
    const auto picture = std::make_shared<UIImageView>(view()->bounds());
    picture->setImage(startImage());
    if (Look::isTablet()) picture->setContentMode(UIViewContentMode::ScaleAspectFill);
    picture->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    view()->addSubview(picture);
    if (startsNamedApp()) return;

    const auto file = NSBundle::mainBundle().pathForResource("preload", "gif");
    if (!file) return;
    const auto wheel = std::make_shared<UIImageView>(
        CGRect(screen.width - WheelDistance, screen.height - WheelDistance, WheelSize, WheelSize));
    wheel->setAnimatedImageData(NSFileManager::readFile(*file));
    wheel->setAutoresizingMask(UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleTopMargin);
    wheel->startAnimating();
    view()->addSubview(wheel);
}

void DefaultViewController::viewDidAppear(bool) {
    if (Look::isTablet()) PadBaseVC::turnToLandscape();
}

unsigned DefaultViewController::supportedInterfaceOrientations() {
    return UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad
               ? UIInterfaceOrientationMaskLandscape
               : UIInterfaceOrientationMaskPortrait;
}
