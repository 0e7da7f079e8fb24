#include <gtest/gtest.h>

#include <QImage>
#include <QUrl>

#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/media/Camera.h"
#include "platform/media/MPMoviePlayer.h"
#include "platform/media/UIImagePickerController.h"
#include "platform/media/machine/MachineMedia.h"
#include "support/SourceFolder.h"
#include "tests/platform/net/socket_server.h"

namespace {

/// Ten frames of one grey, in the plainest of movie formats.
std::string greyMovie(const std::string& path) {
    std::string movie = "YUV4MPEG2 W64 H48 F25:1 Ip A1:1 C420jpeg\n";
    for (int i = 0; i < 10; ++i)
        movie += "FRAME\n" + std::string(64 * 48, '\x60') + std::string(64 * 48 / 2, '\x80');
    NSFileManager::writeFile(path, movie);
    return path;
}

std::string landscapeFilm() {
    return sourcePath("/resources/apps/gallery@lumenwise/pages/media/film/landscape.mp4");
}

TEST(MPMoviePlayer, ShowsTheMovieAndTellsItsEnd) {
    QtLoopHost::install();
    struct : Weakable {
    } observer;
    std::vector<const void*> ended;
    NSNotificationCenter::defaultCenter().addObserver(
        &observer, MPMoviePlayerPlaybackDidFinishNotification,
        [&](const NSNotification& notice) { ended.push_back(notice.object); });
    RunLoop& loop = RunLoop::main();

    const std::string file = greyMovie(NSFileManager::temporaryFolder() + "/kest-grey.y4m");
    MPMoviePlayer player(NSURL::fileURLWithPath(file));
    player.play();
    ASSERT_TRUE(loop.runWhile([&] { return ended.empty(); }, 120));
    EXPECT_EQ(ended, std::vector<const void*>{&player});
    const auto picture = std::dynamic_pointer_cast<UIImageView>(player.view())->image();
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->pixelWidth(), 64);
    EXPECT_NEAR(int(picture->pixelAt(30, 20) & 0xFF), 0x60, 12);
    NSFileManager::removeItem(file);

    ended.clear();
    MPMoviePlayer missing(NSURL::fileURLWithPath(file));
    missing.play();
    EXPECT_TRUE(loop.runWhile([&] { return ended.empty(); }, 120));
    EXPECT_EQ(ended, std::vector<const void*>{&missing});
}

TEST(MPMoviePlayer, ANetworkThatFallsSilentHoldsNobody) {
    QtLoopHost::install();
    RunLoop& loop = RunLoop::main();
    const NSData file = NSFileManager::readFile(landscapeFilm());
    const std::string film(file.view());
    for (const size_t sent : {film.size() / 2, size_t(0)}) {
        SocketServer server([&](const SocketServer::Client& client, const std::string&) {
            if (sent > 0)
                client.send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(film.size()) + "\r\n\r\n" +
                            film.substr(0, sent));
            return true;
        });
        bool hasEnded = false;
        auto player = std::make_unique<MPMoviePlayer>(*NSURL::URLWithString(server.address("/film.mp4")));
        NSNotificationCenter::defaultCenter().addObserver(player.get(),
                                                          MPMoviePlayerPlaybackDidFinishNotification,
                                                          [&](const NSNotification&) { hasEnded = true; });
        player->play();
        const auto picture = std::dynamic_pointer_cast<UIImageView>(player->view());
        EXPECT_EQ(loop.runWhile([&] { return !picture->image(); }, sent > 0 ? 60 : 0.5), sent > 0)
            << "a film begins before it is whole";
        EXPECT_TRUE(player->isPlaying());
        loop.runWhile([] { return true; }, 0.5);  // until all that came has been read
        player->setCurrentPlaybackTime(7);
        player->stop();
        EXPECT_TRUE(loop.runWhile([&] { return !hasEnded; }, 60));
        EXPECT_FALSE(player->hasFailed());
        player.reset();
    }
}

TEST(MPMoviePlayer, AFilmWaitsWhileTheClientIsAside) {
    QtLoopHost::install();
    MPMoviePlayerViewController screen(NSURL::fileURLWithPath(landscapeFilm()));
    screen.view();
    screen.viewDidAppear(false);
    EXPECT_TRUE(screen.moviePlayer().isPlaying());
    NSNotificationCenter::defaultCenter().postNotificationName(UIApplicationDidEnterBackgroundNotification);
    EXPECT_FALSE(screen.moviePlayer().isPlaying());
}

TEST(MPMoviePlayer, AFilmTakenUprightStandsUpright) {
    QtLoopHost::install();
    const NSData file = NSFileManager::readFile(landscapeFilm());
    std::string film(file.view());
    // How a phone notes "turn it by a quarter, with the clock".
    const uint32_t turned[] = {0, 0x10000, 0, 0xFFFF0000, 0, 0, 0, 0, 0x40000000};
    for (size_t i = 0; i < 36; ++i)
        film.at(film.find("tkhd") + 44 + i) = char(turned[i / 4] >> (24 - i % 4 * 8));
    const std::string path = NSFileManager::temporaryFolder() + "/kest-直立.mp4";
    NSFileManager::writeFile(path, film);

    std::atomic<int> timesAsked = 0;
    const SocketServer server([&](const SocketServer::Client& client, const std::string& request) {
        if (++timesAsked == 1 || !request.starts_with("GET /once")) client.answer(film);
        return true;
    });
    const auto firstPicture = [](const NSURL& source) {
        MPMoviePlayer player(source);
        player.play();
        const auto view = std::dynamic_pointer_cast<UIImageView>(player.view());
        EXPECT_TRUE(RunLoop::main().runWhile([&] { return !view->image(); }, 60));
        return view->image();
    };
    EXPECT_TRUE(firstPicture(*NSURL::URLWithString(server.address("/once.mp4")))) << "lying, but it plays";
    const auto before = firstPicture(NSURL::fileURLWithPath(landscapeFilm()));
    for (const NSURL& source :
         {NSURL::fileURLWithPath(path), *NSURL::URLWithString(server.address("/film.mp4"))}) {
        const auto after = firstPicture(source);
        ASSERT_TRUE(before && after);
        EXPECT_EQ(after->pixelWidth(), before->pixelHeight());
        EXPECT_EQ(after->pixelHeight(), before->pixelWidth());
        const auto blue = [](const UIImage& image, int x, int y) { return int(image.pixelAt(x, y) & 0xFF); };
        EXPECT_NEAR(blue(*after, 210, 30), blue(*before, 30, 30), 12) << "the sky";
        EXPECT_NEAR(blue(*after, 30, 30), blue(*before, 30, 210), 12) << "the meadow";
    }
    NSFileManager::removeItem(path);
}

// As an alarm is, until somebody stops it.
TEST(Playback, IsRepeatedWithoutEnd) {
    QtLoopHost::install();
    const std::string file = greyMovie(NSFileManager::temporaryFolder() + "/kest-repeated.y4m");
    int frames = 0, ends = 0;
    const auto playback = MachineMedia::shared()->openPlayback(
        QUrl::fromLocalFile(QString::fromStdString(file)),
        {.audible = false, .onFrame = [&](const QImage&) { ++frames; }, .onEnd = [&](bool) { ++ends; }});
    const auto plays = [&](int enough) {
        return RunLoop::main().runWhile([&, wanted = frames + enough] { return frames < wanted; }, 60);
    };
    playback->setLoops(true);
    playback->play();
    EXPECT_TRUE(plays(25)) << "it has ten";
    EXPECT_TRUE(playback->isPlaying());
    EXPECT_EQ(ends, 0);
    playback->setLoops(false);
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return ends == 0; }, 60));
    NSFileManager::removeItem(file);
}

struct Picker : testing::Test {
    std::shared_ptr<UIImagePickerController> picker = std::make_shared<UIImagePickerController>();
    std::vector<std::optional<PickedMedia>> picked;
    Picker() {
        picker->setFinished([this](const auto& media) { picked.push_back(media); });
    }
    ~Picker() override {
        Camera::setTestPicture(nullptr);
        Camera::setMissing(false);
    }
    void press(const std::string& title) {
        for (const auto& panel : picker->view()->subviews())
            for (const auto& view : panel->subviews())
                if (const auto button = std::dynamic_pointer_cast<UIButton>(view))
                    if (button->currentTitle() == title)
                        button->sendActionsForControlEvents(UIControlEventTouchUpInside);
        RunLoop::main().runUntilIdle();
    }
};

TEST_F(Picker, TakesPicturesAndMoviesWithTheCamera) {
    const uint32_t pixels[] = {0xFFFF0000, 0xFFFF0000};
    Camera::setTestPicture(UIImage::imageWithPixels(pixels, 2, 1));
    picker->setSourceType(UIImagePickerControllerSourceTypeCamera);
    picker->view();
    picker->viewDidAppear(false);
    press(NSLocalizedString("media.shoot"));
    ASSERT_EQ(picked.size(), 1u);
    ASSERT_TRUE(picked[0] && picked[0]->image);
    EXPECT_EQ(picked[0]->image->pixelWidth(), 2);

    picker = std::make_shared<UIImagePickerController>();
    picker->setFinished([this](const auto& media) { picked.push_back(media); });
    picker->setSourceType(UIImagePickerControllerSourceTypeCamera);
    picker->setMediaTypes({kUTTypeMovie});
    picker->view();
    picker->viewDidAppear(false);
    press(NSLocalizedString("media.record"));
    EXPECT_EQ(picked.size(), 1u);
    press(NSLocalizedString("media.stop"));
    ASSERT_EQ(picked.size(), 2u);
    ASSERT_TRUE(picked[1]);
    EXPECT_TRUE(NSFileManager::removeItem(picked[1]->path));
}

TEST_F(Picker, AFilmGoesWithThePageThatHasClosedDuringIt) {
    const auto isThere = [] {
        const auto files = NSFileManager::contentsOfFolder(NSFileManager::temporaryFolder());
        return std::ranges::any_of(files.value(),
                                   [](const auto& name) { return name.starts_with("unfinished_movie"); });
    };
    const uint32_t pixel[] = {0xFFFF0000};
    Camera::setTestPicture(UIImage::imageWithPixels(pixel, 1, 1));
    picker->setSourceType(UIImagePickerControllerSourceTypeCamera);
    picker->setMediaTypes({kUTTypeMovie});
    picker->view();
    picker->viewDidAppear(false);
    press(NSLocalizedString("media.record"));
    EXPECT_TRUE(isThere());
    picker.reset();
    EXPECT_FALSE(isThere());
}

TEST_F(Picker, AMissingCameraIsTold) {
    Camera::setMissing(true);
    EXPECT_FALSE(UIImagePickerController::isSourceTypeAvailable(UIImagePickerControllerSourceTypeCamera));
}

}  // namespace
