#include "view/screens/kestViewController.h"

#include "event/Alerts.h"
#include "event/AppEvents.h"
#include "event/ViewEvents.h"
#include "html/view/core/View.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"
#include "os/utils/Apps.h"
#include "os/utils/Files.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/media/UIImagePickerController.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/UIWindow.h"
#include "view/screens/RecordVideoDelegate.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr double SwingBackWithin = 0.5;  // seconds
constexpr double RestAfterShake = 1.0;

std::shared_ptr<kestViewController> instance;

bool isTablet() {
    return UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
}

ScreenId startScreenId() {
    return isTablet() ? ScreenId::PadStart : ScreenId::Start;
}

void noteTouch(CGPoint down, CGPoint up) {
    Global* global = Global::getGlobal();
    global->setLastStaticPenDownPoint(static_cast<int>(down.x), static_cast<int>(down.y));
    global->setLastStaticPenUpPoint(static_cast<int>(up.x), static_cast<int>(up.y));
}

}  // namespace

const std::shared_ptr<kestViewController>& kestViewController::getInstance() {
    if (!instance) instance.reset(new kestViewController());
    return instance;
}

void kestViewController::releaseInstance() {
    instance.reset();
}

kestViewController::kestViewController() = default;

void kestViewController::viewDidLoad() {
    firstStart();
}

void kestViewController::firstStart() {
    CGRect frame = view()->frame();
    frame.size.height = UIScreen::mainScreen().bounds().size.height - Utils::getSysBarHeight();
    view()->setFrame(frame);
    setWantsFullScreenLayout(true);
    const CGSize size = UIScreen::mainScreen().applicationFrame().size;
    Global::getGlobal()->setCurrentScreenSize(isTablet() ? CGSize{size.height, size.width} : size);
    addPanGesture();

    const auto startScreen = Screens::make(startScreenId());
    if (startScreen && navigationController()) {
        navigationController()->pushViewController(startScreen, true);
    } else {
        openStartApp();
    }
}

bool kestViewController::hasNativeHome() {
    return Screens::has(startScreenId());
}

void kestViewController::openStartApp() {
    if (hasNativeHome()) return;
    const JRef<String*> chosen = Global::getGlobal()->getDirectLoadAppId();
    // At once, so that an address that came along opens above it. A chosen app that was removed would leave
    // an empty screen for ever.
    WinManagerModule::instance()->openApp(Utils::isAppExist(chosen) ? chosen : newString(HomeAppId), true);
}

void kestViewController::viewWillAppear(bool) {
    if (WinManagerModule* windows = WinManagerModule::instance())
        windows->setIsUIInterfaceOrientationLands(false);
}

bool kestViewController::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) {
    if (!isTablet()) return orientation == UIInterfaceOrientationPortrait;
    return Global::getGlobal()->isDemo() || orientation == UIInterfaceOrientationLandscapeRight ||
           orientation == UIInterfaceOrientationLandscapeLeft;
}

std::shared_ptr<UIViewController> kestViewController::getTopViewControllerWithinAllChildsIncludeSelf() const {
    const auto window = getVantroKeyWindow();
    const auto root = window ? window->rootViewController() : nullptr;
    const auto* navigation = dynamic_cast<UINavigationController*>(root.get());
    return navigation ? navigation->topViewController() : root;
}

bool kestViewController::isInFront() const {
    const auto window = getVantroKeyWindow();
    return window && navigationController() && window->rootViewController().get() == navigationController();
}

// ---- Shakes

void kestViewController::setAccelerometerStatus(bool on) {
    UIAccelerometer::sharedAccelerometer().setDelegate(on ? WeakRef<UIAccelerometerDelegate>(this) : nullptr);
}

void kestViewController::accelerometerDidAccelerate(const UIAcceleration& sample) {
    const double elapsed = sample.timestamp - swingTime_;
    if (elapsed < 0) return;
    smoothedX_ = static_cast<float>(0.1 * sample.x + 0.9 * static_cast<double>(smoothedX_));
    const double swing = static_cast<float>(sample.x) - smoothedX_;
    if (swing_ != 0 && elapsed > SwingBackWithin) {
        swing_ = swingTime_ = 0;
        return;
    }
    if (swing_ == 0) {
        if (std::abs(swing) <= 1) return;
        swing_ = swing;
        swingTime_ = sample.timestamp;
    }
    if (swing * swing_ >= -1) return;
    swing_ = 0;
    swingTime_ = sample.timestamp + RestAfterShake;
    if (WinManagerModule* windows = WinManagerModule::instance())
        windows->aSend(ModuleWindows, new ShakeEvent());
}

// ---- Pictures

bool kestViewController::startImagePicker(View* requester, HtmlPage* asker, int type, int quality) {
    if (type < PickPhotoFromCamera || type > PickFromAlbum) return false;
    const bool films = type == PickFilmFromCamera || type == PickFilmWithSoundFromCamera;
    const bool takes = films || type == PickPhotoFromCamera;
    const auto source = takes                     ? UIImagePickerControllerSourceTypeCamera
                        : type == PickFromLibrary ? UIImagePickerControllerSourceTypePhotoLibrary
                                                  : UIImagePickerControllerSourceTypeSavedPhotosAlbum;
    if (!UIImagePickerController::isSourceTypeAvailable(source)) {
        if (takes) Utils::showAlertTexts(AlertPlain, "common.tip", "config.camera");
        return false;
    }
    if (!getTopViewControllerWithinAllChildsIncludeSelf()) return false;

    const auto picker = std::make_shared<UIImagePickerController>();
    picker->setSourceType(source);
    if (films) picker->setMediaTypes({kUTTypeMovie});
    // Whoever ends the client meanwhile leaves a part of the film, which goes with the rest there.
    const std::string folder = Utils::rootPath() + "/data/tmp";
    if (films && (Utils::createFolder(folder.c_str()) || Utils::isFileExist(newString(folder))))
        picker->setMoviesFolder(folder);
    picker->setVideoQuality(static_cast<UIImagePickerControllerQualityType>(std::clamp(quality, 0, 2)));
    // Nobody else may hold a script's window while the camera is open.
    const JRef<View*> kept = requester->element ? nullptr : requester;
    picker->setFinished([view = WeakRef<View>(requester), kept, type,
                         screen = picker.get()](const std::optional<PickedMedia>& media) {
        screen->dismissViewControllerAnimated(true);  // first, so that the view may open the next screen
        if (!media) return;
        const JRef<View*> alive = view.get();
        if (!media->image) return RecordVideoDelegate::didFinishPickingMedia(alive.get(), type, media->path);
        if (!alive) return;
        PickerImageEvent event;
        event.image = ImageExt::LoadImageFromUIImage(media->image);
        event.pickerType = type;
        alive->handleEvent(event);
    });
    Utils::presentOnTop(picker, asker);
    return true;
}

// ---- Touches

void kestViewController::addPanGesture() {
    removePanGesture();
    const auto pan = std::make_shared<UIPanGestureRecognizer>(
        this, [this](UIGestureRecognizer& gesture) { handlePan(gesture); });
    const auto tap = std::make_shared<UITapGestureRecognizer>(this, [](UIGestureRecognizer&) {});
    tap->setDelegate(this);
    recognizers_ = {pan, tap};
    for (const auto& recognizer : recognizers_) view()->addGestureRecognizer(recognizer);
}

void kestViewController::removePanGesture() {
    for (const auto& recognizer : recognizers_) view()->removeGestureRecognizer(recognizer);
    recognizers_.clear();
}

bool kestViewController::gestureRecognizerShouldReceiveTouch(UIGestureRecognizer&, UITouch& touch) {
    beginPoint_ = touch.locationInView(view().get());
    noteTouch(beginPoint_, beginPoint_);
    return false;  // only listens
}

void kestViewController::handlePan(UIGestureRecognizer& pan) {
    if (pan.state() == UIGestureRecognizerState::Began) beginPoint_ = pan.locationInView(view().get());
    if (pan.state() != UIGestureRecognizerState::Ended) return;
    noteTouch(beginPoint_, pan.locationInView(view().get()));
    WinManagerModule* windows = WinManagerModule::instance();
    if (!windows || !windows->getPopPages().isEmpty()) return;
    if (const JRef<HtmlPage*> page = windows->getActivePage()) {
        page->setHorizontalScrollContainer(beginPoint_);
        page->horizontalScrollIfNeed();
    }
}
