#include "platform/net/ImageLoader.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <fstream>

#include "platform/controls/UIImageView.h"
#include "platform/device/DeviceRecord.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/Reachability.h"
#include "tests/platform/net/socket_server.h"

namespace {

struct ImageLoaderTest : testing::Test {
    std::atomic<int> requests{0};
    std::string served;
    SocketServer server{[this](const SocketServer::Client& client, const std::string& wire) {
        ++requests;
        const uint32_t pixels[] = {0xFF0000FF, 0xFF0000FF, 0xFF0000FF};
        if (wire.starts_with("GET /missing"))
            client.answer("gone", "", 404);
        else if (wire.starts_with("GET /broken"))
            client.answer("no picture");
        else if (wire.starts_with("GET /served"))
            client.answer(served);
        else
            client.answer(std::string(UIImage::imageWithPixels(pixels, 3, 1)->pngData().view()));
        return true;
    }};
    ImageLoaderTest() {
        NSFileManager::setDocumentsFolder(NSFileManager::temporaryFolder() + "/kest-pictures");
        ImageLoader::clearMemory();
        ImageLoader::clearDisk();
    }
    ~ImageLoaderTest() override { NSFileManager::removeItem(NSFileManager::documentsFolder()); }
    /// Widths of the pictures that came; 0 for none.
    std::vector<int> widths;
    void load(const std::string& address, int options = ImageLoaderDefault) {
        ImageLoader::load(address, options, nullptr, [this](const std::shared_ptr<UIImage>& image) {
            widths.push_back(image ? image->pixelWidth() : 0);
        });
    }
    void settle() { ASSERT_TRUE(RunLoop::main().settle(120)); }
};

TEST_F(ImageLoaderTest, LoadsEachPictureOnceAndAlwaysAnswers) {
    load(server.address("/a"));
    load(server.address("/a"));
    load(server.address("/missing"));
    load(server.address("/broken"));
    load("http://not an address");
    settle();
    std::sort(widths.begin(), widths.end());
    EXPECT_EQ(widths, (std::vector<int>{0, 0, 0, 3, 3}));
    EXPECT_EQ(requests, 3);

    load(server.address("/a"));
    settle();
    EXPECT_EQ(requests, 3) << "it is in memory";
    ImageLoader::clearMemory();
    load(server.address("/a"));
    settle();
    EXPECT_EQ(requests, 3) << "it is on disk";
    load(server.address("/b"), ImageLoaderCacheMemoryOnly);
    settle();
    ImageLoader::clearMemory();
    load(server.address("/b"), ImageLoaderCacheMemoryOnly);
    settle();
    EXPECT_EQ(requests, 5);
    load("directurl:" + server.address("/a"));
    settle();
    EXPECT_EQ(requests, 6);
    for (int time = 0; time < 2; ++time) {
        ImageLoader::clearMemory();
        load("directurl:" + server.address("/a"), ImageLoaderCacheDirect);
        settle();
    }
    EXPECT_EQ(requests, 7) << "where it is wished it is kept too";
    EXPECT_EQ(std::count(widths.begin(), widths.end(), 3), 9);
}

// A server sends half of a file that somebody still copies there.
TEST_F(ImageLoaderTest, AsksAgainForWhatCameHalf) {
    const std::vector<uint32_t> pixels(100 * 100, 0xFF0000FF);
    const auto picture = UIImage::imageWithPixels(pixels.data(), 100, 100);
    for (const NSData& whole : {picture->pngData(), picture->jpegData(1)}) {
        const size_t size = whole.length();
        for (const size_t sent : {size / 2, size - 12, size, size}) {
            served = whole.view().substr(0, sent);
            ImageLoader::clearMemory();
            load(server.address("/served" + std::to_string(size)));
            settle();
        }
    }
    EXPECT_EQ(requests, 6) << "each of the two is kept when it is whole";
}

// The user, or an app at each login, clears the caches while pages show pictures.
TEST_F(ImageLoaderTest, APictureOutlivesItsFile) {
    served = UIImage::imageWithColor(UIColor::redColor(), {400, 300})->pngData().view();
    std::vector<std::shared_ptr<UIImage>> shown;
    for (int time = 0; time < 2; ++time) {
        ImageLoader::clearMemory();
        ImageLoader::load(server.address("/served"), ImageLoaderDefault, nullptr,
                          [&shown](const std::shared_ptr<UIImage>& image) { shown.push_back(image); });
        settle();
    }
    EXPECT_EQ(requests, 1) << "the second one is read from the disk";
    ImageLoader::clearDisk();
    for (const auto& image : shown) {
        const auto drawn = image->imageByScalingToSize({40, 30}, 1);
        EXPECT_TRUE(drawn && drawn->pixelAt(20, 15) == 0xFFFF0000);
    }
}

// A page may show a new one every few seconds for weeks.
TEST_F(ImageLoaderTest, KeepsOnlyTheNewestOnTheDisk) {
    const std::string folder = NSFileManager::documentsFolder() + "/.cache/images";
    NSFileManager::createFolder(folder);
    for (const auto& [name, hours] : {std::pair("old", 3), {"newer", 2}, {"new", 1}}) {
        const std::filesystem::path file = folder + "/" + name;
        std::ofstream(file).put('x');
        std::filesystem::resize_file(file, 90 << 20);
        std::filesystem::last_write_time(
            file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(hours));
    }
    ImageLoader::cleanDisk();
    EXPECT_EQ(NSFileManager::contentsOfFolder(folder).value(), (std::vector<std::string>{"new", "newer"}));
}

TEST_F(ImageLoaderTest, AViewShowsWhatItWasAskedForLast) {
    const auto view = std::make_shared<UIImageView>();
    ImageLoader::setImageWithURL(view, server.address("/missing"));
    ImageLoader::setImageWithURL(view, server.address("/a"));
    settle();
    ASSERT_TRUE(view->image());
    EXPECT_EQ(view->image()->pixelWidth(), 3);
}

TEST_F(ImageLoaderTest, FetchesAFewAtATimeTheLatestFirstAndOnlyWhatIsStillToBeShown) {
    std::vector<std::string> fetched;
    ImageLoader::setFetch([&](const std::string& address, const std::string&, const std::string&) {
        fetched.push_back(address);
        return true;
    });
    const auto own = std::make_shared<UIImageView>();
    ImageLoader::setImageWithURL(own, "");  // has its picture already
    std::vector<std::shared_ptr<UIImageView>> views;
    const auto show = [&views](size_t count) {
        while (views.size() < count) {
            views.push_back(std::make_shared<UIImageView>());
            ImageLoader::setImageWithURL(views.back(), "http://h/" + std::to_string(views.size() - 1));
        }
    };
    show(7);
    EXPECT_EQ(fetched.size(), 4);
    RunLoop::main().runUntilIdle();
    show(9);  // the user has scrolled on
    RunLoop::main().runUntilIdle();
    ImageLoader::hurry(*views[6]);  // and back
    views[4] = nullptr;             // its page has closed
    const NSData picture = UIImage::imageWithColor(UIColor::blueColor(), {30, 20})->pngData();
    for (size_t i = 0; i < fetched.size(); ++i)
        ImageLoader::completeImageFetch(std::string(fetched[i]), i == 1 ? NSData() : picture);
    settle();
    ImageLoader::setFetch(nullptr);
    std::string order;
    for (const std::string& address : fetched) order += address.back();
    EXPECT_EQ(order, "01236785");
    for (const size_t i : {0, 2, 3, 5, 6, 7, 8}) EXPECT_TRUE(views[i]->image()) << i;
    EXPECT_FALSE(views[1]->image());
}

// On a weak network large photos take minutes.
TEST_F(ImageLoaderTest, PicturesOfAPageThatWasLeftHoldUpNoOthers) {
    struct PageView : UIImageView {
        bool isLeft = false;
        bool isAwaited() const override { return !isLeft; }
    };
    std::vector<std::string> fetched;
    ImageLoader::setFetch([&](const std::string& address, const std::string&, const std::string&) {
        fetched.push_back(address);
        return true;
    });
    RunLoop::main().useManualClock();
    std::vector<std::shared_ptr<PageView>> views;
    const auto open = [&views](const std::string& page) {
        for (int i = 0; i < 6; ++i) {
            views.push_back(std::make_shared<PageView>());
            ImageLoader::setImageWithURL(views.back(), "http://" + page + "/" + std::to_string(i));
        }
    };
    const auto leave = [&views] {
        for (const auto& view : views) view->isLeft = true;
    };
    open("covered");
    leave();
    open("closed");
    EXPECT_EQ(fetched.size(), 6) << "the next page finds room, too";
    open("seen");
    EXPECT_EQ(fetched.size(), 6);
    for (int i = 0; i < 12; ++i) views[i]->isLeft = true;  // only now, as pages slide
    views.erase(views.begin() + 6, views.begin() + 12);
    RunLoop::main().step(1);
    EXPECT_EQ(fetched.back(), "http://seen/0");
    for (int i = 0; i < 100; ++i) {
        leave();
        open(std::to_string(i));
    }
    EXPECT_EQ(fetched.size(), 8) << "however many pages are opened";

    leave();
    for (size_t i = 0; i < fetched.size(); ++i)
        ImageLoader::completeImageFetch(std::string(fetched[i]), NSData());
    settle();
    ImageLoader::setFetch(nullptr);
    EXPECT_EQ(fetched.size(), 6 + 2 + 6 + 600) << "covered pages get theirs, closed ones don't";
}

TEST(Reachability, TellsEachChangeOfTheNetwork) {
    RunLoop& loop = RunLoop::main();
    loop.useManualClock();
    DeviceRecord::current().network = DeviceNetwork::WiFi;
    Reachability reachability;
    std::vector<int> seen;
    reachability.startNotifier([&](NetworkStatus status) { seen.push_back(status); });
    loop.step(5);
    for (const DeviceNetwork network : {DeviceNetwork::None, DeviceNetwork::Other, DeviceNetwork::Other}) {
        DeviceRecord::current().network = network;
        loop.step(5);
    }
    reachability.stopNotifier();
    DeviceRecord::current().network = DeviceNetwork::Machine;
    loop.step(5);
    EXPECT_EQ(seen, (std::vector<int>{NotReachable, ReachableViaWWAN}));
}

}  // namespace
