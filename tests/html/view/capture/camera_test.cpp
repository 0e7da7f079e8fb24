// The camera as an input of a form and as a script's window.
#include "html/view/capture/CapturePage.h"
#include "os/utils/Files.h"
#include "support/FullDisk.h"
#include "view/cache/DatabaseManager.h"

namespace {

class CameraInput : public CapturePage {
  protected:
    void showInput(const std::string& attributes) {
        showForm(
            "<input type='camera' id='c' name='c' style='width:320px;height:40px' savedcallback='hear' " +
            attributes + "/>");
    }
    void shoot() {
        tapAt(300, 20);
        tap("Take photo");
    }
    void showDraftWithoutRoom() {
        showInput("");
        shoot();
        script("savePageData('k')");
        NSFileManager::removeItem(file("data/tmp"));
        write("data/tmp", "no folder");
        script("loadPageData('k')");
    }
};
using ScriptCamera = CapturePage;

}  // namespace

TEST_F(CameraInput, takesAPictureThatTheFormSendsAndTheFieldShows) {
    showInput(
        "prompt='Smile' pwidth='320px' isshowclear='true' savealbum='true' validate='Required' "
        "validatemsg='A photo, please'");
    EXPECT_EQ(sent(), "");
    wait(500);
    EXPECT_TRUE(shows("A photo, please"));
    wait(3000);

    shoot();
    const std::string path = heard();
    EXPECT_TRUE(path.starts_with(file("data/tmp/tmp201403011405")) && path.ends_with(".jpeg")) << path;
    EXPECT_EQ(pictureIn(path), "red 320x240");
    EXPECT_EQ(pictureIn(PhotoAlbum::photos().at(0)), "red 640x480");
    EXPECT_EQ(sent(), "c=@" + replaced(path, root(), ""));
    EXPECT_EQ(script("$('c').value"), path);
    EXPECT_EQ(hueAt(128, 20), "red");

    tapAt(128, 20);
    EXPECT_EQ(hueAt(160, 230), "red") << "the pop-up";
    tapAt(5, 440);
    wait();
    EXPECT_EQ(hueAt(160, 230), "other");

    shoot();
    EXPECT_NE(heard(), path) << "each picture has a file of its own";
    tapAt(262, 20);
    EXPECT_EQ(painted(), "Smile");
    EXPECT_EQ(script("$('c').value"), "");
}

TEST_F(CameraInput, keepsAPictureOfADraftThatHadNoRoomForACopy) {
    showDraftWithoutRoom();
    NSFileManager::removeItem(file("data/tmp"));
    for (const char* next : {"savePageData('k')", "removePageData('k')"}) {
        EXPECT_EQ(script(next), "true");
        EXPECT_EQ(pictureIn(script("$('c').value")), "red 640x480") << next;
    }
}

TEST_F(CameraInput, leavesTheDraftItsPictureWhenThereIsNoRoomToSaveItAgain) {
    showDraftWithoutRoom();
    wait(1000);
    const std::string next = file("data/drafts/") + Utils::getFileNameByCurrentTime(true)->str();
    ASSERT_EQ(symlink("no folder", next.c_str()), 0);
    EXPECT_EQ(script("savePageData('k')"), "true");
    NSFileManager::removeItem(file("data/tmp"));
    showInput("");
    script("loadPageData('k')");
    EXPECT_EQ(pictureIn(script("$('c').value")), "red 640x480");
}

TEST_F(CameraInput, namesItsFileAsThePageSaysAndStaysInItsFolder) {
    showInput("");
    EXPECT_EQ(sent(), "c=@");
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"c.filename = 'doc'", "data/tmp/doc.jpeg", "red 640x480"},
        {"c.filename = 'doc.png'; c.pwidth = 100", "data/tmp/doc.png", "red 100x75"},
        {"c.filename = 'doc.gif'; c.pwidth = '32x'", "data/tmp/doc.gif.jpeg", "red 640x480"},
        {"c.filename = '../../apps/a'; c.pwidth = 'px320'", "data/tmp/.._.._apps_a.jpeg", "red 640x480"},
        {"c.filename = '1/17'", "data/tmp/1_17.jpeg", "red 640x480"},
        {"c.filename = 'a'; c.path = 'data\\\\mine'", "data/mine/a.jpeg", "red 640x480"},
        {"c.path = '../../outside'", "data/mine/a.jpeg", "red 640x480"},
        {"c.path = 'sys:data/other'", "data/other/a.jpeg", "red 640x480"},
    };
    for (const auto& [code, path, picture] : cases) {
        script(std::string("var c = $('c');") + code);
        shoot();
        EXPECT_EQ(heard(), file(path)) << code;
        EXPECT_EQ(pictureIn(path), picture) << code;
    }
    EXPECT_EQ(read("data/tmp/doc.png").substr(1, 3), "PNG");
}

TEST_F(CameraInput, eachSendsWhatItShowsAlsoWhenTheirFilesHaveOneName) {
    showForm(
        "<input type='camera' name='a' filename='doc' style='width:320px;height:40px'/>"
        "<input type='camera' name='b' filename='doc' style='width:320px;height:40px'/>");
    for (const auto& [color, y] : {std::pair{Red, 20}, {Green, 60}, {Blue, 60}}) {
        Camera::setTestPicture(plain(color));
        tapAt(300, y);
        tap("Take photo");
    }
    const std::string values = sent(), first = values.substr(3, values.find(" b=") - 3);
    EXPECT_TRUE(values.ends_with(" b=@/data/tmp/doc.jpeg") && first.ends_with("/doc.jpeg")) << values;
    EXPECT_EQ(pictureIn(file(first.substr(1))), "red 640x480");
    EXPECT_EQ(pictureIn("data/tmp/doc.jpeg"), "blue 640x480");
}

TEST_F(CameraInput, keepsThePictureOfARowThatAScriptChangesOutOfSight) {
    showForm(
        "<list id='l'><div data-role='listitem' style='height:200px'>"
        "<input type='camera' id='c' filename='doc' style='width:320px;height:40px'/></div></list>");
    script(
        "var d = $('l').getDataProvider();"
        "for (var i = 0; i != 10; i++) d.appendItemObj({listitem: {listid: 'i' + i, name: 'a'}});"
        "d.refreshData()");
    wait();
    shoot();
    command(R"({"do":"wheel","x":100,"y":300,"way":[0,1000]})");
    wait();
    tapAt(100, 150);  // the user goes on in another row
    script("d.setValue(0, 'listitem', 'name', 'b'); d.refreshData()");
    wait();
    Camera::setTestPicture(plain(Blue));
    shoot();
    EXPECT_EQ(pictureIn(script("d.getValue(5, 'c', 'value').slice(13)")), "blue 640x480");
    EXPECT_EQ(pictureIn(script("d.getValue(0, 'c', 'value').slice(13)")), "red 640x480");
    EXPECT_EQ(pictureIn(script("new File(d.getValue(0, 'c', 'value')).getFilePath()")), "red 640x480");
}

TEST_F(CameraInput, aPictureThatCannotBeWrittenIsToldAndLeavesTheOldOne) {
    showInput("filename='first'");
    shoot();
    heard();
    NSFileManager::createFolder(file("data/tmp/second.jpeg/taken"));
    script("$('c').filename = 'second'");
    shoot();
    EXPECT_TRUE(shows("could not be saved"));
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(sent(), "c=@/data/tmp/first.jpeg");
}

TEST_F(CameraInput, savedDataKeepsTheNewestPictureAndNeverNamesAForeignFile) {
    showInput("filename='a' value='tempfilepath:" + file("data/db/system.db3") + "'");
    EXPECT_EQ(sent().find('@'), std::string::npos);
    for (const unsigned color : {Red, Blue}) {
        Camera::setTestPicture(plain(color));
        shoot();
        EXPECT_TRUE(activePage()->savePageData(newString("draft")));
    }
    script("$('form').reset()");
    EXPECT_EQ(sent(), "c=@");
    EXPECT_EQ(hueAt(140, 20), "other");
    activePage()->loadPageData(newString("draft"));
    EXPECT_TRUE(sent().starts_with("c=@/data/tmp/") && sent().ends_with("/a.jpeg")) << sent();
    EXPECT_EQ(hueAt(140, 20), "blue");

    DatabaseManager::getInstance()->executeUpdate(
        newString("update PageDataInfoTab set files=null,value='" + file("data/db/system.db3") + "'"));
    activePage()->loadPageData(newString("draft"));
    EXPECT_EQ(sent(), "c=@");
}

TEST_F(CameraInput, recordsAMovieAndShowsAPictureOfIt) {
    showInput("mode='VIDEO' filename='clip'");
    tapAt(300, 20);
    wait();
    for (int taps = 0; taps < 2; ++taps) command(R"({"do":"tap","x":160,"y":452})");
    wait();
    tap("Stop");
    settle();
    EXPECT_EQ(heard(), file("data/tmp/clip.MOV"));
    EXPECT_EQ(sent(), "c=@/data/tmp/clip.MOV");
    EXPECT_EQ(hueAt(140, 20), "red");

    NSFileManager::createFolder(file("data/tmp/taken.MOV/x"));
    script("$('c').filename = 'taken'");
    tapAt(300, 20);
    tap("Record");
    tap("Stop");
    EXPECT_TRUE(shows("could not be saved"));
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(sent(), "c=@/data/tmp/clip.MOV");

    tapAt(300, 20);
    {
        const FullDisk full;
        tap("Record");
        EXPECT_NE(paintedTexts().find("could not be saved"), std::string::npos) << paintedTexts();
    }
    for (const char* step : {"Record", "Stop"}) tap(step);
    EXPECT_TRUE(shows("could not be saved"));  // its name is still taken
}

TEST_F(CameraInput, aMovieThatRunsIsLostOnlyAfterAQuestion) {
    showInput("mode='video' filename='clip'");
    tapAt(300, 20);
    for (const char* step : {"Record", "Cancel"}) tap(step);
    EXPECT_TRUE(shows("Leave anyway")) << paintedTexts();
    Display::main().pressKey("Escape");
    wait();
    tap("Stop");
    settle();
    EXPECT_EQ(heard(), file("data/tmp/clip.MOV"));

    tapAt(300, 20);
    for (const char* step : {"Record", "Cancel", "OK"}) tap(step);
    EXPECT_FALSE(shows("Stop")) << paintedTexts();
    EXPECT_EQ(sent(), "c=@/data/tmp/clip.MOV");

    tapAt(300, 20);
    for (const char* step : {"Record", "Cancel"}) tap(step);
    script("close()");
    wait();
    EXPECT_FALSE(shows("Leave anyway")) << "its page has closed";
}

TEST_F(CameraInput, survivesThatItIsRemovedWhileTheCameraIsOpen) {
    showForm("<div id='d'><input type='camera' savedcallback='hear' style='width:320px;height:40px'/></div>");
    tapAt(300, 20);
    script("$('d').innerHTML = 'gone'");
    command(R"({"do":"gc"})");
    tap("Take photo");
    EXPECT_EQ(painted(), "gone");
    EXPECT_EQ(heard(), "");
}

TEST_F(ScriptCamera, propertiesReadBackAsPagesExpect) {
    showForm("<input type='camera' id='c' quality='odd'/>");
    script(
        "var c = $('c'), w = new CameraWindow(); function flag(v) { w.savealbum = v; return w.savealbum }");
    EXPECT_EQ(script("c.path"), file("data/tmp"));
    expectValues({
        {"[c.objName, c.mode, c.quality, c.value, c.savealbum]", "camera,still,normal,,false"},
        {"c.mode = 'VideoAudio'; c.quality = 'best'; [c.mode, c.quality]", "videoaudio,best"},
        {"c.mode = 'panorama'; c.mode", "still"},
        {"[w.objName, w.mode, w.quality, w.value, w.isSuccess(), typeof w.id]",
         "camerawindow,still,normal,,false,undefined"},
        {"w.quality = 'LOW'; var q = w.quality; w.quality = 'medium'; [q, w.quality]", "low,normal"},
        {"[true, 'false', 4, 1.5, {}, undefined].map(flag)", "true,true,true,true,true,true"},
        {"[false, null, 0, 1, 3].map(flag)", "false,false,false,false,false"},
    });
}

TEST_F(ScriptCamera, aWindowThatNobodyHoldsAnswersAndMayStartAgain) {
    showForm("");
    script(
        "(function () { var w = new CameraWindow(), left = 1; w.filename = 'a';"
        "w.onCallback = function () { hear(w.isSuccess() + ' ' + w.value); if (left--) w.startCamera() };"
        "w.onCallback = 7; w.startCamera() })()");
    command(R"({"do":"gc"})");
    wait();
    tap("Take photo");
    EXPECT_EQ(heard(), "true " + file("data/tmp/a.jpeg"));
    tap("Cancel");
    EXPECT_EQ(heard(), "");
    EXPECT_FALSE(shows("Take photo"));
}

TEST_F(ScriptCamera, aRefusalIsAnsweredAndAMissingCameraOnlyTold) {
    showForm("");
    script("var w = new CameraWindow(); w.onCallback = function () { hear(w.isSuccess()) }");
    for (const bool isAllowed : {false, true}) {
        feed("permissions", isAllowed ? "true" : "false");
        Camera::setMissing(isAllowed);
        script("w.startCamera()");
        wait();
        EXPECT_TRUE(shows("No camera"));
        tap("OK");
        EXPECT_EQ(heard(), isAllowed ? "" : "false");
    }
}
