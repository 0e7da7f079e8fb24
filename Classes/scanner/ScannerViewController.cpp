#include "Classes/scanner/ScannerViewController.h"

#include <algorithm>

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "Classes/scanner/ScanFinder.h"
#include "platform/device/UIApplication.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/Camera.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr double RetrySeconds = 0.3;

/// Whoever reads a question points at nothing, and whoever holds the device before the lock scans nothing
/// into the app behind it. Nor does anybody into a client that is out of sight, and may ask for the pattern
/// when it is back.
bool isUserElsewhere() {
    const UIApplication& application = UIApplication::sharedApplication();
    const auto isOver = [](const auto& window) { return window->windowLevel() >= UIWindowLevelAlert; };
    return !application.isActive() || std::ranges::any_of(application.windows(), isOver);
}

}  // namespace

ScannerViewController::~ScannerViewController() {
    rest();
}

unsigned ScannerViewController::supportedInterfaceOrientations() {
    return Look::isTablet() ? UIInterfaceOrientationMaskLandscape : UIInterfaceOrientationMaskPortrait;
}

void ScannerViewController::viewDidLoad() {
    setTitle(NSLocalizedString("common.decord.scancode"));
    finder_ = makeBody<ScanFinder>();
    finder_->torchButton().onTap(this, [this] { openLight(); });
    setupCamera();
}

void ScannerViewController::setupCamera() {
    camera_ = Camera::open();
    if (!camera_) return;
    camera_->setOnFrame([this](const std::shared_ptr<UIImage>& picture) {
        finder_->setPicture(picture);
        if (isUserElsewhere()) return;
        unsearched_ = picture;
        search();
    });
}

void ScannerViewController::viewWillAppear(bool) {
    if (camera_) camera_->start();
}

void ScannerViewController::rest() {
    if (isTorchOn_) openLight();
    if (camera_) camera_->stop();
}

void ScannerViewController::search() {
    if (isSearching_ || !unsearched_) return;
    isSearching_ = true;
    const CGPoint aim = finder_->aimIn(*unsearched_);
    NSThread::detachNewThread(
        [screen = weak_from_this(), picture = std::move(unsearched_), kinds = kinds_, aim] {
            RunLoop::main().post([screen, text = CodeReader::read(*picture, kinds, aim)] {
                if (const auto alive = screen.lock())
                    static_cast<ScannerViewController&>(*alive).onSearched(text);
            });
        });
}

void ScannerViewController::onSearched(const std::optional<std::string>& text) {
    const auto kept = shared_from_this();  // below another app the screen goes as soon as it closes
    if (text && isBeingPresented()) {
        // The screen can't leave yet, and one that the answer opens would cover it.
        RunLoop::main().callAfter(RetrySeconds, this, [this, text] { onSearched(text); });
        return;
    }
    isSearching_ = false;
    if (!camera_) return;
    if (!text) return search();
    // Closing comes first, so that who is told may open the next screen.
    closeDecord();
    if (const auto read = std::exchange(read_, nullptr)) read(*text);
}

void ScannerViewController::openLight() {
    if (!camera_) return;
    isTorchOn_ = camera_->switchTorch(!isTorchOn_);
    finder_->showTorch(isTorchOn_);
}

void ScannerViewController::closeDecord() {
    rest();
    camera_ = nullptr;
    if (!isBeingPresented()) return close();
    RunLoop::main().callAfter(RetrySeconds, this, [this] { closeDecord(); });
}

CGRect CustomDecordVC::getScanCrop(const CGRect& area, const CGRect& readerViewBounds) {
    const auto [width, height] = readerViewBounds.size;
    if (width <= 0 || height <= 0) return {};
    return {area.origin.x / width, area.origin.y / height, area.size.width / width,
            area.size.height / height};
}
