// Albums, and documents and pictures in their previews, against the stand-in server.
#include <set>

#include "conn/AuthenticationManager.h"
#include "conn/Registration.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/view/capture/CapturePage.h"
#include "html/view/preview/ServerPictures.h"
#include "markup/HtmlIds.h"
#include "os/global/ResMng.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/CGContext.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"
#include "server/Packages.h"
#include "server/StandInServer.h"

namespace {

class Served : public CapturePage {
  protected:
    void showBody(const std::string& markup) {
        NSFileManager::createFolder(file("served/files"));
        for (const auto& [name, color] : {std::pair{"red", Red}, {"green", Green}, {"blue", Blue}})
            serve(name + std::string(".png"), plain(color)->pngData().view());
        LaunchArguments options;
        options.server = server.address();
        showPage("<body style='padding:0'>" + markup + "</body>", options);
        settle();
    }
    static void serve(const std::string& name, std::string_view content) {
        NSFileManager::writeFile(file("served/files/" + name), content);
    }
    void tapAndSettle(int x, int y) {
        tapAt(x, y);
        settle();
    }
    void turn(bool forward) {
        swipe(forward ? 280 : 40, forward ? 40 : 280, 230);
        settle();
    }
    /// The last parts of the addresses that were asked for since the last call, sorted.
    std::string fetched(const char* cmd = "URLREQ") {
        std::multiset<std::string> names;
        for (const standin::Request& request : server.requests(cmd))
            names.insert(request.field("url").substr(request.field("url").rfind('/') + 1));
        server.reset();
        std::string all;
        for (const std::string& name : names) all += name + " ";
        return all;
    }

    standin::StandInServer server{file("served")};
};
using Album = Served;

class Document : public Served {
  protected:
    void follow(const std::string& link) {
        showBody("<div href='" + link + "'>open</div>");
        std::string lines;
        for (int line = 0; line < 5000; ++line) lines += "line" + std::to_string(line) + "\n";
        serve("long.txt", lines);
        tap("open");
        settle();
    }
    /// Whatever is asked for from now on, the server sends this page.
    void answerWith(const std::string& facts, std::string_view page, const char* cmd = "PREVIEW") {
        standin::Rule rule;
        rule.when = {{"cmd", cmd}};
        rule.headers = {{"Filepreview", facts}};
        rule.body = page;
        server.addRule(rule);
    }
    /// One of six in the bar.
    void tapTool(int index) { tapAndSettle(26 + 53 * index, 430); }
};

std::string photo(const std::string& icon, const std::string& src, const std::string& more = "") {
    return "<photo icon='http://h/" + icon + ".png' src='http://h/" + src + ".png' " + more + "/>";
}

}  // namespace

TEST_F(Album, laysOutItsGridAndObeysScripts) {
    std::string seven;
    for (int i = 0; i < 7; ++i) seven += "<photo id='P" + std::to_string(i) + "' caption='c'/>\n";
    showBody("<album id='a' colsize='5' ishidecaption='true'>" + seven + "</album>" +
             "<album id='b' colsize='4' ishidecaption='true'>" + seven + "</album>");
    EXPECT_EQ(frames("a b"), "0 0 320 237; 0 237 320 120");
    expectValues({
        {"var a = $('a'), p = a.getPhoto('p3'); p.id + a.getPhoto('none')", "P3null"},
        {"[a.removePhotoById('p3'), a.removePhotoAt(), a.removePhotoAt(6), a.addPhoto(a), "
         "a.addPhoto()].join()",
         "true,true,false,true,true"},
        {"a.addPhoto(p, 1); a.addPhoto(new Photo(), 99); a.removePhotoAt(0); a.removePhotoAt(1);"
         "a.getPhotos().map(function (each) { return each.id }).join()",
         "P3,P2,P4,P5,P6,"},
    });
    EXPECT_EQ(frames("a"), "0 0 320 158");
}

TEST_F(Album, fetchesWhatIsSeenAndLateAnswersFindTheirPhoto) {
    showBody("<album id='a' ishidecaption='true'>" + photo("red", "red") + photo("gone", "gone") +
             "</album><div style='height:2000px'/><album>" + photo("blue", "blue") + "</album>");
    settle();
    EXPECT_EQ(fetched(), "gone.png red.png ");
    EXPECT_EQ(hueAt(53, 40) + hueAt(159, 40), "redother");

    script("var p = new Photo(); p.icon = 'http://h/green.png'; $('a').addPhoto(p, 0)");
    paintedTexts();
    script("$('a').addPhoto($('a').getPhotos()[1], 0)");
    settle();
    settle();
    EXPECT_EQ(hueAt(53, 40) + hueAt(159, 40) + hueAt(265, 40), "redgreenred");
    EXPECT_EQ(fetched(), "green.png ");
}

TEST_F(Album, showsAFileThatHasComeSinceThePageWasDrawn) {
    showBody("<album id='a' ishidecaption='true'><photo icon='sys:data/late.png'/></album>");
    NSFileManager::writeFile(file("data/late.png"), plain(Green)->pngData().view());
    script("$('a').addPhoto(new Photo())");
    settle();
    EXPECT_EQ(hueAt(53, 40), "green");

    NSFileManager::writeFile(file("data/late.png"), plain(Red)->pngData().view());
    script("var p = $('a').getPhotos()[0]; $('a').removePhotoAt(0); $('a').addPhoto(p, 0)");
    settle();
    EXPECT_EQ(hueAt(53, 40), "red") << "taken again";

    const auto changeElsewhere = [this](const std::function<void()>& change) {
        script("openData('<html><body>other</body></html>', true)");
        settle();
        change();
        script("close()");
        settle();
        return hueAt(53, 40);
    };
    const std::string photo = file("data/late.png");
    EXPECT_EQ(changeElsewhere([&] { NSFileManager::writeFile(photo, plain(Blue)->pngData().view()); }),
              "blue");
    EXPECT_EQ(changeElsewhere([&] { NSFileManager::removeItem(photo); }), "other");
}

TEST_F(Album, opensAPhotoAndSwipesThroughTheOthers) {
    showBody("<album>" + photo("gone", "red", "caption='a\" b'") + photo("gone", "green") +
             photo("gone", "blue") + "</album>");
    fetched();
    tapAndSettle(53, 40);
    settle();
    EXPECT_EQ(fetched(), "green.png red.png ");
    tapAt(160, 230);
    EXPECT_EQ(painted(), "a\" b");

    // An answer for another photo is kept for that one, and not shown.
    const JRef<View*> shown = activePage()->getSingleView(TagFilepreview);
    shown->setNSImageBody(plain(Blue)->pngData(), false, newString("http://h/late.png"), true);
    EXPECT_EQ(pictureIn(ServerPictures::fileOf(*shown, "http://h/late.png")), "blue 640x480");
    for (const auto& [forward, hue] :
         {std::pair{false, "red"}, {true, "green"}, {true, "blue"}, {true, "blue"}, {false, "green"}}) {
        turn(forward);
        EXPECT_EQ(hueAt(160, 230), hue);
    }
    EXPECT_EQ(fetched(), "blue.png ");
    rotate("landscape");
    EXPECT_EQ(hueAt(240, 150), "green");
    tapAndSettle(456, 24);
    EXPECT_FALSE(activePage()->getSingleView(TagFilepreview));
}

TEST_F(Album, aPhotoThatComesWhileItsStandInIsEnlargedStaysSo) {
    showBody("<album>" + photo("red", "green") + photo("red", "blue") + "</album>");
    server.addRule({.when = {{"cmd", "URLREQ"}}, .delay = 3000});
    tapAt(53, 40);
    EXPECT_NE(hueAt(160, 60), "red");
    const auto finger = [this](int number, const char* phase, int x) {
        command(R"({"do":"touch","finger":)" + std::to_string(number) + R"(,"x":)" + std::to_string(x) +
                R"(,"y":230,"phase":")" + phase + "\"}");
        wait(50);
    };
    for (const auto& [phase, way] : {std::pair{"down", 20}, {"move", 80}, {"move", 140}, {"up", 140}}) {
        finger(0, phase, 160 - way);
        finger(1, phase, 160 + way);
    }
    EXPECT_EQ(hueAt(160, 60), "red");
    settle();
    EXPECT_EQ(hueAt(160, 60), "green");
    turn(true);
    EXPECT_EQ(hueAt(160, 60), "green");  // the finger moves the photo
}

// By a page that refreshes itself.
TEST_F(Album, goesOnFromTheShownPhotoThoughItIsFilledAnew) {
    for (const char* refill : {"empty(); fill()", "fill(); empty()"}) {
        showBody("<album id='a'>" + photo("gone", "red") + photo("gone", "green") + photo("gone", "blue") +
                 "</album>");
        script(
            "function empty() { for (var i = 0; i < 3; i++) $('a').removePhotoAt(0); }"
            "function fill() { ['red', 'green', 'blue'].forEach(name => { var p = new Photo();"
            "p.src = 'http://h/' + name + '.png'; $('a').addPhoto(p); }); }"
            "setTimeout(() => { " +
            std::string(refill) + " }, 20000)");
        tapAndSettle(159, 40);
        wait(20000);
        for (const auto& [forward, hue] : {std::pair{true, "blue"}, {false, "green"}, {false, "red"}}) {
            turn(forward);
            EXPECT_EQ(hueAt(160, 230), hue) << refill;
        }
    }
}

TEST_F(Album, opensNoOtherPhotoThanTheOneThatWasTouched) {
    showBody("<album id='a'>" + photo("gone", "red") + photo("gone", "green") + "</album>");
    touch("down", 53, 40);
    script("var p = new Photo(); p.src = 'http://h/blue.png'; $('a').addPhoto(p, 0)");
    touch("up", 53, 40);
    settle();
    EXPECT_FALSE(activePage()->getSingleView(TagFilepreview));
    tapAndSettle(53, 40);
    EXPECT_TRUE(activePage()->getSingleView(TagFilepreview));
}

TEST_F(Album, closesAPhotoThoughAnotherFingerHasTakenTheBarsAway) {
    showBody("<album>" + photo("gone", "red") + "</album>");
    tapAndSettle(53, 40);
    tapAt(160, 230);
    touch("down", 296, 24);
    for (const char* phase : {"down", "up"})
        command(R"({"do":"touch","finger":1,"x":100,"y":400,"phase":")" + std::string(phase) + "\"}");
    wait();
    touch("up", 296, 24);
    settle();
    EXPECT_FALSE(activePage()->getSingleView(TagFilepreview));
}

TEST_F(Album, leadsOnFromAPhotoThatCannotBeHad) {
    showBody("<album>" + photo("gone", "lost") + photo("gone", "green") + photo("gone", "gone") + "</album>");
    tapAndSettle(53, 40);
    const std::string loading = ResMng::getResVal("common.imgloading")->str();
    EXPECT_FALSE(shows(loading));
    turn(true);
    EXPECT_EQ(hueAt(160, 230), "green");
    turn(true);
    EXPECT_FALSE(shows(loading));
    turn(false);
    EXPECT_EQ(hueAt(160, 230), "green");
}

// A server sends half of a file that somebody still copies there, and a program that fails its own words.
TEST_F(Document, orPhotoThatCameHalfIsAskedForAgain) {
    const std::string picture(plain(Red)->jpegData(1).view()),
        sheet = "<book><sheets/><table><tr><td>tea</td></tr></table></book>";
    constexpr char seenHalf[] = "seen, asked seen, asked seen ",
                   onlyWhole[] = "empty, asked seen, asked seen ",
                   elsewhere[] = "empty, asked empty, asked empty ";
    const struct {
        const char *cmd, *body, *type, *facts;
        std::string whole;
        const char* seen;
    } cases[] = {
        {"URLREQ", "<album><photo icon='http://h/i'/></album>", "image/jpeg", "", picture, seenHalf},
        {"URLREQ", "<album><photo src='http://h/p'/></album>", "image/jpeg", "", picture, seenHalf},
        {"PREVIEW", "<div href='preview:http://h/p'>open</div>", "image/jpeg", "type=1", picture, seenHalf},
        {"PREVIEW", "<div href='preview:http://h/s'>open</div>", "text/xml", "type=3", sheet, onlyWhole},
        {"PREVIEW", "<div href='preview:http://h/t'>open</div>", "text/plain", "", "tea is out",
         "seen, asked seen, asked seen, asked "},
        {"DOWNLOAD", "<div href='openfile:http://h/p.pdf'>open</div>", "application/pdf", "",
         "%PDF-1.4 tea %%EOF", elsewhere},
        {"DOWNLOAD", "<div href='openfile:http://h/p.jpg'>open</div>", "image/jpeg", "", picture, elsewhere},
        {"DOWNLOAD", "<div href='openfile:http://h/p.docx'>open</div>", "application/octet-stream", "",
         standin::zip({{"a", "tea"}}), elsewhere},
    };
    for (const auto& [cmd, body, type, facts, whole, expected] : cases) {
        std::string seen;
        for (const size_t size : {whole.size() * 4 / 5, whole.size(), whole.size()}) {
            standin::Rule rule{.when = {{"cmd", cmd}},
                               .headers = {{"Content-Type", type}, {"Filepreview", facts}}};
            rule.body = whole.substr(0, size);
            server.addRule(rule);
            showBody(body);
            tapAndSettle(53, 10);
            seen += shows("tea") || hueAt(160, 240) == "red" ? "seen" : "empty";
            seen += fetched(cmd).empty() ? " " : ", asked ";
        }
        EXPECT_EQ(seen, expected) << body;
    }
}

TEST_F(Document, thatIsAPictureIsTheOneThatHasJustCome) {
    const auto shown = [this](const char* cmd, const std::string& body, unsigned color, double part = 1) {
        server.reset();
        const std::string picture(plain(color)->jpegData(1).view());
        server.addRule({.when = {{"cmd", cmd}},
                        .headers = {{"Content-Type", "image/jpeg"}},
                        .body = picture.substr(0, size_t(double(picture.size()) * part))});
        showBody(body);
        tapAndSettle(53, 10);
        return hueAt(160, 240);
    };
    const std::string camera = "<div href='http://h/camera'>open</div>";
    EXPECT_EQ(shown("URLREQ", camera, Red), "red");
    EXPECT_EQ(shown("URLREQ", camera, Green), "green");
    EXPECT_EQ(shown("URLREQ", camera, Blue, 0.8), "green") << "half a picture replaces no whole one";

    const auto ticket = [](const std::string& seat) {
        return "<form action='http://h/ticket'><input type='submit' value='open'/><input type='hidden' "
               "name='seat' value='" +
               seat + "'/></form>";
    };
    EXPECT_EQ(shown("FORMSUBMIT", ticket("1"), Red), "red");
    EXPECT_EQ(shown("FORMSUBMIT", ticket("2"), Blue, 0.8), "blue") << "of another entry";
    EXPECT_EQ(shown("PREVIEW", "<div href='preview:http://h/ticket'>open</div>", Green), "green");
}

TEST_F(Document, orPictureThatComesLateIsNotKeptForTheNextUser) {
    const struct {
        const char *cmd, *body;
        int prompt;  // so many answers come at once
    } cases[] = {
        {"PREVIEW", "<div href='preview:http://h/long.txt'>open</div>", 1},
        {"DOWNLOAD", "<div href='openfile:http://h/long.txt'>open</div>", 0},
        {"URLREQ", "<album><photo src='http://h/red.png'/></album>", 0},
        {"URLREQ", "<div onclick=\"$('i').src = 'http://h/red.png'\">open</div><img id='i'/>", 0},
    };
    int user = 0;
    const auto register_ = [&] {
        Registration::save(newString("user " + std::to_string(++user)), newString(""), newString(""));
    };
    follow("");
    register_();
    for (const bool isCleaned : {true, false}) {
        for (const auto& [cmd, body, prompt] : cases) {
            showBody(body);
            server.addRule({.when = {{"cmd", cmd}}, .delay = 3000});
            if (prompt > 0) server.addRule({.when = {{"cmd", cmd}}, .times = prompt});
            tapAt(53, 10);
            const size_t last = prompt + 1;
            RunLoop::main().runWhile([&] { return server.requests(cmd).size() < last; }, 30);
            isCleaned ? void(script("util.cleanCache()")) : register_();
            settle();
            const std::string asked = fetched(cmd);
            showBody(body);
            tapAndSettle(53, 10);
            EXPECT_EQ(fetched(cmd), asked) << body << isCleaned;
        }
    }
}

TEST_F(Document, turnsItsPagesByBarChooserAndSwipe) {
    follow("preview:http://h/long.txt");
    const std::tuple<int, const char*, const char*> taps[] = {{20, "1/250", "line0"},
                                                              {200, "2/250", "line20"},
                                                              {250, "250/250", "line4980"},
                                                              {200, "250/250", "line4980"},
                                                              {70, "249/250", "line4960"}};
    for (const auto& [x, label, line] : taps) {
        tapAndSettle(x, 430);
        EXPECT_TRUE(shows(label) && texts().find(line) != std::string::npos) << label << ": " << painted();
    }
    for (const auto& [forward, label] : {std::pair(true, "250/250"), {true, "250/250"}, {false, "249/250"}}) {
        turn(forward);
        EXPECT_TRUE(shows(label)) << "a text turns by swipes, too";
    }
    tapAndSettle(160, 230);
    EXPECT_FALSE(shows("249/250"));
    tapAndSettle(160, 430);  // where the bar was
    tap("249/250");
    wait();
    EXPECT_EQ(activePage()->viewsByTag.views(newString("menuitem")).size(), 101);
    const std::string chosen = shows("150") ? "150" : "248";
    tap(ResMng::getResVal("common.di")->str() + chosen + ResMng::getResVal("common.ye")->str());
    settle();
    EXPECT_TRUE(shows(chosen + "/250")) << painted();
}

TEST_F(Document, thatComesLateLeavesThePageThatHasComeSince) {
    showBody("<div href='preview:http://h/tea.txt' target='_self'>open</div>");
    serve("tea.txt", "green tea");
    server.addRule({.when = {{"cmd", "PREVIEW"}}, .delay = 3000});
    tap("open");
    script("openData(\"<html><body>half a sentence</body></html>\")");
    settle();
    EXPECT_TRUE(texts().find("green tea") != std::string::npos) << painted();
    activePage()->closePage();
    settle();
    EXPECT_TRUE(shows("half a sentence")) << painted();
}

TEST_F(Document, doesNotOpenAnAppThatHasEndedMeanwhile) {
    showBody("<div href='preview:http://h/tea.txt'>open</div>");
    serve("tea.txt", "green tea");
    server.addRule({.when = {{"cmd", "PREVIEW"}}, .delay = 300});
    tap("open");
    script("open('script:exitapp')");
    settle();
    EXPECT_TRUE(texts().find("green tea") == std::string::npos) << painted();
}

TEST_F(Document, mayBeATextFromAnOldEditor) {
    answerWith("totalpage=1;type=0", "\xC2\xCC\xB2\xE8");
    follow("preview:http://h/long.txt");
    EXPECT_TRUE(shows("绿茶")) << painted();
}

TEST_F(Document, eachPageOfTextBeginsAtItsTop) {
    std::string text = "first";
    for (int line = 1; line < 90; ++line) text += "\nline " + std::to_string(line);
    const auto isAtTop = [] { return paintedTexts().starts_with("first"); };
    answerWith("totalpage=3;type=0", "");  // the last page holds only a picture
    server.addRule({.when = {{"cmd", "PREVIEW"}},
                    .times = 2,
                    .headers = {{"Filepreview", "totalpage=3;type=0"}},
                    .body = text});
    follow("preview:http://h/long.txt");
    EXPECT_TRUE(isAtTop()) << painted();
    command(R"({"do":"drag","ms":150,"from":[160,380],"to":[160,90]})");
    settle();
    EXPECT_FALSE(isAtTop());
    tapAndSettle(200, 430);
    EXPECT_TRUE(isAtTop()) << painted();
    tapAndSettle(200, 430);
    EXPECT_EQ(paintedTexts(), "3/3");
}

TEST_F(Document, switchesBetweenTextAndPictureAtItsPage) {
    follow("preview:http://h/long.txt");
    tapAndSettle(200, 430);
    answerWith("totalpage=250;type=1;switch=0", plain(Green)->pngData().view());
    tapTool(5);
    EXPECT_EQ(hueAt(160, 230), "green");
    tapAt(160, 230);
    EXPECT_TRUE(shows("2/250")) << painted();
    answerWith("totalpage=250;type=0;switch=1", "words again");
    tapTool(5);
    EXPECT_TRUE(shows("2/250") && hueAt(160, 230) != "green") << painted();
    tapAndSettle(296, 24);
    EXPECT_EQ(painted(), "open") << "each has taken the place of the other";
}

TEST_F(Document, aSheetThatIsAWebPageGetsItsPicturesFromTheServerAndNoFileOrService) {
    showBody("<div href='preview:http://h/red.png'>open</div>");
    answerWith(
        "totalpage=1;type=3;datatype=1",
        "<html><head></head><img src='/green.png' width='100%' hidden><script>"
        "var r = new XMLHttpRequest(); r.open('GET', 'file://" +
            file("served/files/red.png") +
            "'); r.onerror = () => { if (location.protocol != 'file:') return; location = '/process/w'; "
            "setTimeout(() => document.images[0].hidden = false, 1000) }; r.send()</script></html>");
    tap("open");
    settle();
    // The browser works in real time.
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return paintedTexts(), hueAt(160, 150) != "green"; }, 120));
}

TEST_F(Document, isSignedAndOnlyWhatWasSavedGoesOut) {
    follow("signature:(pen-color:#23DD22;pen-color-fix:TRUE)http://h/blue.png");
    const auto sign = [this] {
        tapTool(5);
        tapTool(0);
        tapTool(2);
        tapAt(42, 296);  // where the picker would have a colour
        drag(60, 230, 260, 230);
    };
    sign();
    EXPECT_EQ(hueAt(160, 230), "green");
    rotate("landscape");
    EXPECT_EQ(activePage()->rect.width, 320) << "not while the pen draws";
    tapTool(4);
    EXPECT_EQ(activePage()->rect.width, 480);
    const std::string path = file("data/previewcache/signature.png");
    EXPECT_EQ(UIImage::imageWithContentsOfFile(path)->pixelAt(320, 240), 0xFF23DD22);
    ASSERT_EQ(server.requests("SIGNATURESUBMIT").size(), 1u);
    EXPECT_NE(server.requests("SIGNATURESUBMIT")[0].body.find(NSFileManager::readFile(path).view()),
              std::string::npos);
    EXPECT_EQ(fetched("SIGNATURESUBMIT"), "blue.png ");
    EXPECT_EQ(hueAt(240, 150), "green") << "the strokes stay at their place";
    rotate("portrait");

    NSFileManager::removeItem(file("data/previewcache"));
    NSFileManager::writeFile(file("data/previewcache"), "in the way");
    sign();
    tapTool(4);
    EXPECT_EQ(fetched("SIGNATURESUBMIT"), "");
}

TEST_F(Document, whoseSignatureIsRefusedAsTheLoginHasEndedSaysSoAndIsSentAfterTheNextOne) {
    const std::string app = std::string("apps/") + App;
    follow("signature:http://h/blue.png");
    write(app + "/config.xml",
          "<config><appid>" + std::string(App) + "</appid><faultconfig src='res:f.xml'/></config>");
    write(app + "/login.xhtml", "<html><body>Login</body></html>");
    for (const char* words : {"Please log in.", ""}) {
        write(app + "/f.xml", std::string("<f><fault><code>1001</code><description>") + words +
                                  "</description><nextaction>res:login.xhtml</nextaction></fault></f>");
        AuthenticationManager::getInstance()->exitApp(newString(App));
        tapTool(5);
        tapTool(0);
        drag(60, 230, 260, 230);
        server.addRule({.when = {{"cmd", "SIGNATURESUBMIT"}},
                        .headers = {{"Content-Type", "text/xml"}},
                        .body = "<fault><faultcode>1001</faultcode></fault>"});
        tapTool(4);
        EXPECT_TRUE(shows("The signature was not") && shows(words)) << paintedTexts();
        tap("OK");
        settle();
        EXPECT_TRUE(shows("Login"));
        script("close()");
        settle();
        server.reset();
        tapTool(5);
        tapTool(4);
        EXPECT_EQ(fetched("SIGNATURESUBMIT"), "blue.png ") << "what was drawn is still there";
    }
}

TEST_F(Document, whosePagesAreNarrowIsReadAndSignedFromTheTopOfEachInFullWidth) {
    CGBitmapContext paper({200, 400});
    for (const auto& [color, height] : {std::pair{Green, 400}, {Red, 40}}) {
        paper.setFillColor(UIColor::colorWithARGB(color));
        paper.fillRect({0, 0, 200, CGFloat(height)});
    }
    answerWith("totalpage=2;type=1", paper.makeImage()->pngData().view(), "SIGNATURE");
    follow("signature:http://h/plan.txt");
    const auto corners = [this](int width) { return hueAt(3, 3) + hueAt(width / 2, 3) + hueAt(3, 200); };
    EXPECT_EQ(corners(320), "redredgreen");
    rotate("landscape");
    EXPECT_EQ(corners(480), "redredgreen");
    rotate("portrait");
    EXPECT_EQ(corners(320), "redredgreen");
    drag(160, 300, 160, 100);
    EXPECT_EQ(corners(320), "greengreengreen");
    tapTool(3);
    EXPECT_TRUE(shows("2/2"));
    EXPECT_EQ(corners(320), "redredgreen");
}

TEST_F(Document, isSignedAtItsFootWhichTheToolsHideAtFirst) {
    for (const CGSize size : {CGSize{640, 900}, {200, 400}, {640, 760}}) {
        SCOPED_TRACE(size.height);
        CGBitmapContext paper(size);
        for (const auto& [color, top] : {std::pair{Green, 0.0}, {Blue, size.height * 0.96}}) {
            paper.setFillColor(UIColor::colorWithARGB(color));
            paper.fillRect({0, top, size.width, size.height - top});
        }
        answerWith("totalpage=1;type=1", paper.makeImage()->pngData().view(), "SIGNATURE");
        follow("signature:http://h/" + std::to_string(int(size.height)) + ".png");
        tapTool(5);
        for (int time = 0; time < 2; ++time) {
            drag(160, 380, 160, 20);
            wait();
        }
        EXPECT_EQ(hueAt(160, 390), "blue");
        tapTool(0);
        drag(60, 390, 260, 390);
        tapTool(4);
        const auto page = UIImage::imageWithContentsOfFile(file("data/previewcache/signature.png"));
        ASSERT_TRUE(page);
        int red = 0;
        for (int y = int(size.height * 0.96); y < size.height; ++y)
            red += page->pixelAt(int(size.width / 2), y) == 0xFFFE0000;
        EXPECT_GT(red, 0);
    }
}

TEST_F(Document, thatIsATextIsSignedToo) {
    follow("signature:http://h/long.txt");
    for (const int tool : {5, 0}) tapTool(tool);
    drag(60, 230, 260, 230);
    EXPECT_EQ(hueAt(160, 230), "red");
    tapTool(4);
    EXPECT_EQ(fetched("SIGNATURESUBMIT"), "long.txt ");
    const auto page = UIImage::imageWithContentsOfFile(file("data/previewcache/signature.png"));
    ASSERT_TRUE(page);
    EXPECT_GE(page->pixelWidth(), 320);
    follow("signpreview:http://h/long.txt");
    EXPECT_TRUE(texts().find("line0") != std::string::npos) << "only to read: " << painted();
}

TEST_F(Document, ofMuchTextIsAsWideAsTheScreenAlsoWhenThatTurns) {
    rotate("landscape");
    std::string lines;
    for (int i = 0; i < 165; ++i) lines += "MMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMM\n";
    answerWith("totalpage=1;type=0", lines, "SIGNATURE");
    follow("signature:http://h/lease.txt");
    rotate("portrait");
    int dark = 0;
    for (int x = 250; x < 300; ++x)
        for (int y = 100; y < 200; ++y) dark += screenColor({double(x), double(y)}) < "#888888";
    EXPECT_GT(dark, 50);
}

TEST_F(Document, onWhichNothingIsWrittenGoesOutOnlyWhenThatIsMeant) {
    follow("signature:http://h/blue.png");
    tapTool(5);
    drag(60, 230, 260, 230);  // the pen is off
    for (const auto& [answer, sent] : {std::pair{"Cancel", ""}, {"OK", "blue.png "}}) {
        tapTool(4);
        EXPECT_NE(painted().find("Nothing new is written"), std::string::npos) << painted();
        EXPECT_EQ(fetched("SIGNATURESUBMIT"), "");
        tap(answer);
        settle();
        EXPECT_EQ(fetched("SIGNATURESUBMIT"), sent);
    }
}

TEST_F(Document, isSignedBelowAShortTextAndNotBesideAPicture) {
    CGBitmapContext paper({640, 200});
    for (const auto& [facts, page, question] :
         {std::tuple("totalpage=1;type=0", std::string("Two lines\nof text"), false),
          {"totalpage=1;type=1", std::string(paper.makeImage()->pngData().view()), true}}) {
        answerWith(facts, page, "SIGNATURE");
        follow("signature:http://h/short");
        for (const int tool : {5, 0}) tapTool(tool);
        drag(60, 390, 260, 390);
        tapTool(4);
        EXPECT_EQ(painted().find("Nothing new is written") != std::string::npos, question) << facts;
    }
}

TEST_F(Document, isReachedFromScriptsToo) {
    showBody("");
    const std::string page = activePage()->uniqueId->str();
    int files = 0;
    for (const auto& [kind, asks] : {std::pair{"preview", "PREVIEW"},
                                     {"signature", "SIGNATURE"},
                                     {"signpreview", "SIGNATURE"},
                                     {"openfile", "DOWNLOAD"},
                                     {"download", "DOWNLOAD"}})
        for (const char* call : {"open", "openPage"}) {
            const std::string name = std::to_string(++files) + ".txt";  // none is in a cache
            serve(name, "words");
            script(std::string(call) + "('" + kind + ":http://h/" + name + "')");
            settle();
            EXPECT_EQ(fetched(asks), name + " ") << call << " " << kind << ": " << painted();
            if (activePage()->uniqueId->str() != page) script("close()");
            wait();
        }
}

TEST_F(Document, leavesAloneWhatLiesOverIt) {
    for (const std::string kind : {"preview", "signature"}) {
        SCOPED_TRACE(kind);
        follow(kind + ":http://h/blue.png");
        script(
            "openData(\"<html><body style='width:200dp;height:100dp'><input id='t'/></body></html>\", true, "
            "true)");
        wait();
        EXPECT_TRUE(Display::main().pressKey("Tab"));
        command(R"({"do":"type","text":"at nine"})");
        for (int time = 0; time < 2; ++time) {
            command(R"({"do":"background"})");
            command(R"({"do":"foreground"})");
            wait();
            EXPECT_TRUE(shows("at nine")) << painted();
            script("openData(\"<html><body>next</body></html>\")");
            wait();
            EXPECT_TRUE(shows("next"));
            script("close()");
            wait();
            EXPECT_TRUE(shows("at nine")) << painted();
        }
        script("close()");
        wait();
        EXPECT_TRUE(activePage()->isPreviewPage);
    }
}

TEST_F(Document, thePenTakesAWidthAndAColourAndItsStrokesAreClearedOrCancelled) {
    follow("signature:http://h/blue.png");
    for (const int tool : {5, 0, 1}) tapTool(tool);
    drag(150, 360, 270, 360);  // the slider
    drag(60, 230, 260, 230);
    EXPECT_EQ(hueAt(160, 232), "red");
    tapTool(3);
    EXPECT_EQ(hueAt(160, 230), "blue");
    tapTool(2);
    tapAt(273, 296);
    drag(60, 230, 260, 230);
    EXPECT_EQ(hueAt(160, 230), "green");
    tapTool(5);
    EXPECT_EQ(hueAt(160, 230), "blue");
    EXPECT_TRUE(shows("1/1")) << painted();
    EXPECT_EQ(fetched("SIGNATURESUBMIT"), "");
}

TEST_F(Document, losesWithCancelWhatWasWrittenSinceItWasSubmitted) {
    follow("signature:http://h/blue.png");
    const auto write = [this](int y, int end) {
        for (const int tool : {5, 0}) tapTool(tool);
        drag(60, y, 260, y);
        for (const int tool : {0, end}) tapTool(tool);  // the pen is off again
        return hueAt(160, y);
    };
    EXPECT_EQ(write(230, 5), "blue");
    EXPECT_EQ(write(230, 4), "red");
    for (const int tool : {5, 0, 0, 5}) tapTool(tool);
    EXPECT_EQ(hueAt(160, 230), "red") << "nothing was added";
    EXPECT_EQ(write(260, 5), "blue");
}

TEST_F(Document, aWorkbookTurnsFromSheetToSheet) {
    showBody("<div href='preview:http://h/a.csv'>open</div>");
    serve("a.csv", "# One\nfirst\n# Two\nsecond\n");
    tap("open");
    settle();
    tap("1/2");
    wait();
    tap("Two");
    settle();
    EXPECT_TRUE(shows("second") && shows("2/2")) << painted();

    // Another workbook that was open above it leaves it its names.
    serve("b.csv", "# Tea\ngreen\n# Cups\nsmall\n");
    const JRef<HtmlPage*> first = activePage();
    first->handleLinkOpen(new AttributeLink(newString("preview:http://h/b.csv"), LinkTargetBlank), nullptr,
                          false);
    settle();
    EXPECT_TRUE(shows("green")) << painted();
    activePage()->closePage();
    settle();
    EXPECT_EQ(activePage(), first);
    tap("2/2");
    wait();
    EXPECT_TRUE(shows("One") && !shows("Tea")) << painted();
}

TEST_F(Served, aPicturePreviewTakesLatePicturesAndOpensItsNeighbours) {
    showBody("<preview id='p' src='http://h/red.png' nextpage='http://h/green.png'/>");
    EXPECT_EQ(hueAt(160, 170), "red");
    view("p").setNSImageBody(plain(Blue)->pngData(), false, nullptr, false);
    EXPECT_EQ(hueAt(160, 170), "blue");
    tapAndSettle(80, 360);
    tapAndSettle(240, 360);
    EXPECT_EQ(fetched(), "green.png red.png ");
    EXPECT_EQ(hueAt(160, 230), "green");
}

TEST_F(Served, aPicturePreviewShowsThePictureThatCameWithItsPage) {
    showBody("");
    auto* event = new OpenPageEvent;
    event->content = newString("<html><body><preview src='imgdata:'/></body></html>");
    event->appId = newString(App);
    event->isNewPage = true;
    event->responseData = plain(Green)->pngData();
    EventManager::getInstance()->postEvent(ModuleWindows, event);
    settle();
    EXPECT_EQ(hueAt(160, 200) + fetched(), "green");
}
