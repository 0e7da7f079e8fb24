// Opens an <album> of 200 photos of 12 megapixels (or as many as the argument says) and scrolls through it.
// "bench/run album 200 img" does the same with <img> elements in rows.
//   first_photo_ms     from the markup to the frame that shows the first photo
//   longest_frame_ms   the longest that a frame took while scrolling to the end
//   memory_growth_mb   how far the client's memory has grown through all of it
#include <cstdio>

#include "MemoryGrowth.h"
#include "PhotoBench.h"
#include "html/view/core/View.h"
#include "os/utils/Paths.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"

int main(int argc, char** argv) {
    const int count = argc > 1 ? std::atoi(argv[1]) : 200;
    std::string folder = NSFileManager::temporaryFolder() + "/kest-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    NSFileManager::setDocumentsFolder(folder);
    const auto window = openWindow();
    const std::string photos = Utils::rootPath() + "/data/tmp";
    NSFileManager::createFolder(photos);
    fillWithPhotos(photos, count);
    const bool inRows = argc > 2 && std::string_view(argv[2]) == "img";
    const std::string tag = inRows ? "div" : "album";
    std::string markup =
        "<html><head><title show='false'/></head><body style='padding:0'><" + tag + " id='a'>";
    for (int i = 0; i < count; ++i) {
        const std::string file = photos + "/" + std::to_string(i) + ".jpg";
        markup += inRows ? "<div><img style='width:100;height:75' src='" + file + "'/>Photo</div>"
                         : "<photo caption='Photo' icon='" + file + "'/>";
    }

    const MemoryGrowth memoryGrowth;
    const JRef<HtmlPage*> page = new HtmlPage();
    bool isShown = false;
    const double first = millisecondsOf([&] {
        page->loadFromXhtml(newString(markup + "</" + tag + "></body></html>"), true);
        show(*window, *page);
        const auto corner = [&] { return Display::main().picture()->pixelAt(10, 40); };
        isShown = RunLoop::main().runWhile(
            [&, empty = corner()] {
                Display::main().drawIfNeeded();
                return corner() == empty;
            },
            60);
    });

    PointExt place;
    UIView* above = page->getElementById(newString("a"))->getSuperViewAndLocation(place).get();
    while (above && !dynamic_cast<UIScrollView*>(above)) above = above->superview();
    auto* scroller = static_cast<UIScrollView*>(above);
    double longestFrame = 0;
    for (double y = 0; scroller && y < scroller->contentSize().height; y += 200) {
        const double frame = millisecondsOf([&] {
            scroller->setContentOffset({0, y});
            Display::main().drawIfNeeded();
        });
        longestFrame = std::max(longestFrame, frame);
        RunLoop::main().settle(60);
    }
    NSFileManager::removeItem(folder);

    std::printf(
        "{\"photos\":%d,\"first_photo_ms\":%.0f,\"longest_frame_ms\":%.1f,\"memory_growth_mb\":%.1f}\n",
        count, first, longestFrame, memoryGrowth.megabytes());
    return isShown && scroller ? 0 : 1;
}
