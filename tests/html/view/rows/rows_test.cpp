// Rows of "item" and "listitem" elements: where their parts stand, what taps do, and what scripts see.
#include <filesystem>

#include "event/ViewEvents.h"
#include "html/view/form/FormView.h"
#include "html/view/rows/AppEntryPage.h"
#include "logic/LogicManagerModule.h"
#include "logic/SrvManager.h"
#include "os/image/ImageExt.h"
#include "platform/graphics/UIColor.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/ImageLoader.h"
#include "server/StandInServer.h"
#include "support/PageOnScreen.h"

namespace {

class Rows : public PageOnScreen {
  protected:
    void SetUp() override {
        PageOnScreen::SetUp();
        write("apps/demo@kest/page/blue.png", std::string(picture(40, 20).view()));
        write("apps/demo@kest/page/wide.png", std::string(picture(400, 100).view()));
    }
    static NSData picture(CGFloat width, CGFloat height) {
        return UIImage::imageWithColor(UIColor::blueColor(), {width, height})->pngData();
    }
    static View& view(const char* id) { return *activePage()->getElementById(newString(id)); }
    static std::string posted() {
        const JRef<LinkerHashMap*> values = activePage()->getPostParams(nullptr);
        std::string text;
        for (int i = 0; i < values->size(); ++i)
            text += values->keyAt(i)->toString()->str() + "=" + values->valueAt(i)->toString()->str() + " ";
        return text;
    }
    std::string heard() { return script("log.splice(0).join(' ')"); }
};

TEST_F(Rows, AnItemPlacesItsParts) {
    show(
        "<item id='a' caption='one'/>"
        "<item id='b' caption='two' sndcaption='second' icon='blue.png' checkbox='true'/>"
        "<item id='c' sndcaption='three' icon='wide.png'/>"
        "<item id='d' caption='four' checkbox='true' checkboxshowtype='right'/>"
        "<item id='e' caption='five' icon='blue.png' iconwidth='25%' iconheight='50%'/>");
    EXPECT_EQ(frames("a b c d e"), "0 0 320 26; 0 26 320 46; 0 72 320 43; 0 115 320 36; 0 151 320 44");
    for (const auto& [text, place] : {std::pair("one", "2,3"),
                                      {"two", "78,28"},
                                      {"second", "78,50"},
                                      {"three", "160,83"},
                                      {"four", "2,123"},
                                      {"five", "84,163"}})
        EXPECT_EQ(placeOf(text), place) << text;
}

TEST_F(Rows, EachPartOfARowHasItsOwnAction) {
    const std::string parts =
        " icon='blue.png' ricon='blue.png' checkbox='true' style='height:50px;padding:0' caption='x' "
        "href='log.push(\"row\")' iconhref='log.push(\"icon\")' ";
    show("<form><item name='a' value='1'" + parts + "/><listitem type='oneline' name='b' value='2'" + parts +
         "riconhref='log.push(\"right\")'/><listitem type='TwoLine' name='c' checked='true' disabled='true'" +
         parts + "/></form>");
    const struct {
        int x, y;
        const char *heard, *posted;
    } taps[] = {{60, 25, "icon", ""},     {300, 25, "row", ""},       {15, 25, "", "a=1 "},
                {60, 75, "icon", "a=1 "}, {300, 75, "right", "a=1 "}, {150, 75, "row", "a=1 "},
                {15, 75, "", "a=1 b=2 "}, {15, 125, "", "a=1 b=2 "},  {150, 125, "", "a=1 b=2 "},
                {15, 25, "", "b=2 "}};
    for (const auto& each : taps) {
        tapAt(each.x, each.y);
        EXPECT_EQ(heard(), each.heard) << each.x << "," << each.y;
        EXPECT_EQ(posted(), each.posted) << each.x << "," << each.y;
    }
}

// A page may bring the keyboard back to its field at any moment.
TEST_F(Rows, ATapCountsThoughTheFocusMovesUnderTheFinger) {
    const std::string action = " style='height:50px;padding:0' href='log.push(\"tapped\")' ";
    show("<listitem type='oneline' caption='x'" + action + "/><item caption='x'" + action + "/><div" +
         action + ">word</div><input type='text' id='field'/>");
    for (const int y : {25, 75, 110}) {
        touch("down", 10, y);
        script("document.getElementById('field').setFocus()");
        touch("up", 10, y);
        wait(500);
        EXPECT_EQ(heard(), "tapped") << y;
    }
}

TEST_F(Rows, ScriptsRunThoughTheRowsOwnLinkIsADownload) {
    const std::string row =
        " caption='x' style='height:50px;padding:0' icon='blue.png' iconhref='log.push(\"icon\")' "
        "href='http://host/plan.pdf' urltype='download' filename='plan.pdf' ";
    show("<listitem id='a' type='oneline' onlongclick='log.push(\"held\")'" + row +
         "/><item onlongclick='javascript:log.push(\"held\")'" + row +
         "/><div onlongclick='script:popmenu(m)'" + row +
         ">x</div><contextmenu id='m'><option caption='Copy' urltype='preview' "
         "onclick='log.push(\"copied\")'/></contextmenu>");
    const auto press = [this](int y) {
        touch("down", 150, y);
        wait(1200);
        touch("up", 150, y);
        wait(500);
    };
    for (const int y : {25, 75}) {
        tapAt(20, y);
        press(y);
        EXPECT_EQ(heard(), "icon held") << y;
    }
    press(125);
    tap("Copy");
    EXPECT_EQ(heard(), "copied");
    EXPECT_EQ(view("a").getPath(newString("http://host/plan.pdf"), nullptr)->str(),
              "download:http://host/plan.pdf");
}

TEST_F(Rows, AScrollThatBeginsOnABoxLeavesItAsItWasAndAHeldFingerDoesNot) {
    show(
        "<form><div style='height:200px'/><listitem type='oneline' name='a' value='1' checkbox='true' "
        "style='height:50px;padding:0'/><div style='height:900px'/></form>");
    for (const char* ticked : {"a=1 ", ""}) {
        touch("down", 15, 225);
        wait(1200);
        touch("up", 15, 225);
        EXPECT_EQ(posted(), ticked);
    }
    for (const char* ticked : {"a=1 ", ""}) {
        touch("down", 15, 240);
        wait(200);
        touch("up", 15, 250);  // below the row
        EXPECT_EQ(posted(), ticked);
    }
    touch("down", 15, 225);
    wait(200);
    EXPECT_EQ(posted(), "a=1 ");
    for (const int y : {215, 180, 120}) touch("move", 15, y);
    touch("up", 15, 120);
    EXPECT_EQ(posted(), "");
}

TEST_F(Rows, AnItemWithoutALinkShowsTheMenuOfItsName) {
    show("<item name='m' caption='row'/><contextmenu id='m'><option caption='Copy'/></contextmenu>");
    tapAt(100, 10);
    EXPECT_NE(placeOf("Copy"), "none");
}

TEST_F(Rows, TheSmallMenuOfAnIconLeavesItsRowFree) {
    show(
        "<listitem type='twoline' caption='A' sndcaption='B' style='height:80px;padding:0' icon='blue.png' "
        "iconhref='script:popmenu(m)'/><contextmenu id='m' showtype='menu'><option "
        "caption='Copy'/></contextmenu>");
    tapAt(20, 40);
    const std::vector<ScreenView> views = screenViews();
    const auto menu = std::ranges::find(views, "menuSysView", &ScreenView::className);
    ASSERT_NE(menu, views.end());
    EXPECT_EQ(menu->frame.origin.y, Top + 80 + 5);
}

TEST_F(Rows, ALongCaptionRunsWhileItsRowHasTheFocus) {
    const std::string caption(40, 'x');
    show("<item caption='" + caption + "' icon='blue.png'/><item caption='other'/>");
    tapAt(100, 10);
    wait(500);
    EXPECT_EQ(placeOf(caption), "24,3");
    tapAt(100, 40);
    EXPECT_EQ(placeOf(caption), "44,3");
    touch("down", 100, 10);
    wait(200);
    touch("up", 100, 60);
    wait(500);
    EXPECT_EQ(placeOf(caption), "44,3") << "the finger has left it";
}

TEST_F(Rows, FolderRowsWalkTheStorageAndNothingElse) {
    write("docs/a&b/inner.txt", "");
    show("<item isfileview='3' caption='docs' filepath='" + file("docs") + "'/>");
    const auto tapText = [this](const std::string& text) {
        const std::string place = placeOf(text);
        ASSERT_NE(place, "none") << text << " in " << painted();
        tapAt(100, std::stoi(place.substr(place.find(',') + 1)) + 5);
        wait();
    };
    tapText("docs");
    tapText("a&b");
    tapText("inner.txt");
    for (int up = 0; up < 4; ++up) tapText("...");
    EXPECT_NE(placeOf("docs"), "none") << painted();
}

TEST_F(Rows, PhotosOfOneSecondAreAllKept) {
    show("<item id='a' isfileview='1' directory='1' caption='pick'/>");
    PickerImageEvent event;
    event.image = ImageExt::LoadImageFromNSData(picture(4, 4));
    for (int i = 0; i < 2; ++i) view("a").handleEvent(event);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file("data/tmp/album")), {}), 2);
}

TEST_F(Rows, AnAppEntryLeadsToThePageOfItsApp) {
    show("<item appId='unknown@acme' caption='a'/><item appId='shop@acme' caption='b'/>");
    const JRef<AppDataInfo*> app = new AppDataInfo;
    app->appId = newString("shop@acme");
    app->name = newString("<b>Shop");
    app->version = newString("1.0");
    app->status = AppNeedsUpdate;
    LogicManagerModule::instance()->srvManager().serverApps.addElement(app);
    tapAt(100, 10);
    EXPECT_EQ(screenColor({100, Top + 10}), screenColor({100, Top + 200})) << "no longer pressed";
    tapAt(100, 40);
    wait();
    EXPECT_NE(placeOf("<b>Shop"), "none") << painted();
    script("document.getElementsByTagName('input')[0].click()");
    wait();
    EXPECT_NE(placeOf("Update “<b>Shop”?"), "none") << painted();

    app->version = newString("1&id=other@acme");
    EXPECT_EQ(AppEntryPage::markupOf(*app)->indexOf("script:srvmng"), -1);
}

TEST_F(Rows, ThePageOfAnAppOffersWhatCanBeDoneWithIt) {
    show("<item appId='shop@acme' caption='a'/>");
    SrvManager& apps = LogicManagerModule::instance()->srvManager();
    const auto offer = [&apps](const std::string& version) {
        apps.processSrvMngListRsp(
            new ByteStream(
                ("<l><app><appid>shop@acme</appid><version>" + version + "</version></app></l>").c_str()),
            nullptr);
    };
    offer("2.0");
    tapAt(100, 10);
    wait();
    for (const auto& [installed, offered, buttons] : {std::tuple("", "2.0", "setup "),
                                                      {"1.0", "2.0", "update remove "},
                                                      {"2.0", "2.0", "remove "},
                                                      {"3.0", "2.0", ""}}) {
        std::filesystem::remove_all(file("apps/shop@acme"));
        if (*installed)
            write("apps/shop@acme/config.xml",
                  "<c><appid>shop@acme</appid><version>" + std::string(installed) + "</version></c>");
        offer(offered);
        const JRef<String*> id = newString("shop@acme");
        const std::string page =
            AppEntryPage::markupOf(*LogicManagerModule::instance()->getAppInfo(id))->str();
        apps.appsChanged("", id);  // the page that is open follows
        wait();
        EXPECT_EQ(placeOf("Install") != "none", !*installed) << painted();
        std::string found;
        for (const std::string verb : {"setup", "update", "remove"})
            if (page.find("script:srvmng." + verb + "?id=shop@acme") != page.npos) found += verb + " ";
        EXPECT_EQ(found, buttons) << installed;
    }
}

TEST_F(Rows, ALineItemGrowsWithItsTexts) {
    const std::string twoLines = std::string(20, 'x') + " " + std::string(20, 'y');
    show(
        "<listitem id='a' type='oneline' caption='one' rcaption='r' style='padding:0'/><listitem/>"
        "<listitem id='b' type='twoline' caption='two' sndshowtype='multiple' sndcaption='" +
        twoLines +
        "' style='padding:5px;label-size:4px'/>"
        "<listitem id='c' type='oneline' caption='three' icon='wide.png' style='padding:10px'/>");
    EXPECT_EQ(frames("a b c"), "0 0 320 49; 0 49 320 74; 0 123 320 60");
    for (const auto& [text, place] :
         {std::pair("one", "0,14"), {"r", "310,14"}, {"two", "9,54"}, {"three", "178,143"}})
        EXPECT_EQ(placeOf(text), place) << text;
}

TEST_F(Rows, LongCaptionsLeaveRoomForEachOther) {
    const std::string address = "Long Street 12, Behind the Station";
    for (const char* row : {"listitem type='oneline'", "listitem type='twoline'", "toggle"}) {
        show("<" + std::string(row) + " caption='Address' rcaption='" + address + "'/>");
        EXPECT_NE(placeOf("Address"), "none") << row << ": " << painted();
    }
    show("<listitem type='twoline' caption='Address' sndcaption='" + address + "' rcaption='09:30'/>");
    EXPECT_EQ(painted(), "Address 09:30 Long Street 12, Behind…");
}

TEST_F(Rows, ScriptsChangeAndRemoveRows) {
    show(
        "<div id='d'><listitem id='a' type='twoline' caption=' one '/></div>"
        "<item id='b' caption='two' capcolor='#FF0000'/>");
    expectValues(
        {{"a = $('a'); b = $('b'); [a.objName, b.objName, a.caption]", "listitemtwoline,listitem,one"},
         {"a.checkbox = true; a.checked = 0; [a.checkbox, a.checked]", "true,true"},
         {"b.checked = true; [b.checked, b.target, b.capcolor]", "false,_blank,#ff0000"},
         {"b.sndcolor = 'nonsense'; b.sndcolor", "#ffffff"},
         {"b.caption = 'new'; b.icon = 'blue.png'; b.caption", "new"},
         {"a.remove(); a.remove(); a.caption = 'gone'; [$('a'), a.caption]", ",gone"}});
    wait();
    EXPECT_EQ(painted(), "new");
    EXPECT_EQ(placeOf("new"), "44,3");
}

TEST_F(Rows, IconsComeFromTheNetwork) {
    write("site/pages/logo.png", std::string(picture(30, 20).view()));
    standin::StandInServer server(file("site"));
    LaunchArguments options;
    options.server = server.address();
    options.testFont = true;
    const std::string row = "<listitem type='oneline' style='padding:0' ";
    install("demo@kest", {{"index", "<body>" + row + "caption='a' icon='http://intranet.acme/logo.png'/>" +
                                        row + "caption='b' icon='http://intranet.acme/lost.png'/>" + row +
                                        "caption='c' icon='http://intranet.acme/lost.png' "
                                        "defaulticon='blue.png'/></body>"}});
    ImageLoader::clearMemory();
    start(options);
    open("demo@kest", "index");
    wait();
    command(R"({"do":"settle","ms":120000})");
    for (const auto& [text, left] : {std::pair("a", 38), {"b", 0}, {"c", 48}})
        EXPECT_EQ(std::stoi(placeOf(text)), left) << text;
}

}  // namespace
