// The client in a window of its own.
#include <cstdio>

#include "Classes/app/LaunchArguments.h"
#include "Classes/app/kestAppDelegate.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/notices/Notifications.h"
#include "platform/notices/UIAccelerometer.h"
#include "platform/services/SingleInstance.h"
#include "platform/views/DeviceWindow.h"

int main(int argc, char** argv) {
    std::string error;
    const auto arguments = LaunchArguments::parse(argc, argv, error);
    if (!arguments) {
        std::fprintf(stderr, "%s\n%s", error.c_str(), LaunchArguments::help());
        return error.empty() ? 0 : 2;
    }
    QtLoopHost& loop = QtLoopHost::install();
    NSFileManager::setDocumentsFolder(arguments->documents);
    SingleInstance instance(NSFileManager::documentsFolder());
    if (!instance.isFirst()) {
        if (instance.tellFirst(arguments->url ? arguments->url->absoluteString() : "")) return 0;
        std::fprintf(stderr, "Another client uses these files and doesn't answer.\n");
        return 1;
    }
    arguments->apply();

    const std::string title = NSLocalizedString("core.windowtitle");
    DeviceWindow window(title);
    arguments->zoom > 0 ? window.setZoom(arguments->zoom) : window.fitZoom();
    window.setOnShake([] { UIAccelerometer::sharedAccelerometer().shake(); });
    Notifications::shared().setOnBadge([&](int number) {
        window.setTitle(number > 0 ? title + " (" + std::to_string(number) + ")" : title);
    });
    window.setOnClose([&loop] {
        UIApplication::sharedApplication().terminate();
        loop.quit();
    });

    UIApplication& application = UIApplication::sharedApplication();
    application.setDelegate(std::make_shared<kestAppDelegate>());
    application.launch({{}, arguments->url});
    window.show();
    instance.setOnStart([&](const std::string& address) {
        window.show();
        if (const auto url = NSURL::URLWithString(address)) application.delegate()->openURL(*url, "");
    });
    if (arguments->documents.empty()) SingleInstance::handleScheme("kest", title);
    return loop.exec();
}
