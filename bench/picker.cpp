// Opens the album's picker on a folder of 2,000 photos of 12 megapixels (or as many as the argument says).
//   open_ms              from the call to the first frame
//   first_screen_ms      until all thumbnails in sight are there
//   longest_frame_ms     the longest that a frame took while scrolling to the end
//   memory_growth_mb     how far the client's memory has grown through all of it
#include <cstdio>

#include "MemoryGrowth.h"
#include "PhotoBench.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/PhotoAlbum.h"
#include "platform/media/PhotoGrid.h"
#include "platform/media/UIImagePickerController.h"

int main(int argc, char** argv) {
    const int count = argc > 1 ? std::atoi(argv[1]) : 2000;
    std::string folder = NSFileManager::temporaryFolder() + "/kest-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    NSFileManager::setDocumentsFolder(folder);
    PhotoAlbum::setFolder(folder);
    const auto window = openWindow();
    fillWithPhotos(folder, count);

    const MemoryGrowth memoryGrowth;
    const auto picker = std::make_shared<UIImagePickerController>();
    const double open = millisecondsOf([&] {
        window->addSubview(picker->view());
        Display::main().drawIfNeeded();
    });
    const double thumbnails = millisecondsOf([] { RunLoop::main().settle(60); });

    const auto grid = std::dynamic_pointer_cast<PhotoGrid>(picker->view()->subviewAt(0)->subviewAt(0));
    double longestFrame = 0;
    for (double y = 0; grid && y < grid->contentSize().height; y += 100) {
        const double frame = millisecondsOf([&] {
            grid->setContentOffset({0, y});
            RunLoop::main().runTurn();
            Display::main().drawIfNeeded();
        });
        longestFrame = std::max(longestFrame, frame);
    }
    RunLoop::main().settle(60);
    NSFileManager::removeItem(folder);

    std::printf(
        "{\"photos\":%d,\"open_ms\":%.1f,\"first_screen_ms\":%.0f,\"longest_frame_ms\":%.1f,"
        "\"memory_growth_mb\":%.1f}\n",
        count, open, open + thumbnails, longestFrame, memoryGrowth.megabytes());
    return grid ? 0 : 1;
}
