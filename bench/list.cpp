// Fills a list with many items, shows it and scrolls it.
//   add_ms           a JSON array to items
//   first_frame_ms   from refreshData to the painted screen
//   scroll_frame_ms  a frame while rows come into sight, at the start, in the middle and at the end
//   worst_frame_ms   the slowest of those
//   item_bytes       what an item that was never shown takes besides its text
//   remove_ms        a script takes 300 of a page's 1,000 rows away, up to the next frame
#include <malloc.h>

#include <cmath>
#include <cstdio>

#include "PageBench.h"
#include "html/js/engine/JScript.h"
#include "html/view/lists/ListView.h"
#include "platform/scroll/UITableView.h"

namespace {
constexpr int Runs = 5;
constexpr int FramesAtAPlace = 60;
constexpr int PixelsAFrame = 30;

JRef<HtmlPage*> openList(UIWindow& window) {
    JRef<HtmlPage*> page = new HtmlPage();
    page->loadFromXhtml(
        newString(std::string("<html><head><style>") + RowSheet +
                  "</style></head><body><list id='list'><div data-role='listitem' class='row'>"
                  "<font id='t' class='t'>-</font><br/><font id='s' class='s'>-</font>"
                  "</div></list></body></html>"),
        true);
    show(window, *page);
    return page;
}

/// Every third row is higher than the template.
std::string itemsOf(int count) {
    std::string items = "[";
    for (int i = 0; i < count; ++i) {
        const std::string second =
            i % 3 ? "second line" : "a second line that is so long that it has to be wrapped, once or twice";
        items +=
            R"({"t":{"text":"Row number )" + std::to_string(i) + R"("},"s":{"text":")" + second + "\"}},";
    }
    items.back() = ']';
    return items;
}

double allocatedBytes() {
    const struct mallinfo2 heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd);
}

double timeToRemove(UIWindow& window) {
    std::string rows;
    for (int i = 0; i < 1000; ++i)
        rows += "<listitem type='oneline' id='r" + std::to_string(i) + "' caption='Row " + std::to_string(i) +
                "'/>";
    std::vector<double> times;
    for (int run = 0; run < Runs; ++run) {
        const JRef<HtmlPage*> page = new HtmlPage();
        page->loadFromXhtml(
            newString("<html><head><script>function removeRows(count) { for (var i = 0; i != count; "
                      "i++) document.getElementById('r' + i * 3).remove() }</script></head>"
                      "<body><div>" +
                      rows + "</div></body></html>"),
            true);
        show(window, *page);
        times.push_back(millisecondsOf([&] {
            if (!page->script->callFunction(newString("removeRows(300)"))) std::exit(1);
            Display::main().drawIfNeeded();
        }));
    }
    return middle(times);
}

UITableView& tableOf(View& list) {
    return dynamic_cast<UITableView&>(*list.sysView->subviews().back());
}
}  // namespace

int main(int argc, char** argv) {
    const int count = std::max(1, argc > 1 ? std::atoi(argv[1]) : 10000);
    const auto window = openWindow();
    const JRef<String*> items = newString(itemsOf(count));
    std::vector<double> add, first, frames;
    double itemBytes = 0;
    for (int run = 0; run < Runs; ++run) {
        const JRef<HtmlPage*> page = openList(*window);
        const JRef<ListView*> list = jrefCast<ListView*>(page->getElementById(newString("list")));
        const double before = allocatedBytes();
        add.push_back(millisecondsOf([&] { list->appendItems(items); }));
        first.push_back(millisecondsOf([&] {
            list->refreshData();
            Display::main().drawIfNeeded();
        }));
        itemBytes = std::max(0.0, allocatedBytes() - before - items->length()) / count;

        UITableView& table = tableOf(*list);
        for (const double place : {0.0, 0.5, 1.0}) {
            const double way =
                table.contentSize().height - table.frame().size.height - FramesAtAPlace * PixelsAFrame;
            table.setContentOffset({0, std::floor(std::max(0.0, way) * place)});
            Display::main().drawIfNeeded();
            for (int i = 0; i < FramesAtAPlace; ++i) {
                frames.push_back(millisecondsOf([&] {
                    table.setContentOffset({0, table.contentOffset().y + PixelsAFrame});
                    Display::main().drawIfNeeded();
                }));
            }
        }
    }
    std::printf(
        "{\"items\":%d,\"add_ms\":%.2f,\"first_frame_ms\":%.2f,\"scroll_frame_ms\":%.2f,"
        "\"worst_frame_ms\":%.2f,\"item_bytes\":%.0f,\"remove_ms\":%.2f}\n",
        count, middle(add), middle(first), middle(frames), std::ranges::max(frames), itemBytes,
        timeToRemove(*window));
}
