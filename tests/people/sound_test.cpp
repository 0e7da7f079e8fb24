// Recording and playing, by script and in the record field, with a fed tone through the real encoder.
#include <set>

#include "html/HtmlPage.h"
#include "html/view/form/FormValues.h"
#include "html/view/record/RecordView.h"
#include "people/PeopleClient.h"
#include "platform/device/NSFileManager.h"
#include "support/FullDisk.h"

namespace {

class Sound : public PeopleClient {
  protected:
    void SetUp() override {
        PeopleClient::SetUp();
        install(
            "memo@corp",
            {{"index", "<body><input type='record' id='f' name='f' maxtime='3.5' prompt='say'/></body>"}});
        launch();
        feed("permissions", "true");
        feed("microphone", "440");
        feed("date", R"("2014-03-05T12:00:00")");
        script("r = util.getRecord(); p = util.getAudioPlayer()");
    }
    void openRecorder() {
        open("memo@corp", "index");
        script("f = document.getElementById('f')");
        field().onTap(View::WholeView);
        wait();
    }
    /// The list of memos has an "OK", too.
    void agree() {
        command(R"({"do":"tap","x":90,"y":285})");
        wait();
    }
    static RecordView& field() {
        const JRef<HtmlPage*> page = WinManagerModule::instance()->getActivePage();
        return dynamic_cast<RecordView&>(*page->getElementById(newString("f")));
    }
    static std::string outputOf(const std::string& line) {
        char text[200] = {};
        FILE* output = popen(line.c_str(), "r");
        const size_t length = fread(text, 1, sizeof text, output);
        pclose(output);
        return {text, length};
    }
};

}  // namespace

TEST_F(Sound, AScriptRecordsUpToItsLimitAndPlaysIt) {
    expect({{"[3601, 0, 'abc', 3600, 2].map(limit => (r.maxtime = limit, r.maxtime))", "60,60,60,3600,2"},
            {"r.path = 'res:page/index.xhtml/below', r.path", "sys:data/tmp"},
            {"[r.startPlay(), r.startRecord(), r.value, r.recordtime]", "false,true,,0"}});
    wait(5000);
    expect({{"[r.isRecord(), util.getRecord().recordtime, r.value]",
             "false,2,R/data/tmp/record20140305120000.mp4"}});
    const std::string file = script("r.value");
    EXPECT_EQ(outputOf("ffprobe -v error -show_entries stream=codec_name,duration -of csv=p=0 " + file),
              "aac,2.000000\n");
    EXPECT_NE(
        outputOf("ffmpeg -i " + file + " -af volumedetect -f null - 2>&1 | grep mean_volume").find(": -11."),
        std::string::npos);

    expect({{"[p.start(r.value), p.seekTo(0), p.start('res:page/index.xhtml', false), p.getVolume()]",
             ",false,false,0"},
            {"[p.start(r.value, 0), p.isLooping(), p.volumeUp(), p.setVolume(7), p.volumeDown()]",
             "true,true,10,true,6"}});
    wait(4500);
    expect({{"[p.pause(), p.pause(), p.getStatus(), r.stopPlay(), p.seekTo(9000), p.seekTo(1500), "
             "p.getStatus()]",
             "true,false,2,true,false,true,1"},
            {"[p.getCurrentPosition(), p.stop(), p.stop(), p.getDuration(), r.startPlay()]",
             "1500,true,false,0,true"}});
    wait(2500);
    expect({{"p.getStatus()", "0"}});
}

TEST_F(Sound, WhatAScriptRecordsOutlivesTheClearingOfTheCaches) {
    expect({{"r.startRecord()", "true"}});
    for (const char* state : {"while it is recorded", "afterwards"}) {
        wait(2000);
        script("util.cleanCache()");
        wait();
        expect({{"[r.stopRecord(), r.startPlay(), p.stop()]", "true,true,true"}});
        EXPECT_TRUE(NSFileManager::fileExistsAtPath(script("r.value"))) << state;
    }
    const std::string first = script("r.value");
    expect({{"r.startRecord()", "true"}});
    wait(2000);
    expect({{"r.stopRecord()", "true"}});
    EXPECT_NE(script("r.value"), first);
    script("util.cleanCache()");
    wait();
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(first)) << "the page may still send both";
}

TEST_F(Sound, ShortMemosOfOneSecondAreAllKept) {
    std::set<std::string> memos;
    for (int i = 0; i < 3; ++i) {
        script("r.startRecord()");
        wait(200);
        script("r.stopRecord()");
        memos.insert(script("r.value"));
    }
    EXPECT_EQ(memos.size(), 3u);
}

TEST_F(Sound, SoundFromTheWebPlaysOnArrivalUnlessItWasStopped) {
    script("r.startRecord()");
    wait(30'000);
    script("r.stopRecord()");
    standin::StandInServer site(file("site"));
    standin::Rule rule;
    rule.when = {{"path", "/memo.mp4"}};
    rule.status = 200;
    rule.body = NSFileManager::readFile(script("r.value")).view();
    site.addRule(rule);
    const std::string start = "p.start('" + site.address() + "/memo.mp4', false)";

    expect({{"[" + start + ", p.isPlay(), p.stop()]", "true,false,false"}});
    settle();
    expect({{"p.isPlay()", "false"}, {"[" + start + ", p.pause()]", "true,false"}});
    settle();
    expect({{"[p.isPlay(), Math.round(p.getDuration() / 1000)]", "true,30"}});
}

TEST_F(Sound, NothingIsRecordedWithoutLeaveOrMicrophoneOrAfterTheAppHasClosed) {
    feed("permissions", "false");
    expect({{"r.startRecord()", "false"}});
    feed("permissions", "true");
    feed("microphone", "440");
    expect({{"r.startRecord()", "true"}});
    wait(800);
    expect({{"(r.stopRecord(), r.value != '')", "true"}});
    feed("microphone", "null");
    expect({{"[r.startRecord(), r.value]", "false,"}});
    feed("microphone", "440");
    expect({{"r.maxtime = 99, r.startRecord()", "true"}});
    WinManagerModule::instance()->reloadApp(newString(App));
    settle();
    expect({{"r = util.getRecord(), [r.recordtime, r.isRecord(), r.maxtime, r.value]", "0,false,60,"}});
}

TEST_F(Sound, AMemoBecomesTheFieldsFileUntilItIsDeleted) {
    open("memo@corp", "index");
    const auto tapField = [this] {
        command(R"({"do":"tap","x":100,"y":45})");
        wait();
    };
    tapField();  // only its button records
    EXPECT_EQ(paintedTexts().find("Voice memo"), std::string::npos) << paintedTexts();
    script("window.close()");
    openRecorder();
    tap("Record");  // each tap takes a second
    tap("Pause");
    wait(9000);
    tap("Resume");
    wait(9000);  // ends at the limit
    ASSERT_EQ(field().recordings()->size(), 1u);
    tap("Choose");
    tap("OK");
    expect({{"[f.recordtime, f.value.startsWith('sys:data/tmp/memo@corp2014'), f.value.endsWith(f.filename)]",
             "3,true,true"}});
    const JRef<LinkerHashMap*> values = new LinkerHashMap();
    field().getParagraphPostParams(values);
    const std::string file = FormValues::fileAt(*values, 0).value_or("");
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(file));

    tapField();
    expect({{"util.getAudioPlayer().isPlay()", "true"}});
    tap("Delete");
    agree();
    expect({{"[f.value, f.filename, util.getAudioPlayer().isPlay()]", ",,false"}});
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(file));
}

// "Delete" lies in the list where "Choose" was.
TEST_F(Sound, WhoTapsTwiceOnChooseKeepsTheMemo) {
    openRecorder();
    for (const char* step : {"Record", "Stop"}) tap(step);
    for (int i = 0; i < 2; ++i) {
        command(R"({"do":"tap","x":83,"y":449})");
        wait(600);
    }
    ASSERT_NE(paintedTexts().find("Delete this memo?"), std::string::npos) << paintedTexts();
    tap("Cancel");
    ASSERT_EQ(field().recordings()->size(), 1u);
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(field().recordings()->front()->filePath));
}

// "Record" takes the place of "Stop" by itself.
TEST_F(Sound, WhoTapsStopJustAsTheTimeIsUpBeginsNoOtherMemo) {
    openRecorder();
    tap("Record");
    for (int i = 0; i < 500 && paintedTexts().find("Stop") != std::string::npos; ++i) wait(20);
    tap("Record");
    expect({{"util.getRecord().isRecord()", "false"}});
    EXPECT_EQ(field().recordings()->size(), 1u);
    tap("Record");
    expect({{"util.getRecord().isRecord()", "true"}});
}

TEST_F(Sound, OfSeveralMemosTheMarkedOneIsTakenAndLeavingTakesNone) {
    openRecorder();
    for (const char* step : {"Record", "Stop", "Record"}) tap(step);
    wait(9000);  // the second one ends at the limit
    for (const char* step : {"Choose", "1 s", "Back"}) tap(step);
    EXPECT_FALSE(field().getSelectInfo());

    for (const char* step : {"Choose", "1 s", "1 s", "OK"}) tap(step);
    expect({{"f.recordtime", "1"}});
}

TEST_F(Sound, TheMarkedMemoStaysMarkedThoughAnotherAppHasLainOverTheList) {
    install("other@corp", {{"index", "<body>Other</body>"}});
    openRecorder();
    for (const char* step : {"Record", "Stop", "Record"}) tap(step);
    wait(9000);
    for (const char* step : {"Choose", "OK"}) tap(step);
    expect({{"f.recordtime", "3"}});
    command(R"({"do":"tap","x":100,"y":45})");  // the list, which plays the chosen one
    wait();
    expect({{"util.getAudioPlayer().isPlay()", "true"}});
    tap("1 s");
    script("util.openApp('other@corp')");
    wait();
    ASSERT_EQ(paintedTexts(), "Other");
    script("close()");
    wait();
    expect({{"util.getAudioPlayer().isPlay()", "false"}});
    tap("OK");
    expect({{"f.recordtime", "1"}});
}

TEST_F(Sound, AMemoWhoseFileAScriptTakesStaysInTheOpenList) {
    openRecorder();
    for (const char* step : {"Record", "Stop", "Choose"}) tap(step);
    NSFileManager::removeItem(field().recordings()->front()->filePath);
    script("savePageData('draft')");
    for (const char* step : {"1 s", "Delete"}) tap(step);
    agree();
    EXPECT_TRUE(field().recordings()->empty());
}

TEST_F(Sound, TheOpenListKeepsItsMemosWhenAScriptPutsTheFieldsBack) {
    openRecorder();
    for (const char* step : {"Record", "Stop", "Choose", "OK"}) tap(step);
    script("savePageData('draft')");
    field().onTap(View::WholeView);
    wait();
    for (const char* step : {"Record", "Stop", "Choose"}) tap(step);
    expect({{"loadPageData('draft')", "true"}});
    command(R"({"do":"tap","x":150,"y":170})");  // the second one
    tap("Delete");
    agree();
    expect({{"f.recordtime", "1"}});
    for (const char* step : {"1 s", "OK"}) tap(step);
    EXPECT_EQ(field().recordings()->back(), field().getSelectInfo());
}

TEST_F(Sound, AMemoStaysInTheListThoughThePageLoadsItsDraftUnderTheRecorder) {
    openRecorder();
    for (const char* step : {"Record", "Stop"}) tap(step);
    expect({{"[savePageData('draft'), loadPageData('draft')]", "true,true"}});
    for (const char* step : {"Record", "Stop", "Back"}) tap(step);
    EXPECT_EQ(field().recordings()->size(), 2u);
    field().onTap(View::WholeView);
    wait();
    for (const char* step : {"Choose", "OK"}) tap(step);
    EXPECT_EQ(field().recordings()->back(), field().getSelectInfo());
}

TEST_F(Sound, ADeletedMemoIsGoneThoughThePageHasLoadedItsDraftUnderTheList) {
    openRecorder();
    for (const char* step : {"Record", "Stop", "Choose", "OK"}) tap(step);
    field().onTap(View::WholeView);
    wait();
    tap("Choose");
    expect({{"[savePageData('draft'), loadPageData('draft'), f.recordtime]", "true,true,1"}});
    tap("Delete");
    agree();
    for (const char* step : {"Back", "Back"}) tap(step);
    expect({{"[f.value, f.recordtime]", ",0"}});
    EXPECT_TRUE(field().recordings()->empty());
}

TEST_F(Sound, LeavingARunningRecordingIsAskedAndDropsIt) {
    openRecorder();
    script("f.maxtime = 99");
    for (const char* step : {"Record", "Back", "Cancel"}) tap(step);
    expect({{"util.getRecord().isRecord()", "true"}});
    for (const char* step : {"Back", "OK"}) tap(step);
    expect({{"util.getRecord().isRecord()", "false"}});
    EXPECT_TRUE(field().recordings()->empty());
}

TEST_F(Sound, AMemoThatCannotBeWrittenIsToldAndNotListed) {
    openRecorder();
    tap("Record");
    {
        const FullDisk full;
        wait(9000);  // ends at the limit
    }
    EXPECT_NE(paintedTexts().find("could not be saved"), std::string::npos);
    EXPECT_TRUE(field().recordings()->empty());

    script("r = util.getRecord(), r.startRecord()");
    {
        const FullDisk full;
        wait(9000);
        script("r.stopRecord()");
    }
    expect({{"[r.isRecord(), r.value]", "false,"}});
}

TEST_F(Sound, APausedMemoIsNoneOfTheScriptsRecordings) {
    openRecorder();
    script("f.maxtime = 99");
    const auto length = [] { return field().recordings()->back()->totalTime; };
    for (const char* step : {"Record", "Pause"}) tap(step);
    script("r = util.getRecord(), r.startRecord()");
    tap("Resume");
    wait(4000);
    tap("Stop");
    ASSERT_EQ(field().recordings()->size(), 1u);
    EXPECT_GE(length(), 5) << "what was said after the pause, too";

    for (const char* step : {"Record", "Pause"}) tap(step);
    script("r.stopRecord(), r.startRecord()");
    tap("Resume");
    ASSERT_EQ(field().recordings()->size(), 2u) << "the script has ended it";
    EXPECT_EQ(length(), 1);
    expect({{"r.isRecord()", "true"}});
}

TEST_F(Sound, LeavingARecordingAsksAndKeepsNothing) {
    openRecorder();
    for (const char* step : {"Record", "Pause", "Back", "Cancel"}) tap(step);
    EXPECT_NE(paintedTexts().find("Resume"), std::string::npos) << paintedTexts();
    for (const char* step : {"Back", "OK"}) tap(step);
    wait();
    EXPECT_EQ(paintedTexts().find("Voice memo"), std::string::npos) << paintedTexts();
    EXPECT_TRUE(field().recordings()->empty());
    expect({{"util.getRecord().isRecord()", "false"}});
}

TEST_F(Sound, TheRecorderGoesWithTheFieldsPage) {
    open("memo@corp", "index");
    openRecorder();
    script("f.maxtime = 99");
    tap("Record");
    script("window.close()");
    wait();
    EXPECT_EQ(paintedTexts().find("Stop"), std::string::npos);
    expect({{"util.getRecord().isRecord()", "false"}});
}

TEST_F(Sound, LengthsAreWorded) {
    for (const auto& [seconds, text] : std::map<int, std::string>{
             {60, "60 s"}, {61, "1 min 01 s"}, {3600, "60 min 00 s"}, {3700, "1 h 01 min 40 s"}}) {
        Recording recording;
        recording.totalTime = seconds;
        EXPECT_EQ(recording.lengthText(), text);
    }
}
