// Opens a table of many rows of ten cells and scrolls it.
//   open_ms          from markup to the first frame
//   fixed_open_ms    the same with a fixed row and column
//   scroll_frame_ms  one frame, anywhere in the table
#include <cstdio>

#include "PageBench.h"
#include "html/view/core/View.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr int Runs = 5;
constexpr int Columns = 10;
constexpr int ScrolledFrames = 60;

JRef<String*> pageOfTable(int rows, const std::string& attributes) {
    std::string page =
        "<html><head><style>table{height:100%} td{font-size:14}</style></head><body>"
        "<table id='table' border='1' cellpadding='4' " +
        attributes + ">";
    for (int row = 0; row < rows; ++row) {
        page += "<tr>";
        for (int column = 0; column < Columns; ++column)
            page += "<td>" + std::to_string(row * Columns + column) + "</td>";
        page += "</tr>";
    }
    return newString(page + "</table></body></html>");
}

double openingTime(UIWindow& window, HtmlPage& page, const JRef<String*>& markup) {
    return millisecondsOf([&] {
        page.loadFromXhtml(markup, true);
        show(window, page);
    });
}
}  // namespace

int main(int argc, char** argv) {
    const int rows = argc > 1 ? std::atoi(argv[1]) : 1000;
    const auto window = openWindow();
    const JRef<String*> plain = pageOfTable(rows, ""),
                        withFixed = pageOfTable(rows, "fixedrow='1' fixedcol='1'");
    std::vector<double> open, fixedOpen, frames;
    for (int run = 0; run < Runs; ++run) {
        JRef<HtmlPage*> page = new HtmlPage();
        open.push_back(openingTime(*window, *page, plain));
        page = new HtmlPage();
        fixedOpen.push_back(openingTime(*window, *page, withFixed));

        auto& table = static_cast<UIScrollView&>(*page->getElementById(newString("table"))->sysView);
        const int step =
            static_cast<int>(table.contentSize().height - table.frame().size.height) / ScrolledFrames;
        for (int i = 1; i <= ScrolledFrames; ++i) {
            frames.push_back(millisecondsOf([&] {
                table.setContentOffset(CGPoint(0, step * i));
                Display::main().drawIfNeeded();
            }));
        }
    }
    std::printf("{\"rows\":%d,\"open_ms\":%.2f,\"fixed_open_ms\":%.2f,\"scroll_frame_ms\":%.2f}\n", rows,
                middle(open), middle(fixedOpen), middle(frames));
}
