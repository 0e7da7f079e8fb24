#include <set>

#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/ImageLoader.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

/// The server has a "logo.png" of 30 x 20, and others like it.
class NetworkPictures : public RunningClient {
  protected:
    const std::string site = root() + "-site";
    standin::StandInServer server{site};

    NetworkPictures() {
        NSFileManager::createFolder(site + "/pages");
        const auto picture = UIImage::imageWithColor(UIColor::blueColor(), {30, 20});
        for (const char* name : {"logo", "row", "toggle", "photo", "direct", "index", "view"})
            NSFileManager::writeFile(site + "/pages/" + name + ".png", picture->pngData().view());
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

// A start app's first page may stay open for days. Its server comes up a little later than the device, and
// its login runs out.
TEST_F(NetworkPictures, ComeWhenTheirPageIsSeenAgain) {
    server.addRule({.when = {{"path", "/absent.png"}}, .status = 410});
    server.addRule({.when = {{"path", "/direct.png"}}, .status = 503});
    server.addRule({.when = {{"cmd", "URLREQ"}}, .status = 503});
    const std::string site = "http://intranet.acme/";
    const std::string direct = "<img src='directurl:" + server.address();
    show("<body>" + direct + "/absent.png'/>" + direct + "/direct.png'/><img src='" + site +
         "logo.png'/><img src='" + site + "lost.png'/><listitem type='oneline' icon='" + site +
         "row.png' caption='a'/><toggle icon='" + site + "toggle.png' caption='b'/><album><photo icon='" +
         site + "photo.png'/><photo icon='" + site +
         "gone.png'/></album><indexbar isshowicon='true'><section>" + "<item caption='c' icon='" + site +
         "index.png'/></section></indexbar><preview src='" + site + "view.png'/><preview src='" + site +
         "none.png'/></body>");
    const auto asked = [this] {
        std::multiset<std::string> names;
        for (const auto& request : server.requests()) {
            const std::string address = request.field("url").empty() ? request.path : request.field("url");
            if (address.ends_with(".png")) names.insert(address.substr(address.rfind('/') + 1, 3));
        }
        server.reset();
        std::string all;
        for (const std::string& name : names) all += name + " ";
        return all;
    };
    const auto seeAgain = [&] {
        for (const char* step : {"openData('<html><body>other</body></html>', true)", "close()"}) {
            script(step);
            wait();
            settle();
        }
        return asked();
    };
    EXPECT_EQ(asked(), "abs dir gon ind log los non pho row tog vie ");
    for (const int status : {401, 403, 429}) {
        server.addRule({.when = {{"path", "/direct.png"}}, .status = status});
        server.addRule({.when = {{"cmd", "URLREQ"}}, .status = status});
        EXPECT_EQ(seeAgain(), "dir gon ind log los non pho row tog vie ") << status;
    }
    EXPECT_EQ(seeAgain(), "dir gon ind log los non pho row tog vie ");
    EXPECT_EQ(seeAgain(), "") << "they have come, or aren't there";
}
