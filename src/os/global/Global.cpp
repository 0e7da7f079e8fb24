#include "os/global/Global.h"

#include <algorithm>
#include <climits>

#include "os/base/Logger.h"
#include "os/crypto/VantroRsa.h"
#include "os/graphics/Font.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "os/utils/Wipe.h"
#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/device/DamagedFiles.h"
#include "platform/device/NSBundle.h"
#include "platform/device/UIApplication.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/UIWindow.h"

namespace {

Global* current = nullptr;

bool isTablet() {
    return UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
}
std::string pageDataFile() {
    return Utils::getSysFilePath("sys:data/sys/pagedataday.plist")->str();
}

}  // namespace

Global::Global()
    : ownInfo_(new OaSetInfo()),
      demoInfo_(new OaSetInfo()),
      esn_(new String()),
      imsi_(new String()),
      openudid_(newString(UIDevice::currentDevice().uniqueGlobalDeviceIdentifier())),
      deviceToken_(new String()),
      cookie_(new String()),
      cookieReqPath_(new String()),
      serverFeature_(new String()),
      directLoadAppId_(new String()),
      appPath_(new String()) {
    current = this;
    const CGSize screen = UIScreen::mainScreen().bounds().size;
    const CGSize usable = UIScreen::mainScreen().applicationFrame().size;
    screenWidth_ = static_cast<int>(screen.width);
    screenHeight_ = static_cast<int>(screen.height);
    currentScreenSize_ = isTablet() ? CGSize{usable.height, usable.width} : usable;  // tablets start lying
    makeSessionKeys();
}

Global::~Global() {
    if (current == this) current = nullptr;
}

Global* Global::getGlobal() {
    static std::unique_ptr<Global> own;  // where no main object made one
    if (!current) own = std::make_unique<Global>();
    return current;
}

void Global::loadBaseInfo() {
    networkType_ = NetWorkSettingOwnServer;
    loadKESTDictionary();
    setDirectLoadApp();
    loadSetting();
    loadMobileInfo();
    loadDemoSettingDictionary();
    loadDemoSettingInfo();
}

void Global::loadApplicationPath() {
    Utils::claimStorageRoot();
    appPath_ = Utils::GetRootPath();
}
JRef<String*> Global::getVersion() const {
    return newString(NSBundle::mainBundle().infoDictionary()["CFBundleVersion"].text());
}
JRef<String*> Global::getPlatFormOS() const {
    return newString(DeviceRecord::current().platform);
}
JRef<String*> Global::getOSIDByKEST() const {
    return getPlatFormOS();
}
JRef<String*> Global::getPhoneModel() const {
    return newString(UIDevice::currentDevice().model());
}

JRef<String*> Global::getResolution() const {
    const UIScreen& screen = UIScreen::mainScreen();
    const CGFloat scale = Utils::isCurrentVersionValid(4) ? screen.scale() : 1;
    const CGSize size = screen.bounds().size;
    return newString(std::to_string(static_cast<int>(size.width * scale)) + "*" +
                     std::to_string(static_cast<int>(size.height * scale)));
}

int Global::getDPI() {
    if (density_ == 0) loadDPI();
    return density_;
}

void Global::loadDPI() {
    const DeviceRecord& device = DeviceRecord::current();
    density_ = Utils::getDPI(screenWidth_, screenHeight_, device.tablet ? 9.7 : 3.5);
    if (device.density != DeviceRecord().density) density_ = device.density;  // set for this run
}

void Global::loadMobileInfo() {
    KEST_LOG(LogInfo, "Ready to initialize the mobile information!");
    menuHeight_ = screenHeight_ / 2;
    loadDPI();
    KEST_LOG(LogInfo, "Mobile information initializes successful!");
}

double Global::getScreenWidthNumber() {
    if (screenNumber_ < 0) {
        screenNumber_ =
            static_cast<int>(std::min(currentScreenSize_.width, currentScreenSize_.height)) / 240.0;
    }
    return screenNumber_;
}

int Global::getSliderToastViewHeight() {
    Font font(FontBold, Utils::getPixelByDp(12));
    return 3 * Utils::getPixelByDp(4) + Utils::getPixelByDp(7) + font.measureText(newString("1"), 32)->height;
}

JRef<String*> Global::getCurrentAppId() const {
    return delegate_ ? delegate_->frontAppId() : newString(HomeAppId);
}

PointExt Global::getLastPenUpPointRelativeToScreen() const {
    const auto window = UIApplication::sharedApplication().keyWindow();
    const auto* root =
        window ? dynamic_cast<UINavigationController*>(window->rootViewController().get()) : nullptr;
    const CGFloat bar = root ? root->navigationBarHeight() : 0;
    return lastPenUpOnScreen_.y < bar ? PointExt(-1, -1) : lastPenUpOnScreen_;
}

const std::shared_ptr<UITextView>& Global::getUITextView() {
    if (!textView_) textView_ = std::make_shared<UITextView>();
    return textView_;
}

void Global::hideKeyBoard() {
    if (textField_) textField_->resignFirstResponder();
    if (textView_) textView_->resignFirstResponder();
}

void Global::closeKeyBoard() {
    UIApplication::sharedApplication().endEditing();
}

void Global::setDownloadDicWithKeyValue(const JRef<String*>& key, const JRef<String*>& value) {
    if (key && value) downloadDictionary_[key->str()] = value;
}

JRef<String*> Global::getDownloadDicValueWithKey(const std::string& key) const {
    const auto found = downloadDictionary_.find(key);
    return found == downloadDictionary_.end() ? nullptr : found->second;
}

JRef<String*> Global::getDownloadDicFilePathWithExt(const std::string& extension) const {
    if (extension.empty()) return nullptr;
    const std::string kind(Utils::getFileKind(extension));
    return getDownloadDicValueWithKey((kind.empty() ? "other" : kind) + "_icon");
}

HashMap& Global::getChangeList(const JRef<String*>& appId) {
    const OaSetInfo& server = *getOaSetInfo();
    const std::string address = server.ip_->str() + " " + std::to_string(server.port_);
    const std::string name = std::as_const(*this).getKESTDictionary(server)["name"].text();
    // Who registers, or corrects his number, goes on with what he has subscribed to.
    const bool isOther = !channelsUser_.empty() && channelsUser_ != name;
    if (isOther || channelsServer_ != address) pushChannels_.clear();
    channelsUser_ = name;
    channelsServer_ = address;
    return pushChannels_[newString(cText(appId))->toLowerCase()->str()];
}

int Global::getDlgId() {
    dlgId_ = dlgId_ >= 800000000 ? 100 : dlgId_ + 1;
    return dlgId_;
}

bool Global::setPageDataClearDay(int days) {
    if (days < 0) return false;
    PropertyList file = DamagedFiles::readDictionary(pageDataFile(), "damaged.preferences");
    file.set("days", days);
    return file.write(pageDataFile());
}

int Global::getPageDataClearDay() {
    const int64_t days =
        DamagedFiles::readDictionary(pageDataFile(), "damaged.preferences")["days"].integer();
    return static_cast<int>(std::clamp<int64_t>(days, 0, INT_MAX));
}
