// Opens a page of many equal rows, paints it and scrolls it, and prints how long each step takes.
//   parse_ms   markup to document
//   style_ms   document to views with their styles
//   layout_ms  sizes and places, and the native views
//   paint_ms   the first frame
//   open_ms    the whole way from markup to the first frame, taken on its own
// Each time is the middle one of several runs.
#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>

#include "PageBench.h"
#include "html/css/MyStyle.h"
#include "html/view/core/PageView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/HtmlDocument.h"
#include "markup/HtmlIds.h"

namespace {
constexpr int Runs = 7;
constexpr int ScrolledFrames = 60;

/// Memory that the process holds now.
double megabytes() {
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

}  // namespace

int main(int argc, char** argv) {
    const int rows = argc > 1 ? std::atoi(argv[1]) : 1000;
    const auto window = openWindow();
    const JRef<String*> markup = newString(pageOfRows(rows));
    {
        // Fonts and the client's own tables are there before any page is opened.
        const JRef<HtmlPage*> first = new HtmlPage();
        first->loadFromXhtml(newString(pageOfRows(10)), true);
        show(*window, *first);
    }
    const double memoryBefore = megabytes();

    std::vector<double> parse, style, layout, paint, open, scroll;
    double memory = 0;
    for (int run = 0; run < Runs; ++run) {
        const JRef<HtmlPage*> whole = new HtmlPage();
        open.push_back(millisecondsOf([&] {
            whole->loadFromXhtml(markup, true);
            show(*window, *whole);
        }));
        if (run == 0) memory = megabytes() - memoryBefore;

        const JRef<View*> body = whole->getSingleView(TagBody);
        auto* content = static_cast<UIScrollView*>(body->sysView.get());
        const double step = (content->contentSize().height - content->frame().size.height) / ScrolledFrames;
        std::vector<double> frames;
        for (int i = 1; i <= ScrolledFrames; ++i) {
            frames.push_back(millisecondsOf([&] {
                content->setContentOffset({0, step * i});
                Display::main().drawIfNeeded();
            }));
        }
        scroll.push_back(middle(frames));
    }
    for (int run = 0; run < Runs; ++run) {
        const JRef<HtmlPage*> page = new HtmlPage();
        const JRef<HtmlDocument*> document = new HtmlDocument(page.get());
        parse.push_back(millisecondsOf([&] { document->loadXHtml(markup); }));
        page->document = document;
        page->styleSheet->loadCSS(newString(RowSheet));
        style.push_back(millisecondsOf([&] {
            page->rootView = new PageView(document->getRootElement().get());
            page->rootView->setParent(nullptr);
        }));
        layout.push_back(millisecondsOf([&] { page->layout(true); }));
        paint.push_back(millisecondsOf([&] { show(*window, *page); }));
    }
    std::printf(
        "{\"rows\":%d,\"parse_ms\":%.2f,\"style_ms\":%.2f,\"layout_ms\":%.2f,\"paint_ms\":%.2f,"
        "\"open_ms\":%.2f,\"scroll_frame_ms\":%.2f,\"memory_mb\":%.1f}\n",
        rows, middle(parse), middle(style), middle(layout), middle(paint), middle(open), middle(scroll),
        memory);
}
