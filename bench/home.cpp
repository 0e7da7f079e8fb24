// The phone's home screen with many installed apps, each with a logo of its own.
//   open_ms          from the tap on "Enter" to the first frame
//   scroll_frame_ms  one frame while the list scrolls
// Each time is the middle one of several.
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "Classes/common/RowListView.h"
#include "driver/ClientDriver.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/screens/UINavigationController.h"
#include "platform/views/Display.h"
#include "view/screens/Screens.h"
#include "view/screens/kestViewController.h"

namespace {

constexpr int Runs = 7;
constexpr int ScrolledFrames = 300;
constexpr CGFloat PointsAFrame = 40;

void installApps(int count) {
    for (int i = 0; i < count; ++i) {
        const std::string number = std::to_string(i), id = "app" + number + "@bench";
        const std::string folder = Utils::rootPath() + "/apps/" + id;
        NSFileManager::createFolder(folder);
        NSFileManager::writeFile(
            folder + "/config.xml",
            "<config><appid>" + id + "</appid><appname>App number " + number +
                "</appname><version>1.0</version><date>2024-06-01</date>"
                "<homepage src=\"res:index.xhtml\"/><icon logo=\"res:icon.png\"/></config>");
        const auto logo = UIImage::imageWithColor(UIColor(i % 10 / 10.0, 0.5, 0.8), {120, 120});
        NSFileManager::writeFile(folder + "/icon.png", logo->pngData().view());
    }
}

/// The middle time of the work with the frame that follows it.
double milliseconds(
    int times, const std::function<void(int)>& work, const std::function<void()>& before = [] {}) {
    std::vector<double> all;
    for (int i = 0; i < times; ++i) {
        before();
        const auto start = std::chrono::steady_clock::now();
        work(i);
        Display::main().drawIfNeeded();
        all.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(all);
    return all[all.size() / 2];
}

UITableView* tableIn(UIView& view) {
    if (const auto* list = dynamic_cast<RowListView*>(&view)) return &list->table();
    for (const auto& subview : view.subviews())
        if (UITableView* table = subview->isHidden() ? nullptr : tableIn(*subview)) return table;
    return nullptr;
}

void measure(const LaunchArguments& arguments, int apps) {
    const ClientDriver client(arguments);
    installApps(apps);
    UINavigationController& screens = *kestViewController::getInstance()->navigationController();
    const auto start = screens.topViewController();
    const double open = milliseconds(
        Runs, [&](int) { screens.pushViewController(Screens::make(ScreenId::Home), false); },
        [&] { screens.popToViewController(start, false); });
    UITableView& table = *tableIn(*screens.topViewController()->view());
    const double scroll = milliseconds(ScrolledFrames, [&](int frame) {
        table.setContentOffset({0, frame * PointsAFrame});
    });
    std::printf("{\"apps\":%d,\"open_ms\":%.2f,\"scroll_frame_ms\":%.2f}\n", apps, open, scroll);
}

}  // namespace

int main(int argc, char** argv) {
    LaunchArguments arguments;
    arguments.documents = std::filesystem::temp_directory_path() / ("kest-bench-" + std::to_string(getpid()));
    measure(arguments, argc > 1 ? std::atoi(argv[1]) : 500);
    std::filesystem::remove_all(arguments.documents);
}
