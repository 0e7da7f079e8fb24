#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/ImageLoader.h"
#include "server/StandInServer.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

class NetworkPictures : public RunningClient {};

TEST_F(NetworkPictures, ComeThroughTheServerThatPagesComeFrom) {
    const std::string site = root() + "-site";
    NSFileManager::createFolder(site + "/pages");
    const auto picture = UIImage::imageWithColor(UIColor::blueColor(), {30, 20});
    NSFileManager::writeFile(site + "/pages/logo.png", picture->pngData().view());
    standin::StandInServer server(site);
    LaunchArguments options;
    options.server = server.address();
    install("notes@acme", {{"index",
                            "<body><img id=\"logo\" src=\"http://intranet.acme/logo.png\"/>"
                            "<img id=\"lost\" src=\"http://intranet.acme/lost.png\"/></body>"}});
    ImageLoader::clearMemory();
    start(options);
    open("notes@acme", "index");
    command(R"({"do":"settle","ms":120000})");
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
    command(R"({"do":"settle","ms":120000})");
    EXPECT_EQ(widthOf("lost"), 10);
    NSFileManager::removeItem(site);
}
