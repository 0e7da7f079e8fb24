// Scanning codes, for an input and for a script, with the real readers.
#include "html/view/capture/CapturePage.h"
#include "html/view/capture/code/DecodeView.h"
#include "os/image/QrCode.h"
#include "platform/device/DeviceRecord.h"
#include "platform/media/CodeReader.h"
#include "platform/media/Torch.h"
#include "support/SourceFolder.h"

namespace {

class Scanning : public CapturePage {
  protected:
    ~Scanning() override { Torch::simulate(false); }
    void hold(const std::shared_ptr<UIImage>& code) {
        Camera::setTestPicture(code);
        settle();
    }
    static std::shared_ptr<UIImage> qr(const std::string& text) { return makeQrImage(text, 240); }
};

std::shared_ptr<UIImage> fixture(const std::string& name) {
    return UIImage::imageWithContentsOfFile(sourcePath("/tests/html/view/capture/codes/" + name + ".png"));
}

/// As large as cameras give it.
std::shared_ptr<UIImage> enlarged(const UIImage& picture, int times) {
    const int width = int(picture.size().width) * times, height = int(picture.size().height) * times;
    std::vector<uint32_t> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) pixels.push_back(picture.pixelAt(x / times, y / times));
    return UIImage::imageWithPixels(pixels.data(), width, height);
}

}  // namespace

TEST(CodeReader, readsTheKindsOfItsSystem) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"ean13", "4006381333931", "4006381333931"},
        {"code128", "Box-42", "Box-42"},
        {"itf", "-", "-"},
        {"soft", "4006381333931", "4006381333931"},
        {"blurred", "-", "-"},  // 4760745454396, which zbar takes for 0062440000019
        {"pdf417", "boarding pass", "boarding pass"},
        {"aztec", "ticket 7", "ticket 7"},
    };
    for (const auto& [name, byLibrary, bySystem] : cases) {
        EXPECT_EQ(CodeReader::read(*fixture(name), CodeReader::Kinds::Library).value_or("-"), byLibrary);
        EXPECT_EQ(CodeReader::read(*fixture(name), CodeReader::Kinds::System).value_or("-"), bySystem);
        const auto large = enlarged(*fixture(name), 6);
        EXPECT_EQ(CodeReader::read(*large, CodeReader::Kinds::Library).value_or("-"), byLibrary);
    }
}

TEST(CodeReader, readsTheCodeThatIsAimedAt) {
    const auto label = fixture("label");
    for (const auto kinds : {CodeReader::Kinds::Library, CodeReader::Kinds::System}) {
        EXPECT_EQ(CodeReader::read(*label, kinds, {0.5, 0.3}), "4006381333931");
        EXPECT_EQ(CodeReader::read(*label, kinds, {0.5, 0.7}), "Box-42");
    }
    std::vector<uint32_t> sheet;
    for (const char* number : {"编号 17", "编号 18"}) {
        const auto code = makeQrImage(number, 200);
        for (int at = 0; at < 200 * 200; ++at) sheet.push_back(code->pixelAt(at % 200, at / 200));
    }
    const auto both = UIImage::imageWithPixels(sheet.data(), 200, 400);
    EXPECT_EQ(CodeReader::read(*both, CodeReader::Kinds::Library, {0.5, 0.3}), "编号 17");
    EXPECT_EQ(CodeReader::read(*both, CodeReader::Kinds::Library, {0.5, 0.7}), "编号 18");
}

TEST_F(Scanning, theFrameTellsWhichCodeOfALabelIsMeant) {
    showForm("");
    script("var d = new Decode(); d.onCallback = function () { hear(d.result) }; d.startDecode()");
    hold(fixture("label"));
    EXPECT_EQ(heard(), "4006381333931") << "the frame stands above the middle of the screen";
}

TEST_F(Scanning, anInputTakesWhatIsScannedOrTyped) {
    showForm(
        "<input type='decode' id='d' name='d' value=' old ' isshowclear='true' prompt='Code' "
        "validate='required' style='width:320px;height:40px'/>");
    EXPECT_EQ(sent(), "d=old");
    tapAt(300, 20);
    settle();
    EXPECT_TRUE(shows("Scan a code")) << "a red wall is no code";
    tap("Back");
    EXPECT_EQ(painted(), "old");

    // Programs for labels write in the encoding of their system. The last one is UTF-8 that its maker has
    // read as Latin-1.
    for (const auto& [code, text] : {std::pair("一二三", "一二三"),
                                     {"\xD6\xD0\xCE\xC4", "中文"},
                                     {"caf\xE9", "café"},
                                     {"Ã¼ber", "über"}}) {
        Camera::setTestPicture(plain(Red));
        tapAt(300, 20);
        hold(qr(code));
        EXPECT_EQ(painted(), text);
    }

    tapAt(100, 20);
    EXPECT_EQ(painted(), "über") << "no editor without isneededit";
    script("$('d').value = '" + std::string(100, 'M') + "'");
    wait();
    for (int y = 10; y < 30; ++y) EXPECT_EQ(colorAt(249, y), colorAt(249, 5)) << "a tap there clears it";
    script("$('d').value = 'über'");
    script("$('d').isneededit = true");
    tapAt(200, 20);
    command(R"({"do":"type","text":"all"})");
    wait();
    EXPECT_EQ(sent(), "d=überall");
    command(R"({"do":"key","name":"Return"})");
    wait();
    script("savePageData('k')");
    tapAt(262, 20);
    EXPECT_EQ(painted(), "Code");
    EXPECT_EQ(sent(), "");
    script("loadPageData('k')");
    EXPECT_EQ(sent(), "d=überall");

    script("$('d').readonly = true; $('d').click()");
    wait();
    EXPECT_FALSE(shows("Scan a code"));
}

TEST_F(Scanning, aScriptHearsEachCodeOnceAndMayScanOn) {
    showForm("");
    DeviceRecord::current().systemVersion = "7.1";
    Camera::setTestPicture(fixture("aztec"));
    script(
        "var d = new Decode(); hear([d.objName, d.isSuccess(), d.result]);"
        "d.onCallback = function () { hear(d.result); if (heard.length == 2) d.startDecord() };"
        "d.startDecode()");
    command(R"({"do":"settle","ms":120000})");
    for (int scan = 0; scan < 3; ++scan) settle();
    EXPECT_EQ(heard(), "decodewindow,false, ticket 7 ticket 7");
    EXPECT_EQ(script("d.isSuccess() + d.time.substr(0, 16)"), "true2014-03-01 14:05");
    EXPECT_FALSE(shows("Scan a code"));
    DeviceRecord::current().systemVersion = "6.1";
}

TEST_F(Scanning, whatTheUserIsToldMeanwhileLiesOverTheScanner) {
    showForm("");
    Camera::setTestPicture(plain(Red));
    script(
        "var d = new Decode(), t = new Toast(); t.setText('Is inside already'); t.setDuration(9000);"
        "t.setStyle('location:owndefine(0,5)')");  // over the button that closes the scanner
    const auto placeOfToast = [this] {
        for (const PaintedText& painted : screenTexts())
            if (painted.text == "Is inside already") return painted.frame.origin;
        return CGPoint(-1, -1);
    };
    script("t.show()");
    wait(500);
    const CGPoint place = placeOfToast();
    EXPECT_GT(place.x, 0);
    script("d.startDecode()");  // which comes in below it
    wait(1500);
    EXPECT_TRUE(shows("Scan a code"));
    EXPECT_EQ(placeOfToast(), place);
    command(R"({"do":"tap","x":20,"y":40})");
    wait(700);
    EXPECT_FALSE(shows("Scan a code")) << "taps are for what lies below";
    wait(9000);
    EXPECT_EQ(placeOfToast(), CGPoint(-1, -1));

    script("d.startDecode()");
    wait(1500);
    script("t.show()");
    wait(500);
    EXPECT_EQ(placeOfToast(), place);
    hold(qr("ticket"));
    EXPECT_FALSE(shows("Scan a code"));
    EXPECT_EQ(placeOfToast(), place) << "the next guest comes before all has been read";
}

TEST_F(Scanning, noCodeCountsWhileAQuestionLiesOverTheScanner) {
    showForm("");
    Camera::setTestPicture(qr("due"));
    script(
        "var d = new Decode(); function scan() { d.startDecode() }"
        "d.onCallback = function () { hear(d.result); if (heard.length < 4) {"
        "confirm('Due for service. Hand it out?', function () { hear('out') }); scan() } }; scan()");
    for (int i = 0; i < 4; ++i) settle();
    EXPECT_EQ(heard(), "due");
    tap("OK");
    hold(qr("next"));
    EXPECT_EQ(heard(), "out next");
}

TEST_F(Scanning, theTorchGoesOutWithTheScreenAndNoCameraIsTold) {
    showForm("");
    Torch::simulate(true);
    script("var d = new Decode(); d.onCallback = function () { hear('called') }; d.startDecode()");
    wait();
    tap("Light on");
    EXPECT_TRUE(Torch::isOn());
    tap("Light off");
    EXPECT_FALSE(Torch::isOn());
    tap("Light on");
    tap("Back");
    EXPECT_FALSE(Torch::isOn());

    Camera::setMissing(true);
    script("d.startDecode()");
    wait();
    EXPECT_TRUE(shows("No camera"));
    EXPECT_EQ(heard(), "");
}

TEST_F(Scanning, onlyWhatIsBeforeTheLensWhileTheScannerIsSeenArrives) {
    showForm("<input type='decode' id='d' name='d'/>");
    install("other@acme", {{"index", "<html><body>Other</body></html>"}});
    Torch::simulate(true);
    const JRef<DecodeView*> input = &view<DecodeView>("d");
    const auto openScanner = [&] {
        Camera::setTestPicture(plain(Red));
        tapAt(300, 20);
    };
    const auto cover = [&] {
        script("Util.openApp('other@acme')");
        settle();
        EXPECT_TRUE(shows("Other"));
    };
    openScanner();
    tap("Light on");
    cover();
    EXPECT_FALSE(Torch::isOn());
    hold(qr("a label on the desk"));
    EXPECT_EQ(input->getValue()->str(), "");
    Camera::setTestPicture(qr("ticket"));
    script("close()");
    settle();
    EXPECT_EQ(input->getValue()->str(), "ticket");

    openScanner();
    Camera::setTestPicture(qr("read already"));
    wait(150);
    cover();
    script("close()");
    settle();
    EXPECT_EQ(input->getValue()->str(), "read already");
}
