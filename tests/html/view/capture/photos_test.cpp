// Gathering photos from the camera and the album, for an upload and for scripts, and what is kept of them.
#include "event/SubmitFormEvent.h"
#include "html/view/capture/CapturePage.h"
#include "html/view/capture/photos/PhotoUploadView.h"
#include "os/db/DataBase.h"
#include "platform/media/CameraImageHelper.h"
#include "view/cache/PhotoUpLoadDataManager.h"

namespace {

class Photos : public CapturePage {
  protected:
    /// The album shows red, green, blue and a file that is no picture.
    void showUpload(const std::string& attributes, const std::string& more = "") {
        const std::string album = PhotoAlbum::folder();
        NSFileManager::createFolder(album + "/below");
        const std::pair<const char*, NSData> files[] = {{"/a.jpg", NSData("broken")},
                                                        {"/below/b.png", plain(Blue, {100, 50})->pngData()},
                                                        {"/c.JPG", plain(Green)->jpegData(1)},
                                                        {"/d.png", plain(Red)->pngData()},
                                                        {"/notes.txt", NSData("none")}};
        for (const auto& [name, bytes] : files) NSFileManager::writeFile(album + name, bytes.view());
        showForm(
            "<photoupload id='p' name='p' style='height:200px' onback=\"hear('back')\" "
            "onscroll=\"hear('scroll')\" ondelete=\"hear('delete')\" " +
            attributes + "/>" + more);
        script("var p = $('p')");
    }
    void openAlbum() {
        script("p.openCameraUpload(true)");
        wait();
        tap("Choose from the album");
    }
    void pick(int tile) { tapAt(40 + 80 * tile, 84); }
    void shoot(unsigned color) {
        Camera::setTestPicture(plain(color));
        tapAt(160, 412);
    }
    void gatherThree() {
        openAlbum();
        for (const int tile : {0, 1, 2}) pick(tile);
        tap("Done");
        settle();
        heard();
    }
    std::string pictures(const std::string& owner = "p") {
        std::string all;
        std::istringstream paths(script(owner + ".getFilePaths().join(' ')"));
        for (std::string path; paths >> path;) all += (all.empty() ? "" : ", ") + pictureIn(path);
        return all;
    }
    static bool execute(const std::string& sql) {
        DataBase database;
        return database.open(newString("system.db3"), true) && database.executeUpdate(sql.c_str());
    }
};

}  // namespace

TEST_F(Photos, fromTheAlbumEachIsSentWithItsDescriptionAndComesBackByItsFolder) {
    showUpload("nums='3'", "<photoupload id='q' style='height:50px'/>");
    expectValues(
        {{"[p.objName, p.length, p.selected, p.getFilePath(-1), p.getFile(0), p.setDescribe(0, 'x')]",
          "photoupload,0,-1,,,false"},
         {"p.foldername == $('q').foldername", "false"}});
    openAlbum();
    settle();
    EXPECT_EQ(hueAt(40, 84) + hueAt(120, 84) + hueAt(200, 84), "redgreenblue");
    pick(3);
    EXPECT_TRUE(shows("This picture can't"));
    wait(2000);
    pick(0);
    pick(0);
    EXPECT_TRUE(shows("Already chosen"));
    wait(2000);
    pick(1);
    const auto isMarked = [](int tile) { return hueAt(20 + 80 * tile, 84) == "other"; };
    EXPECT_TRUE(isMarked(0) && isMarked(1) && !isMarked(2));
    pick(2);
    EXPECT_TRUE(shows("3/3"));
    tapAt(103, 383);  // takes the second one out
    EXPECT_TRUE(shows("2/3") && !isMarked(1));
    script("p.setDescribe(1, \"it's blue\")");
    tap("Done");
    EXPECT_EQ(heard(), "back");
    EXPECT_EQ(pictures(), "red 320x240, blue 100x50");

    const auto event = view<FormView>("form").getFormSubmitEvent();
    std::string sentTexts;
    for (int i = 0; i < event->params->size(); ++i)
        sentTexts += event->params->valueAt(i)->toString()->str() + "|";
    for (const char* part : {"p.getFilePath(0)", "p.getFilePath(1)", "p.getDescribe(1)"})
        EXPECT_NE(sentTexts.find(script(part) + "|"), std::string::npos) << part;
    EXPECT_EQ(script("$('form').getSubmitData().filter(f => f.type == 1).map(f => f.name + f.value)"),
              script("[0, 1].map(i => 'pfile:' + p.getFilePath(i))"));

    expectValues(
        {{"var q = $('q'); ['', '..', '../db', 'missing'].map(function (name) { return q.load(name) })",
          "false,false,false,false"},
         {"[q.load(p.foldername), q.getDescribes()]", "true,,it's blue"}});
    EXPECT_EQ(pictures("q"), "red 320x240, blue 100x50");
}

TEST_F(Photos, standInTheDataOfTheFormWhereTheirFieldStands) {
    showUpload("", "<input type='hidden' name='end'/>");
    gatherThree();
    EXPECT_EQ(script("$('form').getSubmitData().map(field => field.name)"), "p,p,p,end");
}

TEST_F(Photos, whatIsBeingTypedAboutOneDoesNotGoToTheNext) {
    showUpload("", "<input id='note' style='height:24px' onchange='describe()'/>");
    script("describe = function () { p.setDescribe(p.selected, $('note').value) }");
    gatherThree();
    const auto type = [this](const char* text) {
        Display::main().typeText(text);
        wait(100);
    };
    tapAt(100, 212);
    type("red");
    swipe(280, 40, 100);
    settle();
    EXPECT_EQ(script("[p.selected, p.getDescribes()]"), "1,red,,");
    type("!");
    tapAt(305, 14);  // deletes the second one
    settle();
    EXPECT_EQ(script("p.getDescribes()"), "red,");
}

TEST_F(Photos, noneIsDeletedOfThoseThatTheEndOfTheEditLoads) {
    showUpload("", "<input id='note' style='height:24px' onchange='bring()'/>");
    gatherThree();
    script("earlier = p.foldername; bring = function () { p.load(earlier) }; $('form').reset()");
    gatherThree();
    tapAt(100, 212);
    Display::main().typeText("7");
    wait(100);
    tapAt(305, 14);
    settle();
    EXPECT_EQ(script("[p.foldername == earlier, p.length]"), "true,3");
}

TEST_F(Photos, theCameraStopsAtTheMaximumAndCopiesOnlyWhatIsConfirmed) {
    showUpload("nums='2' pwidth='0px' savealbum='true'");
    script("p.openCameraUpload(false)");
    wait();
    tapAt(51, 412);
    EXPECT_TRUE(shows("No photo yet"));
    wait(2000);
    for (const unsigned color : {Red, Green, Red}) shoot(color);
    EXPECT_TRUE(shows("2/2"));

    tapAt(51, 412);
    settle();
    EXPECT_EQ(hueAt(160, 230), "green") << "the viewer opens on the last one";
    tap("Delete");
    tap("Back");
    shoot(Blue);
    tap("Done");
    EXPECT_EQ(heard(), "back");
    EXPECT_EQ(pictures(), "red 640x480, blue 640x480");
    EXPECT_EQ(PhotoAlbum::photos().size(), 4u + 2);
}

TEST_F(Photos, theOneThatTheCameraIsStillTakingComesAlongWhenTheUserIsDone) {
    showUpload("");
    // The shutter, "Done" and perhaps the last photo or the other camera, before this one has answered.
    const CGPoint shutter{160, 412}, done{269, 412}, lastPhoto{51, 412}, otherCamera{294, 22};
    for (const std::vector<CGPoint>& taps :
         {std::vector{shutter, done}, {shutter, done, lastPhoto}, {shutter, otherCamera, done}}) {
        script("p.openCameraUpload(false)");
        wait();
        for (const CGPoint& at : taps)
            for (const UITouchPhase phase : {UITouchPhase::Began, UITouchPhase::Ended})
                Display::main().touch(phase, {at.x, Top + at.y});
        settle();
        EXPECT_EQ(heard(), "back");
        EXPECT_FALSE(shows("Done"));
    }
    EXPECT_EQ(pictures(), "red 320x240, red 320x240, red 320x240");
}

// A message's page comes over the camera, and the user goes back: the page below stops and starts again.
TEST_F(Photos, arriveThoughThePageLoadsWhatItHasKeptWhileTheCameraIsOpen) {
    const std::pair<const char*, const char*> pages[] = {
        {"savePageData('draft')", "loadPageData('draft')"},
        {"var folder = p.foldername", "p.load(folder)"},
    };
    for (const auto& [keep, load] : pages) {
        showUpload("");
        script("p.openCameraUpload(false)");
        wait();
        shoot(Red);
        tap("Done");
        script("p.openCameraUpload(false)");
        wait();
        shoot(Green);
        script(keep);
        EXPECT_EQ(script(load), "true");
        script("p.setDescribe(0, 'sign')");
        shoot(Blue);
        tap("Done");
        EXPECT_EQ(pictures(), "red 320x240, green 320x240, blue 320x240") << load;
        EXPECT_EQ(script("p.getDescribes()"), "sign,,") << load;

        script("p.openCameraUpload(false)");
        wait();
        script(keep);
        script(load);
        tapAt(51, 412);  // the last photo
        settle();
        for (const char* step : {"Delete", "Back", "Done"}) tap(step);
        EXPECT_EQ(pictures(), "red 320x240, green 320x240") << load;
    }
}

TEST_F(Photos, thatAreTakenWhileTheFormIsResetAreForTheNextOne) {
    for (const auto& [next, taken] : {std::pair("", "green 320x240"),
                                      {"loadPageData('k')", "red 320x240, green 320x240"}}) {  // it has one
        showUpload("");
        script("p.openCameraUpload(false)");
        wait();
        shoot(Red);
        wait();
        script("savePageData('k'); $('form').reset();" + std::string(next));
        shoot(Green);
        wait();
        tap("Done");
        settle();
        EXPECT_EQ(pictures(), taken);
    }
}

TEST_F(Photos, aFolderWithMoreThanTheMaximumTakesNoMore) {
    showUpload("", "<photoupload id='q' nums='2' style='height:50px'/>");
    gatherThree();
    script("$('q').load(p.foldername); $('q').openCameraUpload(false)");
    wait();
    shoot(Red);
    EXPECT_TRUE(shows("3/2"));
}

TEST_F(Photos, oneThatIsDeletedStaysInAnotherViewOfItsFolder) {
    showUpload("", "<photoupload id='q' style='height:50px'/>");
    gatherThree();
    const std::string before = pictures();
    script("$('q').load(p.foldername)");
    view<PhotoUploadView>("q").deletePhoto(0);
    EXPECT_EQ(script("$('q').length"), "2");
    EXPECT_EQ(pictures(), before);
}

TEST_F(Photos, oneThatIsDeletedInTheCameraOrTheAlbumStaysAwayWhenItsFolderIsLoadedAgain) {
    showUpload("");
    gatherThree();
    script("p.openCameraUpload(false)");
    wait();
    tapAt(51, 412);  // the last photo
    settle();
    for (const char* step : {"Delete", "Back", "Done"}) tap(step);
    script("p.load(p.foldername)");
    EXPECT_EQ(pictures(), "red 320x240, green 320x240");
    for (const auto& [step, left] : {std::pair("Done", "red 320x240"), {"Cancel", ""}}) {
        openAlbum();
        settle();
        tapAt(left[0] ? 103 : 13, 383);
        tap(step);
        script("p.load(p.foldername)");
        EXPECT_EQ(pictures(), left);
    }
}

TEST_F(Photos, anOldDraftNamesTheirFolderAndNoOther) {
    showUpload("", "<photoupload id='q' style='height:50px'/>");
    gatherThree();
    for (const auto& [folder, shown] : {std::pair(script("p.foldername"), pictures()), {"../db", ""}}) {
        execute("insert into PageDataInfoTab(key,id,type,value) values('" + folder + "','q','photoupload','" +
                folder + "')");
        script("loadPageData('" + folder + "')");
        EXPECT_EQ(pictures("$('q')"), shown);
    }
}

TEST_F(Photos, aDraftKeepsThemThoughThereIsNoRoomForCopies) {
    showUpload("");
    gatherThree();
    const std::string gathered = pictures();
    script("savePageData('draft')");
    NSFileManager::removeItem(file("data/tmp"));
    write("data/tmp", "no folder");
    for (int times = 0; times < 2; ++times) {
        script("loadPageData('draft')");
        EXPECT_EQ(pictures(), gathered);
    }
}

TEST_F(Photos, theStripTurnsAndDeletesAndSoDoesItsViewer) {
    showUpload("");
    gatherThree();
    EXPECT_EQ(hueAt(160, 100), "red");
    swipe(280, 40, 100);
    settle();
    EXPECT_EQ(heard() + script("p.selected"), "scroll1");
    for (const char* side : {"landscape", "portrait"}) rotate(side);
    settle();
    EXPECT_EQ(hueAt(160, 100), "green");

    const std::string green = script("p.getFilePath(1)");
    tapAt(305, 14);
    settle();
    EXPECT_EQ(heard(), "delete");
    EXPECT_EQ(hueAt(160, 100), "blue");
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(green));

    tapAt(160, 100);
    EXPECT_TRUE(shows("2/2"));
    tap("Delete");
    EXPECT_TRUE(shows("1/1"));
    tap("Delete");
    EXPECT_FALSE(shows("Delete"));
    EXPECT_EQ(heard(), "delete delete");
    EXPECT_EQ(script("[p.load(p.foldername), p.length, p.selected]"), "true,0,-1");
}

TEST_F(Photos, aLockedFieldKeepsItsPhotos) {
    showUpload("");
    gatherThree();
    const std::string folder = script("p.foldername");
    for (const std::string lock : {"readonly", "disabled"}) {
        install(App, {{lock,
                       "<head><title show='false'/></head><body style='padding:0'><photoupload id='p' "
                       "style='height:200' load='" +
                           folder + "' " + lock + "='true'/></body>"}});
        open(App, lock);
        settle();
        script("var p = document.getElementById('p'); p.openCameraUpload(false)");
        tapAt(305, 14);  // there is no cross, so this opens the viewer
        EXPECT_TRUE(shows("1/3")) << paintedTexts();
        EXPECT_FALSE(shows("Delete"));
        tapAt(290, 10);
        EXPECT_EQ(script("p.length"), "3") << lock;
        tap("Back");
        settle();
    }
}

TEST_F(Photos, oneThatIsDeletedGoesThoughThePageHasLoadedItsFolderUnderTheViewer) {
    showUpload("");
    gatherThree();
    tapAt(160, 100);
    EXPECT_EQ(script("p.load(p.foldername)"), "true");
    tap("Delete");
    tap("Back");
    EXPECT_EQ(script("p.length"), "2");
}

TEST_F(Photos, aDoubleTapDeletesOne) {
    showUpload("");
    gatherThree();
    for (const int left : {2, 1}) {
        if (left == 1) tapAt(160, 100);  // opens the viewer, which has its button in the title bar
        for (int i = 0; i < 2; ++i) {
            left == 1 ? quickTap(290, 10) : quickTap(305, 14);
            wait(120);
        }
        EXPECT_EQ(script("p.length"), std::to_string(left)) << paintedTexts();
        wait();
    }
}

TEST_F(Photos, noneIsDeletedWhileTheNextOneSlidesIn) {
    showUpload("");
    gatherThree();
    for (const bool inViewer : {false, true}) {
        if (inViewer) tapAt(160, 100);
        command(R"({"do":"drag","ms":60,"from":[280,140],"to":[40,140]})");
        wait(100);
        inViewer ? quickTap(290, 10) : quickTap(305, 14);
        wait();
        EXPECT_EQ(script("p.length"), "3") << paintedTexts();
    }
}

TEST_F(Photos, theStripMayGoWhileAFingerDragsIt) {
    showForm("<div id='d'><photoupload id='p' style='height:200px'/></div>");
    script("$('p').openCameraUpload(false)");
    wait();
    for (const unsigned color : {Red, Green}) shoot(color);
    tap("Done");
    settle();
    touch("down", 160, 100);
    for (const int x : {130, 100, 130, 160}) touch("move", x, 100);
    wait(200);
    script("$('d').innerHTML = 'gone'");
    wait();
    command(R"({"do":"gc"})");
    touch("up", 160, 100);
    EXPECT_TRUE(shows("gone"));
}

TEST_F(Photos, theAlbumMayGoWhileAFingerIsOnIt) {
    showUpload("");
    for (const bool scrolls : {false, true}) {
        script("openData(\"<html><body><photoupload id='p' style='height:200px'/></body></html>\")");
        wait();
        script("document.getElementById('p').openCameraUpload(true)");
        wait();
        tap("Choose from the album");
        settle();
        touch("down", 40, 84);
        script("closeTopPage()");
        wait(400);  // or this would be no tap any more
        command(R"({"do":"gc"})");
        if (scrolls)
            for (const int y : {60, 40, 20}) touch("move", 40, y);
        touch("up", 40, scrolls ? 20 : 84);
        wait();
        EXPECT_FALSE(shows("Done"));
    }
}

TEST_F(Photos, onlyWhatIsConfirmedIsStoredAndAFailedStoreIsToldAndTriedAgain) {
    showUpload("");
    const auto stored = [&] {
        return PhotoUpLoadDataManager::getInstance().rowsOf(script("p.foldername")).size();
    };
    openAlbum();
    pick(0);
    tap("Cancel");
    EXPECT_EQ(script("p.length"), "1");
    EXPECT_EQ(stored(), 0u);

    ASSERT_TRUE(execute("create table PhotoUploadInfoTab(uid)"));
    openAlbum();
    tap("Done");
    EXPECT_TRUE(shows("could not be saved"));
    wait(4000);
    execute("drop table PhotoUploadInfoTab");
    openAlbum();
    tap("Done");
    EXPECT_EQ(stored(), 1u);
}

TEST_F(Photos, theCleanUpTakesOldPhotosOnlyAndFollowsNoPathOfTheTable) {
    showUpload("");
    PhotoUpLoadDataManager& table = PhotoUpLoadDataManager::getInstance();
    for (const char* path : {"camera/old/a", "camera/old/stray", "camera/mixed/a", "camera/mixed/new",
                             "camera/rowless/a", "keep"})
        write(std::string("data/") + path, "x");
    for (const char* folder : {"old", "mixed", "..", ""})
        table.store(folder, {{"a", "", ""}, {"../../keep", "", ""}});
    feed("date", R"("2014-03-10T12:00:00")");
    table.store("mixed", {{"new", "", ""}});

    table.clearCacheForDays();
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/camera")),
              (std::vector<std::string>{"mixed", "rowless"}));
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/camera/mixed")), std::vector<std::string>{"new"});
    EXPECT_EQ(table.rowsOf("mixed").size(), 1u);
    EXPECT_EQ(read("data/keep"), "x");
}

TEST_F(Photos, scriptsPickOneOrSeveral) {
    showUpload("");
    script("util.selectCameraPhoto(hear, 200)");
    wait();
    pick(2);
    wait();
    const std::string path = heard();
    EXPECT_TRUE(path.starts_with(file("data/tmp/-41"))) << path;
    EXPECT_EQ(pictureIn(path), "blue 200x100");

    script(
        "var c = new ImageChoice(); c.pwidth = '160'; c.nums = 2; c.path = 'res:mine';"
        "c.onCallback = function (paths) { hear(paths.length) }; c.onCallback = 'text'; c.start()");
    wait();
    pick(1);
    tap("Cancel");
    EXPECT_EQ(heard(), "");
    script("c.start()");
    wait();
    pick(2);
    pick(0);
    tap("Done");
    EXPECT_EQ(heard(), "2");
    EXPECT_EQ(pictures("c"), "green 160x120, blue 100x50");
    EXPECT_TRUE(script("c.getFilePaths()[0]").starts_with(file("apps/demo@kest/mine/demo@kest20140301")));
    EXPECT_EQ(
        script("var o = new Photo(); o.caption = 5; o.objName = 'x'; [o.objName, o.id, typeof o.caption]"),
        "photo,,string");
}

TEST_F(Photos, thatScriptsHaveGotOutliveTheClearingOfTheCaches) {
    showUpload("", "<input type='camera' savedcallback='hear' style='width:320px;height:40px'/>");
    std::vector<std::string> paths;
    script("util.selectCameraPhoto(hear)");
    wait();
    pick(2);
    wait();
    paths.push_back(heard());
    script("var c = new ImageChoice(); c.onCallback = function (all) { hear(all[0]) }; c.start()");
    wait();
    pick(0);
    tap("Done");
    paths.push_back(heard());
    for (int photo = 0; photo < 2; ++photo) {  // of which the field shows the second
        tapAt(300, 220);
        tap("Take photo");
        paths.push_back(heard());
    }
    gatherThree();
    paths.push_back(script("p.getFilePath(0)"));
    script("$('form').reset()");
    // A page that only takes a photo, and leaves it to the one below.
    script("window.open('res:page/index.xhtml')");
    wait();
    script("var w = new CameraWindow(); w.onCallback = function () { hear(w.value) }; w.startCamera()");
    wait();
    tap("Take photo");
    paths.push_back(heard());
    script("window.close()");
    wait();
    EXPECT_EQ(script("typeof c"), "object");
    script("util.cleanCache()");
    wait();
    for (const std::string& path : paths) EXPECT_NE(pictureIn(path), "none") << path;
}

TEST_F(Photos, theCameraTurnsAPictureByHowItsOrientationDiffersFromUpright) {
    showForm("");
    UIView place({0, 0, 100, 100});
    CameraImageHelper camera;
    camera.embedPreviewInView(place);
    camera.changePreviewOrientation(UIInterfaceOrientationPortrait);
    camera.useFrontCamera();
    camera.useFrontCamera();
    EXPECT_TRUE(camera.isUseFront());
    camera.startRunning();
    for (const auto& [orientation, width] :
         {std::pair(UIImageOrientationRight, 640), {UIImageOrientationUp, 480}}) {
        camera.CaptureStillImageWithUIImageOrientation(orientation);
        wait(10);
        EXPECT_EQ(camera.image()->pixelWidth(), width);
    }
}
