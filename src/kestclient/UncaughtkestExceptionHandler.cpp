#include "kestclient/UncaughtkestExceptionHandler.h"

#include <fcntl.h>
#include <unistd.h>

#include <cmath>
#include <csignal>

#include "conn/Reports.h"
#include "platform/device/FaultHooks.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"
#include "platform/net/Reachability.h"

namespace {

constexpr size_t MostFrames = 128;

std::string storageFile(const char* name) {
    return NSFileManager::documentsFolder() + "/Vantro/" + name;
}

/// The bare facts of a crash. Written first, with nothing but system calls, as the crash may have left no
/// more than that in working order; known from the start for the same reason.
std::string factsPath;

void writeFacts(const FaultReport& fault) {
    const int file = open(factsPath.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file < 0) return;
    const auto line = [file](const std::string& text) {
        if (write(file, text.data(), text.size()) < 0 || write(file, "\n", 1) < 0) return;
    };
    line(fault.name);
    line(fault.reason);
    for (const std::string& frame : fault.callStack) line(frame);
    close(file);
}

std::string settingsText() {
    PropertyList settings = PropertyList::readDictionary(storageFile("data/sys/kestsetting.plist"));
    if (!settings) {
        const auto shipped = NSBundle::mainBundle().pathForResource("kestsetting", "plist");
        if (shipped) settings = PropertyList::readDictionary(*shipped);
    }
    return settings ? Utils::withoutSecrets(settings).toXml() : "(null)";
}

/// The report that people read.
std::string reportText(const FaultReport& fault, NSDate time) {
    std::string text;
    const auto line = [&text](const std::string& content) { text += content + "\r\n"; };
    const auto marker = [&line](const std::string& title) {
        line("");
        line("==========  crash log  " + title + " =============");
    };
    const UIDevice& device = UIDevice::currentDevice();
    const DeviceRecord& record = DeviceRecord::current();
    const CGSize screen = UIScreen::mainScreen().bounds().size;
    const double scale = UIScreen::mainScreen().scale();
    const std::string identity = device.uniqueGlobalDeviceIdentifier();
    const auto languages = record.preferredLanguages();

    marker("start");
    marker("system info start");
    line("crachTime: " + NSDateFormatter("yyyy-MM-dd HH:mm:ss").stringFromDate(time));
    line("platform: " + device.systemName());
    line("deviceName: " + device.model());
    line("osVersion: " + device.systemVersion());
    line("resolution: " + std::to_string(std::lround(screen.width * scale)) + "x" +
         std::to_string(std::lround(screen.height * scale)));
    line("language: " + (languages.empty() ? std::string() : languages.front()));
    line("mobileCountryCode / mobileNetworkCode: " + record.mobileCountryCode + " / " +
         record.mobileNetworkCode);
    line("Vantro Version: " + NSBundle::mainBundle().objectForInfoDictionaryKey("CFBundleVersion"));
    line(std::string("netWork: ") + (Reachability::currentStatus() == ReachableViaWiFi ? "WIFI" : "2G/3G"));
    line("esn: " + identity.substr(0, 20));
    line("imsi: " + identity.substr(std::min<size_t>(12, identity.size()), 20));
    marker("system info end");
    marker("setting info start");
    line("setting info: " + settingsText());
    marker("setting info end");
    marker("content start");
    line("CRASH: " + fault.name + (fault.reason.empty() ? "" : ": " + fault.reason));
    std::string frames;
    for (size_t i = 0; i < fault.callStack.size() && i < MostFrames; i++)
        frames += "\r\n" + fault.callStack[i];
    line("Stack Trace: " + frames);
    marker("content end");
    marker("end");
    return text;
}

bool appendReport(const FaultReport& fault, NSDate time) {
    const JRef<String*> report = Utils::getErrorlog(0, newString(reportText(fault, time)));
    return report && NSFileManager::appendToFile(storageFile("sys_crash_log.txt"), report->str());
}

}  // namespace

void UncaughtkestExceptionHandler::registerHandler() {
    factsPath = storageFile("sys_crash_facts.txt");
    // A server that hangs up is no crash, nor a file that may not grow: the call fails.
    for (const int signal : {SIGPIPE, SIGXFSZ}) std::signal(signal, SIG_IGN);
    InstallkestUncaughtkestExceptionHandler(
        {SIGABRT, SIGILL, SIGSEGV, SIGFPE, SIGBUS},
        [](const FaultReport& fault) {
            if (fault.signal == 0) writeFacts(fault);  // those of a signal are there already
            if (appendReport(fault, NSDate::date())) unlink(factsPath.c_str());
        },
        factsPath);
}

void UncaughtkestExceptionHandler::finishLastReport() {
    const auto time = NSFileManager::modificationDate(factsPath);
    if (!time) return;
    const std::string facts(NSFileManager::readFile(factsPath).view());
    FaultReport fault;
    size_t begin = 0;
    for (int number = 0; begin < facts.size(); number++) {
        const size_t end = std::min(facts.find('\n', begin), facts.size());
        const std::string line = facts.substr(begin, end - begin);
        if (number == 0) fault.name = line;
        if (number == 1) fault.reason = line;
        if (number > 1) fault.callStack.push_back(line);
        begin = end + 1;
    }
    if (appendReport(fault, *time)) NSFileManager::removeItem(factsPath);
}
