// A page on the screen with header, footer and whatever else stands beside its body. Its function `hear`
// notes what it is called with. Points are those of the page.
#pragma once

#include "html/view/core/View.h"
#include "platform/views/Display.h"
#include "support/PageOnScreen.h"

class PageClient : public PageOnScreen {
  protected:
    static constexpr char App[] = "demo@kest";

    /// What stands in the html element after the head.
    void showPage(const std::string& markup, LaunchArguments options = {}) {
        const std::string head =
            "<head><title show='false'/><script>var heard = []; function hear(what) { heard.push(what) }"
            "function $(id) { return document.getElementById(id) }</script></head>";
        install(App, {{"index", "<html>" + head + markup + "</html>"}}, "<access land='true'/>");
        options.testFont = true;
        start(options);
        open(App, "index");
    }
    /// Since the last call, with blanks between.
    std::string heard() { return script("heard.splice(0).join(' ')"); }

    template <class V = View>
    static V& view(const std::string& id) {
        return dynamic_cast<V&>(*activePage()->getElementById(newString(id)));
    }
    /// "x y width height".
    static std::string describe(const CGRect& frame) {
        std::string all;
        for (const CGFloat part : {frame.origin.x, frame.origin.y, frame.size.width, frame.size.height}) {
            all += (all.empty() ? "" : " ") + std::to_string(std::lround(part));
        }
        return all;
    }
    static std::string colorAt(int x, int y) { return screenColor({CGFloat(x), CGFloat(Top + y)}); }

    /// The clock doesn't move.
    void quickTap(int x, int y) {
        touch("down", x, y);
        touch("up", x, y);
    }
    /// The finger rests before it lifts, so nothing runs on; then all comes to rest.
    void drag(int x, int y, int toX, int toY) {
        touch("down", x, y);
        touch("move", (x + toX) / 2, (y + toY) / 2);
        touch("move", toX, toY);
        wait(200);
        touch("up", toX, toY);
        wait(1500);
    }
    /// Fast, and sideways.
    void swipe(int x, int toX, int y) {
        const std::string height = std::to_string(Top + y);
        command(R"({"do":"drag","ms":60,"from":[)" + std::to_string(x) + "," + height + R"(],"to":[)" +
                std::to_string(toX) + "," + height + "]}");
        wait();
    }
    void wheel(int x, int y, CGPoint way) {
        Display::main().wheel({CGFloat(x), CGFloat(Top + y)}, way);
        wait();
    }
    void rotate(const std::string& to) {
        command(R"({"do":"rotate","to":")" + to + "\"}");
        wait();
    }
};
