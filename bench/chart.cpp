// Charts of many values (10 series), and a canvas that a script draws on.
//   column_ms, pie_ms, curve_ms  from markup with a CSV file to the first frame
//   column_frame_ms, curve_frame_ms  one frame of a preview that scrolls
//   canvas_ms, canvas_paints     ten times as many calls of one script, and how often the canvas is painted
#include <cstdio>
#include <filesystem>

#include "PageBench.h"
#include "html/js/engine/JScript.h"
#include "html/view/core/View.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr int Runs = 5;
constexpr int ScrolledFrames = 60;

std::string csvOf(int rows, int series) {
    std::string text;
    for (int row = 0; row <= rows; ++row) {
        text += "Day " + std::to_string(row);
        for (int i = 0; i < series; ++i) text += "," + std::to_string((row * 37 + i * 101) % 500);
        text += "\r\n";
    }
    return text;
}

JRef<String*> pageOf(const std::string& body, const std::string& head = "") {
    return newString("<html><head><title show='false'/>" + head + "</head><body style='padding:0'>" + body +
                     "</body></html>");
}

double scrolledFrame(UIWindow& window, const std::string& type, View* chart) {
    const JRef<HtmlPage*> page = new HtmlPage();
    page->reportOpener = chart;
    page->loadFromXhtml(pageOf("<report id='chart' ispreview='true' type='" + type + "chart'/>"), true);
    show(window, *page);
    auto& scroller = static_cast<UIScrollView&>(*page->getElementById(newString("chart"))->sysView);
    std::vector<double> frames;
    for (int frame = 1; frame <= ScrolledFrames; ++frame) {
        frames.push_back(millisecondsOf([&] {
            scroller.setContentOffset({scroller.contentSize().width * frame / (ScrolledFrames + 1), 0});
            Display::main().drawIfNeeded();
        }));
    }
    return middle(frames);
}

void measureChart(UIWindow& window, const std::string& type, int values) {
    const int series = type == "pie" ? 1 : 10;
    Utils::writeTxtFile(newString("values.csv"), newString(csvOf(values / series, series)));
    std::string columns;
    for (int i = 0; i < series; ++i) columns += std::string("<propcol>$") + char('B' + i) + "</propcol>";
    const JRef<String*> markup = pageOf(
        "<report id='chart' style='height:400' type='" + type +
        "chart'><source type='csv' src='sys:values.csv'/><data>" + columns +
        "</data><biconfig><layout proparea='bottom' namearea='right' showline='true' curveline='2' "
        "labelformat='$PERCENT' columnlabelformat='$VALUE' curvelabelformat='$VALUE'/></biconfig></report>");
    std::vector<double> times;
    JRef<HtmlPage*> page;
    for (int run = 0; run < Runs; ++run) {
        page = new HtmlPage();
        times.push_back(millisecondsOf([&] {
            page->loadFromXhtml(markup, true);
            show(window, *page);
        }));
    }
    std::printf(",\"%s_ms\":%.2f", type.c_str(), middle(times));
    if (type == "pie") return;
    const JRef<View*> chart = page->getElementById(newString("chart"));
    page->getSysView()->removeFromSuperview();
    std::printf(",\"%s_frame_ms\":%.2f", type.c_str(), scrolledFrame(window, type, chart.get()));
}

/// Lies over the canvas, so it is painted whenever that is.
struct PaintCounter : UIView {
    using UIView::UIView;
    void drawRect(const CGRect&, CGContext&) override { ++paints; }
    int paints = 0;
};

void measureCanvas(UIWindow& window, int calls) {
    const JRef<HtmlPage*> page = new HtmlPage();
    page->loadFromXhtml(
        pageOf("<canvas id='c' width='300' height='300'/>",
               "<script>function draw(calls) {"
               "var c = document.getElementById('c');"
               "while (calls--) c.drawLine('#2f7de1', calls % 300, calls % 293, calls % 300 + 9, "
               "calls % 293 + 7, 1) }</script>"),
        true);
    const auto counter = std::make_shared<PaintCounter>(CGRect(0, 0, 300, 300));
    page->getElementById(newString("c"))->sysView->addSubview(counter);
    show(window, *page);
    counter->paints = 0;
    const double time = millisecondsOf([&] {
        page->script->callFunction(newString("draw(" + std::to_string(calls) + ")"));
        Display::main().drawIfNeeded();
    });
    std::printf(",\"canvas_ms\":%.2f,\"canvas_paints\":%d", time, counter->paints);
}
}  // namespace

int main(int argc, char** argv) {
    const int values = argc > 1 ? std::atoi(argv[1]) : 10000;
    std::string folder = std::filesystem::temp_directory_path() / "kest-chart-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    NSFileManager::setDocumentsFolder(folder);
    NSFileManager::createFolder(Utils::rootPath());
    const auto window = openWindow();
    std::printf("{\"values\":%d", values);
    for (const char* type : {"column", "pie", "curve"}) measureChart(*window, type, values);
    measureCanvas(*window, 10 * values);
    std::puts("}");
    std::filesystem::remove_all(folder);
}
