// A native component in a page: what it is told, and what scripts and forms get from it.
#include <gtest/gtest.h>

#include "os/utils/Paths.h"
#include "platform/screens/UIViewController.h"
#include "public/PluginComponent/KestPlugin_Component.h"
#include "support/RunningClient.h"

namespace {

class NativeComponent : public RunningClient {
  protected:
    NativeComponent() {
        install("demo@acme", {{"index", R"x(<html><head><title show="false"/><script>
            function get(id) { return document.getElementById(id); }</script></head><body><form id="f">
            <nativecomponent id="none" factoryname="Sample" type="counter"/>
            <nativecomponent id="c" name="taps" factoryname="sample" type="counter" caption="Count" onchange="get('c').set('seen', 1)"
                style="width:100;height:40"><item caption="a"/><own any="b"/></nativecomponent>
            <nativecomponent id="last" factoryname="sample" type="counter" caption="Last"
                onchange="document.getElementsByTagName('body')[0].innerHTML = 'gone'"
                style="width:100;height:40"/></form></body></html>)x"},
                              {"group", "<htmlgroup><main src='index.xhtml'/></htmlgroup>"},
                              {"next", "<head><title show='false'/></head><body>next</body>"}});
        start();
        open("demo@acme", "index");
    }
};

TEST_F(NativeComponent, hearsOfItsElementAndReachesThePage) {
    EXPECT_EQ(script("get('c').get('log')"), "item;caption=a;own;any=b;init;start;");
    tap("Count");
    EXPECT_EQ(script("get('c').get('seen') + ' ' + get('f').getSubmitData().map(f => f.name + f.value)"),
              "1 taps1");
}

TEST_F(NativeComponent, goesOnFromWhatADraftHasKept) {
    tap("Count");
    script("savePageData('draft'); get('f').reset()");
    for (int i = 0; i < 2; ++i) tap("Count");
    script("loadPageData('draft')");
    tap("Count");
    EXPECT_EQ(script("get('c').value"), "2");
}

TEST_F(NativeComponent, goesOnBehindAScriptThatHasTakenItOut) {
    script("var known = get('c')");
    tap("Last");
    EXPECT_EQ(paintedTexts(), "gone");
    EXPECT_EQ(script("known.get('log').slice(-11)"), "start;stop;");
}

TEST_F(NativeComponent, startsOnceWhenAScriptAddsIt) {
    script(
        "var calls = 0; function ready() { calls++ }"
        "document.getElementsByTagName('body')[0].innerHTML = \"<nativecomponent id='new' "
        "factoryname='sample' type='counter' onready='ready()' "
        "style='width:100;height:40'/>\"");
    wait();
    EXPECT_EQ(script("calls + get('new').get('log')"), "1init;start;");
    script("open('res:page/next.xhtml')");
    wait();
    script("closeTopPage()");
    wait();
    EXPECT_EQ(script("get('new').get('log')"), "init;start;stop;start;");
}

TEST_F(NativeComponent, stopsInTheRowsOfAListToo) {
    script(
        "document.getElementsByTagName('body')[0].innerHTML = \"<list id='l'><div data-role='listitem'>"
        "<nativecomponent id='new' factoryname='sample' type='counter' style='width:100;height:40'/>"
        "</div></list>\"; var data = document.getElementById('l').getDataProvider();"
        "data.appendItemObj({listitem: {listid: 1}}); data.refreshData()");
    wait();
    script("open('res:page/next.xhtml')");
    wait();
    script("closeTopPage()");
    wait();
    EXPECT_EQ(script("get('new').get('log')"), "init;start;stop;start;");
}

TEST_F(NativeComponent, getsTextsFromScripts) {
    const std::pair<std::string, std::string> cases[] = {
        {"get('c').call('f', 3, 3.5, true, null, 'x', 6, 7, 8, 9)", "f,3,3.500000,,,x,6,7"},
        {"get('none').call('f') + get('none').get('a') + get('none').set('a', 'b')", "true"},
        {"get('c').call('path', 'res:img/a.png')", Utils::rootPath() + "/apps/demo@acme/img/a.png"},
        {"get('c').call('path', 'sys:cfg.xml')", Utils::rootPath() + "/cfg.xml"},
        {"get('c').call('path', 'res:../other@acme/a.png') + get('c').call('path', 'sys:../x')", ""},
    };
    for (const auto& [code, answer] : cases) EXPECT_EQ(script(code), answer) << code;
}

TEST_F(NativeComponent, hearsWhenItsPageOrTheClientLeavesTheFront) {
    for (const char* page : {"index", "group"}) {
        open("demo@acme", page);
        script("get('c').set('log', ''); window.open('res:page/next.xhtml')");
        wait();
        script("window.close()");
        wait();
        command(R"({"do":"background"})");
        command(R"({"do":"foreground"})");
        EXPECT_EQ(script("get('c').get('log')"), "stop;start;background;active;") << page;
    }
}

TEST_F(NativeComponent, popsItsOwnScreensButNoPage) {
    script("window.open('res:page/next.xhtml')");
    wait();
    const auto page = KestPlugin_Component::getTopViewController();
    const auto own = std::make_shared<UIViewController>();
    KestPlugin_Component::pushViewController(own, false);
    EXPECT_EQ(KestPlugin_Component::getTopViewController(), own);
    for (int i = 0; i < 2; ++i) KestPlugin_Component::popViewControllerAnimated(false);
    EXPECT_EQ(KestPlugin_Component::getTopViewController(), page);

    for (int i = 0; i < 2; ++i)
        KestPlugin_Component::pushViewController(std::make_shared<UIViewController>(), false);
    KestPlugin_Component::popAllViewControllerAnimated(false);
    wait();
    EXPECT_EQ(paintedTexts(), "next");

    KestPlugin_Component::presentViewController(own, false);
    wait();
    EXPECT_TRUE(own->view()->window());
}

}  // namespace
