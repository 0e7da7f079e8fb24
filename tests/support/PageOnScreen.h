// A page in the running client, with the test font, for views that are driven by fingers and scripts.
#pragma once

#include <sstream>

#include "html/HtmlPage.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"
#include "view/window/Window.h"

class PageOnScreen : public RunningClient {
  protected:
    static constexpr int Top = 20;  // of the body on the screen
    static constexpr int Height = 460;

    void show(const std::string& body, const std::string& code = "") {
        install("demo@kest",
                {{"index", "<html><head><title show='false'/><script>var log = [];"
                           "function $(id) { return document.getElementById(id); }" +
                               code + "</script></head><body style='padding:0'>" + body + "</body></html>"}},
                "<access land=\"true\"/>");
        LaunchArguments options;
        options.testFont = true;
        start(options);
        open("demo@kest", "index");
    }

    static JRef<HtmlPage*> activePage() {
        return WinManagerModule::instance()->getActiveWindow()->getActivePage();
    }

    /// At a point of the body: "down", "move", "up" or "cancel".
    void touch(const std::string& phase, int x, int y) {
        command(R"({"do":"touch","phase":")" + phase + R"(","x":)" + std::to_string(x) +
                ",\"y\":" + std::to_string(Top + y) + "}");
    }
    void tapAt(int x, int y) {
        touch("down", x, y);
        touch("up", x, y);
        wait(500);
    }
    /// Moves the finger up or down and holds it still there.
    void pull(int from, int to) {
        touch("down", 100, from);
        const int step = to > from ? 5 : -5;
        for (int y = from; y != to + step; y += step) touch("move", 100, y);
        wait(200);
    }

    /// Where a text is painted, "x,y" in the body; "none" when it isn't.
    static std::string placeOf(const std::string& text) {
        for (const PaintedText& painted : screenTexts()) {
            if (painted.text != text) continue;
            return std::to_string(int(painted.frame.origin.x)) + "," +
                   std::to_string(int(painted.frame.origin.y) - Top);
        }
        return "none";
    }
    /// What is painted, in the order of reading.
    static std::string painted() {
        std::string all;
        for (const PaintedText& each : screenTexts()) all += (all.empty() ? "" : " ") + each.text;
        return all;
    }
    /// "x y width height" in the body, for ids separated by blanks.
    static std::string frames(const std::string& ids) {
        std::string all;
        std::istringstream each(ids);
        for (std::string id; each >> id;) {
            for (const ScreenView& view : screenViews()) {
                if (view.id != id) continue;
                const CGRect frame = view.frame.offset(0, -Top);
                all += all.empty() ? "" : "; ";
                for (const CGFloat number :
                     {frame.origin.x, frame.origin.y, frame.size.width, frame.size.height})
                    all += std::to_string(int(number)) + " ";
                all.pop_back();
            }
        }
        return all;
    }

    /// Expressions, one after the other, each with the text of its value.
    void expectValues(std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (const auto& [code, value] : cases) EXPECT_EQ(script(code), value) << code;
    }
};
