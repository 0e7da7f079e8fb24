// Functions of "util" that act on the device: other programs, calls and messages, signals, the clipboard,
// pictures and videos.
#include "conn/DeviceActions.h"
#include "html/HtmlPage.h"
#include "html/js/util/UtilTables.h"
#include "html/view/capture/photos/photo.h"
#include "os/base/Logger.h"
#include "os/crypto/Base64.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/device/NSURL.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/PhotoAlbum.h"
#include "platform/media/SystemSound.h"
#include "platform/media/Torch.h"
#include "platform/services/UIPasteboard.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/VideoPlayVC.h"
#include "view/window/AppActions.h"

namespace {

ScriptValue isAppInstalled(ScriptCall& call) {
    if (call.count() == 0) return {};
    JRef<String*> address = call[0].text();
    return Utils::canOpenUrlWithUrlStr(address);
}

void faceTime(ScriptCall& call) {
    Utils::shell(newString(Utils::callAddress("facetime:", call[0].text())));
}

void writeSms(HtmlPage& page, ScriptCall& call, const char* separator) {
    Utils::showInFront(&page, [numbers = call[0].text(), text = call[1].text(), separator] {
        Utils::sendMessage(numbers, text, true, separator);
    });
}

void openSystemSms(HtmlPage& page, ScriptCall& call) {
    if (call.count() <= 2) writeSms(page, call, "|");
}

void hideKeyBoard(HtmlPage& page, ScriptCall&) {
    if (Utils::isInFront(page)) Global::getGlobal()->hideKeyBoard();
}

void beep(HtmlPage& page, ScriptCall& call) {
    const std::string sound = call.count() == 1 && !call[0].isNull()
                                  ? readablePath(page, call[0])
                                  : NSBundle::mainBundle().pathForResource("push", "wav").value_or("");
    if (sound.empty())
        KEST_LOG(LogError, "Error url");
    else if (!SystemSound::play(sound))
        KEST_LOG(LogError, "Error occurred assigning system sound!");
}

bool copyToClipboard(ScriptCall& call) {
    UIPasteboard::generalPasteboard().setString(call[0].text()->str());
    return true;
}

void openLink(HtmlPage& page, ScriptCall& call) {
    if (call.count() > 0) Utils::openFileOrAddress(call[0].text(), &page);
}

bool openImageContent(HtmlPage& page, ScriptCall& call) {
    std::string text = call.count() > 0 ? call[0].text()->str() : "";
    if (text.starts_with("data:")) text.erase(0, text.find(',') + 1);  // as the "src" of an <img> has it
    const NSData bytes(Base64::decode(text));
    if (bytes.length() == 0) return false;
    const std::string folder = Utils::rootPath() + "/data/tmp/base64image/";
    const JRef<String*> path =
        Utils::getFileName(newString(folder + Utils::getFileNameByCurrentTime(false)->str() + ".png"));
    Utils::createFolder(folder.c_str());
    if (!Utils::writeTxtFile(path, bytes)) return false;
    Utils::openFileOrAddress(path, &page);
    return true;
}

void openVideo(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> link = call[0].text();
    std::optional<NSURL> url = webAddress(cText(page.getUrlPath(link)));
    const std::string file = url ? "" : readablePath(page, call[0]);
    if (NSFileManager::fileExistsAtPath(file)) url = NSURL::fileURLWithPath(file);
    if (url) return VideoPlayVC::getInstance()->playVideo(*url, &page);
    KEST_LOG(LogWarn, "openVideo: there is no film \"%s\" that the page may read", link->c_str());
    VideoPlayVC::tellUnplayable();
}

void selectCameraPhoto(HtmlPage& page, ScriptCall& call) {
    photo::show(page, call[0].function(), call[1].isNumber() ? JSVALTOINT(call[1], 0) : 0);
}

bool saveToAlbum(HtmlPage& page, ScriptCall& call) {
    const std::string path = readablePath(page, call[0]);
    const auto picture = path.empty() ? nullptr : UIImage::imageWithContentsOfFile(path);
    return picture && Utils::isDeviceAccessDo(AccessAlbum, page.appId) && PhotoAlbum::add(*picture, path);
}

}  // namespace

UtilTable phoneFunctions() {
    return {
        {"browser(address) // with its http://", [](ScriptCall& call) { Utils::browser(call[0].text()); }},
        {"shell(address) // opens it with the program that the system has for its scheme",
         [](ScriptCall& call) { Utils::shell(call[0].text()); }},
        {"faceTime(number) // does nothing on a desktop", faceTime},
        {"isAppInstalled(address) -> boolean // whether a program opens 'scheme:'", isAppInstalled},
        {"sendSms(numbers, text?) // with commas between the numbers. A desktop can't, and says so",
         [](HtmlPage& page, ScriptCall& call) { writeSms(page, call, ","); }},
        {"openSystemSms(numbers, text?) // with '|' between the numbers", openSystemSms},
        {"tel(number)", [](ScriptCall& call) { Utils::makeCall(call[0].text()); }},
        {"vibrate()", [](ScriptCall&) { SystemSound::vibrate(); }},
        {"beep(sound?) // a file of the app; without one the client's own sound", beep},
        {"startLight()", [](ScriptCall&) { Torch::setOn(true); }},
        {"closeLight()", [](ScriptCall&) { Torch::setOn(false); }},
        {"copyToClipboard(text) -> true", copyToClipboard},
        {"getClipboardContent() -> text",
         [](ScriptCall&) { return UIPasteboard::generalPasteboard().string(); }},
        {"hideSip() // hides the keyboard", hideKeyBoard},
        {"open(link) // a file or an address, with the program that shows it. That one works on the file "
         "itself, so the next download undoes what the user has changed: a link with `openfile:` keeps it",
         openLink},
        {"openImageContent(base64) -> boolean // shows the picture", openImageContent},
        {"openVideo(link) // an address is asked for more than once, and without the platform's server. "
         "Pause sounds before: they go on, and no script hears of the film's end",
         openVideo},
        {"selectCameraPhoto(done(path), width?) // lets the user choose a picture", selectCameraPhoto},
        {"savePhotoToSysAlbum|saveToAlbum(path) -> boolean", saveToAlbum},
    };
}
