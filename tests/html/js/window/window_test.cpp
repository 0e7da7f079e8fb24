// What the window object does with the whole client: the page on top, scrolling, pop-ups, the waiting box,
// saved values and what another program has handed over.
#include "html/HtmlPage.h"
#include "os/global/Global.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

namespace {

class WindowObject : public RunningClient {
  protected:
    void SetUp() override {
        install("oa@corp",
                {{"index",
                  "<html id='first'><head><title>First</title><script>var heard = '';"
                  "function hear() { heard += getTopTitle() }</script></head><body>"
                  "<div>Upper end</div><input type='text' id='who' value='Ann'/><div style='height:900px'/>"
                  "<div id='middle'>Half way</div><div style='height:900px'/><div>Lower end</div>"
                  "</body></html>"},
                 {"second", "<html id='second'><head><title>Second</title></head><body>Next</body></html>"},
                 {"pop", "<html type='pop' style='size:middle'><body>Popped up</body></html>"}});
        start();
        open("oa@corp", "index");
    }
    static bool shows(const char* text) { return paintedTexts().find(text) != std::string::npos; }
};

TEST_F(WindowObject, ChangesWhatIsOnTheScreen) {
    const struct {
        const char *script, *shown, *gone;
    } cases[] = {
        {"scrollTo('BOTTOM')", "Lower end", "Upper end"},
        {"scrollToCtrl('middle')", "Half way", "Lower end"},
        {"scrollTopTo(-5, hear)", "Upper end", "Half way"},
        {"showNetConnectView('Asking')", "Asking", "Reading"},
        {"changeNetConnectViewCaption('Reading')", "Reading", "Asking"},
        {"closeNetConnectView()", "Upper end", "Reading"},
        {"openPage('second.xhtml\\n', hear)", "Next", "Upper end"},
        {"closeTopPage()", "Upper end", "Next"},
    };
    for (const auto& [code, shown, gone] : cases) {
        script(code);
        wait();
        EXPECT_TRUE(shows(shown) && !shows(gone)) << code << "\n" << paintedTexts();
    }
    EXPECT_EQ(script("heard"), "FirstSecond");
    script("open(' pop.xhtml\\n', true, true)");
    wait();
    EXPECT_TRUE(shows("Popped up")) << paintedTexts();
}

TEST_F(WindowObject, AWaitingBoxOutlivesTheQuestionThatLedToIt) {
    script("confirm('Send?', function() { showNetConnectView('Asking') }, function() {})");
    wait();
    tap("OK");
    wait();
    EXPECT_TRUE(shows("Asking")) << paintedTexts();
    tap("Asking");
    EXPECT_TRUE(shows("Asking")) << "an impatient tap doesn't take it away";
}

TEST_F(WindowObject, EachPageThatAScriptOpensCallsItsOwnFunction) {
    script(
        "var order = ''; for (const name of ['gone', 'second', 'index'])"
        "  openPage(name + '.xhtml', function() { order += name + ' ' })");
    wait();
    tap("OK");
    for (int page = 0; page < 2; ++page) {
        script("closeTopPage()");
        wait();
    }
    EXPECT_EQ(script("order"), "second index ");
}

TEST_F(WindowObject, FindsFieldsInEveryKindOfBlock) {
    const std::pair<const char*, const char*> blocks[] = {{"<rcontainer><rr>", "</rr></rcontainer>"},
                                                          {"<ol><li>", "</li></ol>"},
                                                          {"<ul><li>", "</li></ul>"},
                                                          {"<h><v><ediv>", "</ediv></v></h>"},
                                                          {"<table><tr><td>", "</td></tr></table>"},
                                                          {"<collapse><form>", "</form></collapse>"}};
    for (const auto& [start, end] : blocks) {
        const std::string field = "<input type='text' id='f' value='a' focus='true'/>";
        install("oa@corp", {{"block", "<html><head/><body>" + (start + field + end) + "</body></html>"}});
        script("openPage('block.xhtml')");
        wait();
        EXPECT_EQ(script("var f = document.getElementById('f');"
                         "[savePageData('k'), f.value = 'b', loadPageData('k'), f.value]"),
                  "true,b,true,a")
            << start;
        EXPECT_TRUE(WinManagerModule::instance()->getActivePage()->focusedView) << start;
        script("removePageData('k'), closeTopPage()");
        wait();
    }
}

TEST_F(WindowObject, MeasuresAndPicturesThePageOnTop) {
    EXPECT_EQ(script("getTopBodyHeight() > 300 && getTopBodyContentHeight() > 300"), "true");
    script("saveScreenTo('res:screen.jpg')");
    EXPECT_TRUE(read("apps/oa@corp/screen.jpg").starts_with("\xFF\xD8"));
}

TEST_F(WindowObject, GivesOnlyTheParametersThatAreTexts) {
    HashMap& parameters = *WinManagerModule::instance()->getActivePage()->params;
    parameters.put("a", "1");
    parameters.put(newString("previewparam"), new HashMap());
    EXPECT_EQ(script("JSON.stringify([getPushParameters(), getParameter('previewparam'), "
                     "getPushParameter('previewparam')])"),
              R"([{"a":"1"},"",""])");
}

TEST_F(WindowObject, KeepsAndForgetsValues) {
    Global::getGlobal()->setAnotherAppParameter(newString("a=1&empty="), false);
    script("var who = document.getElementById('who')");
    const char* const cases[][2] = {
        {"[savePageData(''), isSavedPageData('k'), savePageData('k'), isSavedPageData('k')]",
         "false,false,true,true"},
        {"[who.value = 'Bob', saveCtrlData('c', 'who'), loadPageData('k'), who.value]", "Bob,true,true,Ann"},
        {"[loadCtrlData('c', 'who'), who.value, isSavedCtrlData('c', 'who')]", "true,Bob,true"},
        {"[removeCtrlData('c', 'who'), isSavedCtrlData('c', 'who')]", "true,false"},
        {"[removePageData('k'), loadPageData('k')]", "true,false"},
        {"setStringSession('s', 1), setArraySession('s', [2]), clearStringSession(),"
         "getStringSession('s') + getArraySession('s')",
         "null2"},
        {"clearArraySession(), getArraySession('s').length", "0"},
        {"getNativeParameter('a') + getNativeParameter('empty')", "1null"},
        {"getNativeParameters().map(one => one.key + '=' + one.value).sort()", "a=1,empty="},
        {"getPushParameter('none') + getPushParameters()", "null"},
    };
    for (const auto& [code, value] : cases)
        EXPECT_EQ(script("String((" + std::string(code) + "))"), value) << code;
}

}  // namespace
