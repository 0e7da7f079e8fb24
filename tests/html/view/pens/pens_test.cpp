// Signatures and handwriting: strokes in, files and form values out.
#include <set>

#include "Classes/handwriting/RuledSheet.h"
#include "html/view/capture/CapturePage.h"
#include "html/view/pens/ColorPicker.h"
#include "html/view/pens/HandWritingView.h"
#include "os/db/DataBase.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/CGContext.h"
#include "view/cache/HandWritingDataManager.h"

namespace {

class Pens : public CapturePage {
  protected:
    void stroke(int x, int y, int toX, int toY) {
        touch("down", x, y);
        touch("move", (x + toX) / 2, (y + toY) / 2);
        touch("move", toX, toY);
        touch("up", toX, toY);
    }
    static uint32_t pixelOf(const std::string& path, int x, int y) {
        const auto picture = UIImage::imageWithContentsOfFile(path);
        return picture ? picture->pixelAt(x, y) : 1;
    }
};

class Signature : public Pens {
  protected:
    void showField(const std::string& attributes) {
        showForm("<div id='box'><handsign id='s' name='s' prompt='Sign' savedcallback='hear' " + attributes +
                 "/></div>");
    }
    /// The brush begins at 16, 86 and measures 288 by 260.
    void sign(int y) {
        tapAt(100, 50);
        stroke(30, y, 290, y);
    }
    void confirm() { tapAt(280, 360); }
};

class Handwriting : public Pens {
  protected:
    void showField(const std::string& attributes = "", const LaunchArguments& options = {}) {
        showForm("<div id='box'><handwriting id='w' name='w' savedcallback='hear' " + attributes + "/></div>",
                 options);
    }
    void openScreen() {
        tapAt(100, 50);
        wait();
    }
    void write(int characters) {
        while (characters-- > 0) {
            stroke(40, 230, 280, 230);
            wait(1100);
        }
    }
    /// The screen has an "OK", too.
    void agree() {
        tapAt(90, 265);
        wait();
    }
    void leave(const char* button) {
        tap(button);
        wait();
    }
    std::string folder() { return file("data/handwriting/" + script("$('w').foldername")); }
    std::string files() {
        std::string all;
        const auto names = NSFileManager::contentsOfFolder(folder());
        for (const std::string& name : names.value()) all += name + " ";
        return all;
    }
};

}  // namespace

TEST_F(Signature, isSavedShownAndSent) {
    showField("pencolor='#ff0000' pensize='8' style='background-color:#00ff00'");
    tapAt(100, 50);
    confirm();
    EXPECT_EQ(sent() + script("heard.length"), "0") << "nothing was drawn";
    tapAt(100, 50);
    tapAt(160, 216);
    confirm();
    EXPECT_EQ(sent() + heard(), "") << "a tap draws nothing";
    sign(120);
    tapAt(220, 360);
    confirm();
    EXPECT_EQ(sent() + heard(), "") << "it was erased";

    sign(216);
    tapAt(160, 150);
    EXPECT_EQ(hueAt(160, 216) + hueAt(160, 150), "redred") << "the dot of an i";
    confirm();
    const std::string path = heard();
    EXPECT_EQ(pictureIn(path), "green 288x260");
    EXPECT_EQ(pixelOf(path, 144, 130), Red);
    EXPECT_EQ(sent(), "s=@" + replaced(path, root(), ""));
    EXPECT_EQ(hueAt(160, 52), "red");

    sign(120);
    tapAt(160, 440);
    tap("Cancel");
    EXPECT_EQ(colorAt(160, 120), "#FF0000") << "a tap beside the square asks before it throws strokes away";
    tapAt(160, 440);
    tap("OK");
    EXPECT_EQ(heard() + script("$('s').getSignPath()"), path);
    tapAt(100, 50);
    tapAt(160, 440);
    tapAt(290, 78);
    tap("Cancel");
    EXPECT_EQ(script("$('s').getSignPath()"), path) << "the tick may have been tapped twice";
    tapAt(290, 78);
    tap("OK");
    EXPECT_EQ(painted() + sent(), "Sign");
}

TEST_F(Signature, aSlantedStrokeFadesAtItsEdgeWithoutSteps) {
    showField("pensize='3' style='background-color:transparent'");
    tapAt(100, 50);
    stroke(30, 216, 290, 218);
    confirm();
    const auto picture = UIImage::imageWithContentsOfFile(heard());
    std::set<uint32_t> shades;
    for (int x = 30; x < 250; ++x) shades.insert(picture->pixelAt(x, 129));
    EXPECT_GT(shades.size(), 20u);
}

TEST_F(Signature, withoutShowModeIsSavedAnewForTheForm) {
    showField("show='false' filename='mine' pensize='8'");
    sign(216);
    confirm();
    NSFileManager::removeItem(heard());
    EXPECT_EQ(sent(), "s=@/data/tmp/mine.png");
    EXPECT_EQ(pixelOf(file("data/tmp/mine.png"), 144, 130), 0xFF000000);
}

TEST_F(Signature, growsOverANarrowedOneAndItsCopyIsRenewed) {
    showField("pwidth='144' pensize='12' filename='a.jpg'");
    sign(120);
    confirm();
    script("window.savePageData('k')");
    sign(320);
    confirm();
    const std::string path = file("data/tmp/a.jpg");
    EXPECT_TRUE(NSFileManager::readFile(path).view().starts_with("\x89PNG"));
    EXPECT_EQ(pictureIn(path), "other 144x130");
    EXPECT_EQ(pixelOf(path, 72, 17) >> 28, 15u);
    EXPECT_EQ(pixelOf(path, 72, 117) >> 28, 15u);

    script("savePageData('k'); $('s').style.color = 'red'");
    EXPECT_EQ(sent(), "");
    script("loadPageData('k')");
    const std::string copy = script("$('s').getSignPath()");
    EXPECT_TRUE(copy.ends_with("/a.jpg") && copy != path) << copy;
    EXPECT_EQ(pixelOf(copy, 72, 117) >> 28, 15u);
}

TEST_F(Signature, staysThatOfItsFieldWhenAnotherOneIsSavedUnderItsName) {
    showForm(
        "<handsign name='a' show='false' filename='sig' pencolor='#ff0000' pensize='8'/>"
        "<handsign name='b' show='false' filename='sig' pencolor='#0000ff' pensize='8'/>");
    for (const int field : {50, 150}) {
        tapAt(100, field);
        stroke(30, 216, 290, 216);
        confirm();
    }
    const std::string values = sent(), first = values.substr(3, values.find(" b=") - 3);
    EXPECT_EQ(pixelOf(file(first.substr(1)), 144, 130), Red) << values;
    EXPECT_EQ(pixelOf(file("data/tmp/sig.png"), 144, 130), Blue);

    tapAt(100, 50);
    stroke(30, 120, 290, 120);
    EXPECT_EQ(hueAt(160, 216), "red") << "it goes on with its own";
}

TEST_F(Signature, isWipedOnThePadTogetherWithTheEarlierOne) {
    showField("");
    sign(216);
    confirm();
    wait(1000);
    sign(150);
    tapAt(220, 360);
    confirm();
    EXPECT_EQ(painted() + sent(), "Sign");
}

TEST_F(Signature, thatCannotBeWrittenIsToldAndNotTaken) {
    showField("filename='../../../outside'");
    sign(216);
    confirm();
    EXPECT_EQ(sent() + heard(), "");
    EXPECT_NE(colorAt(160, 216), "#FFFFFF") << "it is still on the square";
}

TEST_F(Signature, answersScriptsAndLeavesWithItsField) {
    showField("pensize='0' style='pen-size:9'");
    expectValues({{"var s = $('s'); s.penSize + s.penColor + s.objName", "2#000000handsign"},
                  {"s.penColor = 'nonsense'; s.penColor", "#000000"},
                  {"s.penSize = 10; s.penColor = '#0000ff'; typeof s.penSize", "string"}});
    script("s.onsignfinish = function () { hear('done') }; s.onsignfinish = {}; s.timerinterval = 2");
    sign(216);
    rotate("landscape");
    EXPECT_EQ(hueAt(240, 136), "blue");
    rotate("portrait");
    confirm();
    EXPECT_EQ(heard(), "");
    wait(4000);
    EXPECT_EQ(heard(), "done");
    sign(150);
    confirm();
    script("s.clear()");
    wait(4000);
    EXPECT_EQ(heard(), "") << "it is the next one's turn to sign";
    sign(150);
    confirm();
    tapAt(290, 78);
    wait(4000);
    EXPECT_EQ(heard(), "") << "the user is being asked whether to delete it";
    tap("Cancel");
    wait(4000);
    EXPECT_EQ(heard(), "done");
    // Within the two seconds he looks at it again, or the page loads its draft, or another record's.
    script("savePageData('other')");
    for (const auto& [load, told] : {std::pair("", "done"), {"'own'", "done"}, {"'other'", ""}}) {
        sign(120);
        confirm();
        script("savePageData('own')");
        tapAt(100, 50);
        if (*load) script("loadPageData(" + std::string(load) + ")");
        tapAt(160, 440);
        wait(4000);
        EXPECT_EQ(heard(), told) << load;
    }

    script("s.focus()");
    touch("down", 280, 360);
    script("$('box').innerHTML = ''; s = null");
    command(R"({"do":"gc"})");
    touch("up", 280, 360);
    EXPECT_EQ(colorAt(160, 440), colorAt(160, 216));
}

TEST_F(Handwriting, keepsItsCharactersAndChangesOnlyWithOk) {
    showField("filename='all.png'");
    openScreen();
    write(7);
    stroke(40, 230, 280, 230);
    leave("OK");
    EXPECT_EQ(heard(), folder() + "/all.png");
    EXPECT_EQ(files(), "0.png 1.png 2.png 3.png 4.png 5.png 6.png 7.png all.png ");
    EXPECT_NE(pixelOf(folder() + "/all.png", 36, 72), pixelOf(folder() + "/all.png", 76, 72)) << "second row";

    for (const auto& [button, left] : {std::pair{"Back", 9}, {"OK", 3}}) {
        openScreen();
        for (int i = 0; i < 6; ++i) tapAt(266, 438);
        leave(button);
        EXPECT_EQ(std::ranges::count(files(), ' '), left);
    }
    openScreen();
    write(1);
    for (const char* button : {"Back", "Cancel", "Back"}) leave(button);
    EXPECT_TRUE(shows("What you have written"));
    agree();
    EXPECT_EQ(std::ranges::count(files(), ' '), 3);
    openScreen();
    for (const char* button : {"Draw", "Switch and clear"}) leave(button);
    stroke(40, 230, 280, 230);
    leave("Back");
    EXPECT_TRUE(shows("What you have written"));
    for (const char* button : {"Cancel", "Write", "Switch and clear", "OK"}) leave(button);
    EXPECT_EQ(files(), "all.png ");
    tapAt(290, 78);
    leave("OK");
    EXPECT_EQ(files() + sent(), "");
}

TEST_F(Handwriting, itsCharactersAreDeletedWithoutThePicture) {
    showField("filename='all.png'");
    openScreen();
    write(2);
    leave("OK");
    ASSERT_EQ(files(), "0.png 1.png all.png ");
    view<HandWritingView>("w").removeAllSmallImage();
    EXPECT_EQ(files(), "all.png ");
}

TEST_F(Handwriting, thatHasFilledAnUprightSheetIsSavedWholeOnOneThatLies) {
    showField();
    const auto sheet = std::make_shared<RuledSheet>();
    sheet->setFrame({0, 0, 320, 372});
    while (sheet->add(CGBitmapContext(CGSize(40, 48)).makeImage())) continue;
    sheet->setFrame({0, 0, 480, 212});
    EXPECT_GT(sheet->picture()->size().height, 212);
}

TEST_F(Handwriting, canBeReadOnATablet) {
    LaunchArguments options;
    options.tablet = true;
    showField("filename='all.png'", options);
    openScreen();
    stroke(500, 700, 650, 700);  // far from the middle, as large as a hand writes
    wait(1100);
    leave("OK");
    const auto character = UIImage::imageWithContentsOfFile(folder() + "/0.png");
    ASSERT_TRUE(character);
    const int width = character->pixelWidth(), middle = character->pixelHeight() / 2;
    int inked = 0;
    for (int x = 0; x < width; ++x) inked += character->pixelAt(x, middle) >> 24 > 0x80;
    EXPECT_GT(inked, width / 2);
    const auto sheet = UIImage::imageWithContentsOfFile(folder() + "/all.png");
    ASSERT_TRUE(sheet);
    EXPECT_LT(sheet->size().height, 60) << "the field would show it as a speck";
}

TEST_F(Handwriting, beginsAnewAfterAResetAndCanStillBeLoaded) {
    showField("filename='all.png'");
    openScreen();
    write(2);
    leave("OK");
    const std::string before = script("$('w').foldername");
    script("$('form').reset()");
    openScreen();
    script("$('form').reset()");
    write(1);
    leave("OK");
    EXPECT_EQ(files(), "0.png all.png ");
    tapAt(290, 78);
    EXPECT_EQ(script("$('w').load('" + before + "')"), "true");
    leave("OK");
    EXPECT_EQ(files(), "0.png 1.png all.png ") << "the user was asked about the other one";
    script("$('form').reset()");
    openScreen();
    for (const char* button : {"Draw", "Switch and clear"}) leave(button);
    script("$('w').load('" + before + "')");
    leave("OK");
    openScreen();
    write(1);
    leave("OK");
    EXPECT_EQ(files(), "0.png 1.png 2.png all.png ") << "nothing was drawn";

    script("$('box').innerHTML = \"<handwriting id='w' load='" + before + "'/>\"; $('form').reset()");
    EXPECT_EQ(script("$('w').filepath"), folder() + "/all.png") << "as the markup has it";
}

TEST_F(Handwriting, thePictureMayHaveTheNameOfACharacter) {
    showField("filename='0.png'");
    openScreen();
    write(2);
    leave("OK");
    EXPECT_EQ(files(), "0.png 1.png _0.png ");
    EXPECT_EQ(heard(), folder() + "/0.png");
    openScreen();
    tapAt(266, 438);
    leave("OK");
    EXPECT_EQ(files(), "0.png _0.png ");
}

TEST_F(Handwriting, aDrawingTakesTheCharactersPlaceAndIsLoadedAgain) {
    showField();
    openScreen();
    write(2);
    leave("OK");
    openScreen();
    leave("Draw");
    leave("Switch and clear");
    tapAt(160, 438);
    tapAt(100, 316);  // red
    tapAt(160, 150);
    write(1);
    tapAt(160, 180);
    tapAt(160, 438);
    tapAt(160, 210);  // closes the colours
    leave("OK");
    const std::string path = script("$('w').filepath"), name = script("$('w').foldername");
    EXPECT_EQ(folder() + "/" + files(), path + " ");
    EXPECT_EQ(pixelOf(path, 160, 186), 0xFFFE0000);
    EXPECT_EQ(pixelOf(path, 160, 136), 0xFFFE0000) << "a dot";
    for (const int y : {106, 166}) EXPECT_EQ(pixelOf(path, 160, y) >> 24, 0u) << y;

    script("$('box').innerHTML = \"<handwriting id='w' name='w'/>\"");
    tapAt(290, 78);  // it has no folder to empty
    for (const char* other : {"", "..", "../..", "missing"})
        EXPECT_EQ(script(std::string("$('w').load('") + other + "')"), "false") << other;
    EXPECT_EQ(script("$('w').load('" + name + "') + $('w').filepath"), "true" + path);
    openScreen();
    EXPECT_EQ(hueAt(160, 230), "red");
    leave("Back");
}

TEST_F(Handwriting, theSliderWidensThePenAndSavedDataCanBeWrittenOn) {
    showField();
    openScreen();
    leave("Draw");
    leave("Switch and clear");
    tapAt(53, 438);
    stroke(150, 380, 300, 380);
    write(1);
    leave("OK");
    const std::string path = heard();
    EXPECT_EQ(pixelOf(path, 160, 186 + 3), 0xFF000000) << "8 wide, not 5";
    EXPECT_EQ(pixelOf(path, 160, 186 + 5) >> 24, 0u);

    script("savePageData('k'); $('box').innerHTML = \"<handwriting id='w' name='w'/>\"; loadPageData('k')");
    const std::string copy = script("$('w').filepath");
    EXPECT_NE(copy, path);
    EXPECT_EQ(pixelOf(copy, 160, 186 + 3), 0xFF000000);
    openScreen();
    write(1);
    leave("OK");
    EXPECT_EQ(pixelOf(script("$('w').filepath"), 160, 186 + 3), 0xFF000000);
}

TEST_F(Handwriting, itsScreenGoesWithTheField) {
    showField();
    openScreen();
    EXPECT_NE(paintedTexts(), "");
    script("var known = $('w'); $('box').innerHTML = 'gone'");
    wait();
    EXPECT_EQ(paintedTexts(), "gone");
}

TEST_F(Handwriting, staysOnItsScreenUntilItsRowIsStored) {
    DataBase database;
    ASSERT_TRUE(database.open(newString("system.db3"), true));
    database.executeUpdate("create table HandWritingInfoTab(unfit)");
    showField("filename='all.png'");
    openScreen();
    write(1);
    leave("OK");
    EXPECT_EQ(heard() + sent(), "");
    database.executeUpdate("drop table HandWritingInfoTab");
    wait(4000);  // the toast goes
    leave("OK");
    EXPECT_EQ(heard(), folder() + "/all.png");

    const std::string first(NSFileManager::readFile(folder() + "/0.png").view());
    NSFileManager::createFolder(folder() + "/1.png.new/x");  // the disk takes the first character only
    openScreen();
    tapAt(266, 438);
    stroke(40, 120, 280, 330);
    wait(1100);
    write(1);
    leave("OK");
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(NSFileManager::readFile(folder() + "/0.png").view(), first);
}

TEST_F(Handwriting, oldFoldersAreCleanedAway) {
    showField();
    auto& manager = HandWritingDataManager::getInstance();
    const auto make = [&](const std::string& name) {
        NSFileManager::createFolder(file("data/handwriting/" + name));
        manager.store(name, {"x"});
    };
    for (const char* name : {"it's old", "open", "..", ""}) make(name);
    feed("date", R"("2015-03-01T14:05:00")");
    make("new");
    manager.clearCacheForDays({"open"});
    EXPECT_EQ(NSFileManager::contentsOfFolder(file("data/handwriting")),
              (std::vector<std::string>{"new", "open"}));
    EXPECT_EQ(manager.recordOf("it's old").fullImagePath, "");
}

TEST_F(Handwriting, isKeptWhileAnotherFieldOfThePageIsWrittenIn) {
    showForm(
        "<handwriting id='w' name='w' filename='all.png' style='height:100'/>"
        "<handwriting id='next' name='next' style='height:100'/>");
    openScreen();
    write(1);
    leave("OK");
    feed("date", R"("2035-03-01T14:05:00")");  // by now it is older than caches may get
    tapAt(100, 160);
    wait();
    write(1);
    leave("OK");
    EXPECT_NE(script("$('next').filepath"), "");
    EXPECT_EQ(files(), "0.png all.png ");

    const auto shown = pixelOf(script("$('w').filepath"), 36, 24);
    script("$('next').load($('w').foldername)");
    tapAt(290, 178);
    leave("OK");
    EXPECT_EQ(files(), "") << "the other field's button has emptied the folder";
    EXPECT_EQ(pixelOf(script("$('w').filepath"), 36, 24), shown);
}

TEST_F(Handwriting, isKeptForTheAppWhoseFieldTakesTheNextOne) {
    showField("filename='all.png'");
    openScreen();
    write(1);
    leave("OK");
    const std::string first = script("$('w').foldername");
    script("$('form').reset()");
    feed("date", R"("2035-03-01T14:05:00")");  // by now it is older than caches may get
    openScreen();
    write(1);
    leave("OK");
    EXPECT_NE(script("$('w').foldername"), first);
    EXPECT_EQ(script("$('w').load('" + first + "')"), "true");
    EXPECT_EQ(files(), "0.png all.png ");
}

TEST_F(Pens, theColourStripPicksUntilTheFingerLifts) {
    showForm("");
    const auto picker = std::make_shared<ColorPicker>(CGRect(200, 0, 40, 350));
    uint32_t picked = 0;
    picker->onColorChange([&](const UIColor& color) { picked = color.argb(); });
    activePage()->getSysView()->addSubview(picker);
    touch("down", 220, 150);
    EXPECT_EQ(picked, 0xFF0000FE);
    touch("up", 220, 420);
    EXPECT_EQ(picked, 0xFFFEFEFE);
    EXPECT_FALSE(picker->superview());
}
