#include "conn/DeviceActions.h"

#include <map>
#include <set>

#include "conn/ConnectDelegate.h"
#include "conn/Http.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/HttpReqEvent.h"
#include "os/base/Logger.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/net/Address.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSString.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/location/CLLocationManager.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/Camera.h"
#include "platform/services/Composers.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr double FarewellTime = 1;  // seconds that the server has to hear that the client ends
constexpr int MostWhoWait = 4;      // for one answer
std::optional<bool> answerForAll;   // to what apps ask of the device
std::set<std::string> refusals;     // the keys of those answers; the next start asks again
std::map<std::string, int> askers;  // how many wait for the answer of a key

/// The keys of the questions' texts, in the order of AccessType.
constexpr const char* AccessQuestions[] = {"access.position", "access.camera", "access.microphone",
                                           "access.contacts", "access.album"};

/// Where the user's answer is kept.
std::string answerKey(const std::string& question, const JRef<String*>& appId) {
    return question + "." + newString(cText(appId))->toLowerCase()->str();
}

bool hasDevice(int accessType) {
    if (accessType == AccessPosition) return CLLocationManager::locationServicesEnabled();
    return accessType != AccessCamera || Camera::isAvailable();
}

UIApplication& application() {
    return UIApplication::sharedApplication();
}

bool canOpen(const std::string& address) {
    const auto url = NSURL::URLWithString(address);
    return url && application().canOpenURL(*url);
}

/// A script may come to this when the user has left the device. True also for what waits until he is back.
bool openUnlocked(const NSURL& url) {
    const auto isOpen = std::make_shared<bool>(true);
    ConnectDelegate::current()->showUnlocked([url, isOpen] { *isOpen = application().openURL(url); });
    return *isOpen;
}

bool open(const JRef<String*>& address) {
    if (isEmpty(address)) return false;
    std::optional<NSURL> url = webAddress(address->str());
    if (!url) url = NSURL::URLWithString(address->str());
    for (const char* leave : {"%#", "#", ""})  // "10% off", "order #17"
        if (!url)
            url =
                NSURL::URLWithString(NSString::addPercentEscapes(address->str(), NSString::Utf8, {}, leave));
    // A page may show its own files, not those of the device.
    if (!url || (url->isFileURL() && Utils::allowedPath(url->path()).empty())) return false;
    return openUnlocked(*url);
}

}  // namespace

namespace Utils {

std::string callAddress(const std::string& scheme, const JRef<String*>& number) {
    const std::string text = cText(number);
    return scheme + NSString::addPercentEscapes(NSString::removePercentEscapes(text).value_or(text));
}

bool makeCall(const JRef<String*>& number, UIView*) {
    const auto url = NSURL::URLWithString(callAddress("tel:", number));
    if (url && application().canOpenURL(*url) && openUnlocked(*url)) return true;
    showAlertTexts(AlertPlain, "common.tip", "common.makecallfail");
    return false;
}

bool sendMessage(const JRef<String*>& recipients, const JRef<String*>& body, bool,
                 const std::string& separator) {
    if (!MFMessageComposeViewController::canSendText()) {
        showAlertTexts(AlertPlain, "common.tip", "common.messagefail");
        return true;
    }
    // "undefined" is what a script hands over for a missing value.
    const auto given = [](const JRef<String*>& text) {
        return text && !text->equals("undefined") ? text->str() : std::string();
    };
    std::vector<std::string> numbers;
    std::string rest = given(recipients);
    for (size_t end; !separator.empty() && (end = rest.find(separator)) != std::string::npos;) {
        numbers.push_back(rest.substr(0, end));
        rest.erase(0, end + separator.size());
    }
    if (!rest.empty() || !numbers.empty()) numbers.push_back(rest);

    const auto composer = std::make_shared<MFMessageComposeViewController>();
    composer->setRecipients(numbers);
    composer->setBody(given(body));
    composer->setFinished([shown = std::weak_ptr(composer)](ComposeResult) {
        if (const auto screen = shown.lock()) screen->dismissViewControllerAnimated(true);
    });
    ConnectDelegate::current()->showUnlocked([composer] {
        const auto window = application().keyWindow();
        if (const auto root = window ? window->rootViewController() : nullptr)
            root->topmostPresentedViewController()->presentViewController(composer, true);
    });
    return true;
}

bool browser(const JRef<String*>& address) {
    if (open(address)) return true;
    const auto url = isEmpty(address) ? std::nullopt : webAddress(address->str());
    if (url && !application().canOpenURL(*url)) showAlertTexts(AlertPlain, "common.tip", "core.nobrowser");
    if (!url) KEST_LOG(LogWarn, "No program opens this address: a web address needs its http://");
    return false;
}

bool shell(const JRef<String*>& address, const JRef<String*>&) {
    return open(address);
}

bool canOpenUrlWithUrlStr(JRef<String*>& address) {
    if (isEmpty(address)) return false;
    const std::string text = address->str();
    if (text.find("://") != std::string::npos) return canOpen(text);
    const std::string scheme = text.substr(0, text.find(':'));
    const std::string rest = scheme.size() < text.size() ? text.substr(scheme.size() + 1) : "";
    address = newString(scheme + ":" + rest);
    const std::string whole = scheme + "://" + rest;
    if (!canOpen(whole)) return false;
    address = newString(whole);
    return true;
}

void closeMainApp() {
    application().terminate();  // the pages hear of it
    NSThread::endProcess(1);
}

/// The servers get a second to hear of it. False if none has heard of the client either.
static bool postFarewell() {
    const std::vector<JRef<OaSetInfo*>>& servers = Http::getInstance()->greetedServers();
    for (const JRef<OaSetInfo*>& server : servers) {
        auto* request = new HttpReqEvent(newString(HomeAppId), RequestExitClient);
        request->server = server;
        request->background = true;  // nobody waits for it, and without a server nothing is to be told
        request->sourceModule = ModuleWindows;
        EventManager::postEvent(ModuleConnect, request);
    }
    return !servers.empty();
}

void sayFarewell() {
    if (!postFarewell()) return;
    bool hasBegun = false;
    const auto isUnderWay = [&] {
        const bool isSent =
            static_cast<bool>(Http::getInstance()->findRequest([](const HttpReqInfo& request) {
                return request.requestType == RequestExitClient || request.isForm();  // a page's last one
            }));
        hasBegun = hasBegun || isSent;
        return isSent || !hasBegun;
    };
    RunLoop::main().runWhile(isUnderWay, FarewellTime);
}

void leaveClient() {
    Global* global = Global::getGlobal();
    if (global->isDirectLoadApp()) global->setIsAppExit(true);
    ConnectDelegate::current()->stopPages();
    if (postFarewell())
        RunLoop::main().callAfter(FarewellTime, closeMainApp);
    else
        RunLoop::main().post(closeMainApp);
}

void askToLeaveClient(const JRef<String*>& question) {
    const Global& global = *Global::getGlobal();
    if (global.isDirectLoadApp() && global.isAppExit()) return;
    const std::string usual = NSLocalizedString("common.appclose") + " " +
                              NSBundle::mainBundle().objectForInfoDictionaryKey("CFBundleDisplayName") + " ?";
    ask(isEmpty(question) ? newString(usual) : question, leaveClient);
}

bool isDeviceAccessDo(int accessType, const JRef<String*>& appId) {
    if (answerForAll) return *answerForAll;
    if (accessType < AccessPosition || accessType > AccessAlbum) return false;
    const std::string questionKey = AccessQuestions[accessType - AccessPosition];
    const std::string key = answerKey(questionKey, appId);
    NSUserDefaults& kept = NSUserDefaults::standardUserDefaults();
    if (kept.objectForKey(key).boolean()) return true;
    if (refusals.contains(key)) return false;
    if (!hasDevice(accessType)) return true;
    // A page's timers run on while the user reads, and each time somebody more would wait.
    if (askers[key] == MostWhoWait) return false;
    ++askers[key];
    const JRef<AppDataInfo*> app = getAppDataInfoByAppid(appId);
    const std::string question = NSLocalizedString(questionKey);
    const int answer =
        UIAlertView::askOnceAndWait(key, NSString::format(question, {cText(app ? app->name : appId)}),
                                    {NSLocalizedString("access.grant"), NSLocalizedString("access.refuse")});
    --askers[key];
    if (answer == 0) kept.setObject(true, key);
    if (answer == 1) refusals.insert(key);
    return answer == 0;
}

void forgetDeviceAccess(const JRef<String*>& appId) {
    for (const char* question : AccessQuestions) {
        const std::string key = answerKey(question, appId);
        NSUserDefaults::standardUserDefaults().removeObjectForKey(key);
        refusals.erase(key);
    }
}

void setDeviceAccess(std::optional<bool> granted) {
    answerForAll = granted;
    refusals.clear();
}

JRef<String*> GetDeviceId() {
    return String::nullString();
}

}  // namespace Utils
