// What the benchmarks of pages share: a page of equal rows, a window to show it in, and a stopwatch.
#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include "html/HtmlPage.h"
#include "os/global/Global.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

inline constexpr char RowSheet[] =
    ".row{padding:4px;border-size:1px;border-color:#cccccc;background-color:#ffffff} "
    ".t{color:#333333;font-size:14} .s{color:#888888;font-size:12}";

inline std::string pageOfRows(int rows, const std::string& script = "") {
    std::string page = std::string("<html><head><style>") + RowSheet + "</style>";
    if (!script.empty()) page += "<script>" + script + "</script>";
    page += "</head><body>";
    for (int i = 0; i < rows; ++i) {
        const std::string number = std::to_string(i);
        page +=
            "<div class=\"row\" id=\"r" + number + "\"><div class=\"t\">Row number " + number +
            " with a title</div><div class=\"s\">second line of the row, a little longer than the first one "
            "is</div></div>";
    }
    return page + "</body></html>";
}

inline std::shared_ptr<UIWindow> openWindow() {
    Global::getGlobal()->loadMobileInfo();
    const auto window = std::make_shared<UIWindow>(CGRect({0, 0}, Display::main().size()));
    window->makeKeyAndVisible();
    return window;
}

inline void show(UIWindow& window, HtmlPage& page) {
    window.addSubview(page.getSysView());
    Display::main().drawIfNeeded();
}

inline double millisecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

inline double middle(std::vector<double> times) {
    std::sort(times.begin(), times.end());
    return times[times.size() / 2];
}
