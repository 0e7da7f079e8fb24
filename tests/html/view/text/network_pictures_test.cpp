#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/ImageLoader.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

/// The server has a "logo.png" of 30 x 20.
class NetworkPictures : public RunningClient {
  protected:
    const std::string site = root() + "-site";
    standin::StandInServer server{site};

    NetworkPictures() {
        NSFileManager::createFolder(site + "/pages");
        const auto picture = UIImage::imageWithColor(UIColor::blueColor(), {30, 20});
        NSFileManager::writeFile(site + "/pages/logo.png", picture->pngData().view());
    }
    ~NetworkPictures() override { NSFileManager::removeItem(site); }
    void settle() { command(R"({"do":"settle","ms":120000})"); }
    void show(const std::string& page) {
        LaunchArguments options;
        options.server = server.address();
        install("notes@acme", {{"index", page}});
        ImageLoader::clearMemory();
        start(options);
        open("notes@acme", "index");
        settle();
    }
};

TEST_F(NetworkPictures, ComeThroughTheServerThatPagesComeFrom) {
    show(
        "<body><img id=\"logo\" src=\"http://intranet.acme/logo.png\"/>"
        "<img id=\"lost\" src=\"http://intranet.acme/lost.png\"/></body>");
    const auto widthOf = [](const char* id) {
        const JRef<HtmlPage*> page = WinManagerModule::instance()->getActivePage();
        return page->getElementById(newString(id))->rect.width;
    };
    EXPECT_EQ(widthOf("logo"), 30);
    EXPECT_EQ(widthOf("lost"), 0);
    int asked = 0;
    for (const auto& request : server.requests("URLREQ")) asked += request.field("url").ends_with(".png");
    EXPECT_EQ(asked, 2);

    // One that is on its way when the page shows another comes too late.
    NSFileManager::writeFile(root() + "/apps/notes@acme/own.png",
                             UIImage::imageWithColor(UIColor::redColor(), {10, 10})->pngData().view());
    script(
        "var lost = document.getElementById('lost'); lost.src = 'http://intranet.acme/logo.png?late';"
        "lost.src = 'res:own.png'");
    settle();
    EXPECT_EQ(widthOf("lost"), 10);
}

// Without their heights the page would be short for a moment, and the reader at its top.
TEST_F(NetworkPictures, AreThereAtOnceWhenAPageWritesThemAnew) {
    show("<body><div id=\"news\"/></body>");
    const std::string draw =
        "document.getElementById('news').innerHTML = "
        "'<img src=\"http://intranet.acme/logo.png\" style=\"width:100%\"/>'.repeat(10)";
    const auto scrolled = [] {
        CGFloat most = 0;
        for (const ScreenView& view : screenViews())
            if (view.scrolling) most = std::max(most, view.scrolling->offset.y);
        return most;
    };
    script(draw);
    settle();
    script("scrollTo('bottom')");
    settle();
    const CGFloat place = scrolled();
    EXPECT_GT(place, 1000);
    script(draw);
    settle();
    EXPECT_EQ(scrolled(), place);
}
