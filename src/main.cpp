// The client in a window of its own.
#include <unistd.h>

#include <cstdio>

#include "Classes/app/LaunchArguments.h"
#include "Classes/app/kestAppDelegate.h"
#include "os/utils/Paths.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/dialogs/DesktopMessage.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/notices/Notifications.h"
#include "platform/notices/UIAccelerometer.h"
#include "platform/services/SingleInstance.h"
#include "platform/views/DeviceWindow.h"

static bool canWriteIn(const std::string& folder) {
    return NSFileManager::createFolder(folder) && access(folder.c_str(), W_OK | X_OK) == 0;
}

/// In the terminal, or in a box for who has started the client by its icon.
static int refuse(const std::string& reason) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    if (!isatty(STDERR_FILENO)) showDesktopMessage(NSLocalizedString("core.windowtitle"), reason);
    return 1;
}

int main(int argc, char** argv) {
    std::string error;
    const auto arguments = LaunchArguments::parse(argc, argv, error);
    if (!arguments) {
        std::fputs(LaunchArguments::help(), error.empty() ? stdout : stderr);
        return error.empty() ? 0 : refuse(error);
    }
    NSFileManager::setDocumentsFolder(arguments->documents);
    if (!canWriteIn(NSFileManager::documentsFolder()) || !canWriteIn(Utils::rootPath()))
        return refuse(
            NSString::format(NSLocalizedString("core.notwritable"), {NSFileManager::documentsFolder()}));
    QtLoopHost& loop = QtLoopHost::install();
    SingleInstance instance(NSFileManager::documentsFolder());
    if (!instance.isFirst()) {
        if (instance.isFirstElsewhere()) return refuse(NSLocalizedString("core.othersession"));
        if (!instance.tellFirst(arguments->url ? arguments->url->absoluteString() : ""))
            return refuse(NSLocalizedString("core.otherclient"));
        std::fputs("The client is open already: close it first for changes and options to count.\n", stderr);
        return 0;
    }
    arguments->apply();

    const std::string title = NSLocalizedString("core.windowtitle");
    const NSBundle& bundle = NSBundle::mainBundle();
    const std::string icon = bundle.pathForResource("kestclient@2x", "png")
                                 .value_or(bundle.pathForResource("kestclient", "png").value_or(""));
    DeviceWindow window(title);
    window.setIcon(icon);
    window.setOnShake([] { UIAccelerometer::sharedAccelerometer().shake(); });
    Notifications::shared().setOnBadge([&](int number) {
        window.setTitle(number > 0 ? title + " (" + std::to_string(number) + ")" : title);
    });
    const auto delegate = std::make_shared<kestAppDelegate>();
    // Also from inside a script that waits for long work: there is nothing to go back to.
    const auto leave = [&instance, &delegate] {
        instance.stopListening();
        delegate->saysFarewell = true;
        UIApplication::sharedApplication().terminate();
        NSThread::endProcess(0);
    };
    window.setOnClose(leave);
    loop.setOnAskedToEnd(leave);

    UIApplication& application = UIApplication::sharedApplication();
    application.setDelegate(delegate);
    application.launch({{}, arguments->url});
    // Only now a tablet lies as its first screen wants it.
    arguments->zoom > 0 ? window.setZoom(arguments->zoom) : window.fitZoom();
    window.show();
    instance.setOnStart([&](const std::string& address) {
        window.show();
        if (const auto url = NSURL::URLWithString(address)) application.delegate()->openURL(*url, "");
    });
    if (arguments->documents.empty()) SingleInstance::handleScheme("kest", title, icon, arguments->lasting);
    return loop.exec();
}
