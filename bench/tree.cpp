// Views that hold many entries and show a few.
//   tree_open_ms      from the markup of a tree, in branches of a hundred items, to the painted screen
//   branch_ms         a tap opens or closes a branch
//   expand_all_ms     all items become rows
//   tree_frame_ms     a frame while that tree scrolls
//   index_open_ms     from the markup of an index bar to the painted screen
//   proposals_key_ms  a key in a line with proposals, to the painted list
#include <cstdio>

#include "PageBench.h"
#include "event/ViewEvents.h"
#include "html/view/form/text/InputAutoCompleteTextView.h"
#include "html/view/tree/TreeView.h"
#include "platform/scroll/UIScrollView.h"

namespace {
constexpr int Runs = 9;
constexpr int GroupSize = 100;

/// The middle time of a piece of work, which gets the number of its run, with the painting that follows.
double timeOf(const std::function<void(int)>& work) {
    std::vector<double> times;
    for (int run = 0; run < Runs; ++run) {
        times.push_back(millisecondsOf([&] {
            work(run);
            Display::main().drawIfNeeded();
        }));
    }
    return middle(times);
}

std::string groupsOf(int count, const std::string& tag) {
    std::string markup;
    for (int i = 0; i < count; ++i) {
        const std::string number = std::to_string(i);
        if (i % GroupSize == 0)
            markup += "<" + tag + " caption='" + number + "' text='" + number + "' indextext='A'>";
        markup += "<item caption='Entry number " + number + "'/>";
        if ((i + 1) % GroupSize == 0 || i + 1 == count) markup += "</" + tag + ">";
    }
    return markup;
}

/// A page whose view of interest has the id "it".
struct OpenPage {
    OpenPage(UIWindow& window, const std::string& body) {
        const JRef<String*> markup = newString("<html><body>" + body + "</body></html>");
        std::vector<double> times;
        for (int run = 0; run < Runs; ++run) {
            if (page) page->getSysView()->removeFromSuperview();
            page = new HtmlPage();
            times.push_back(millisecondsOf([&] {
                page->loadFromXhtml(markup, true);
                show(window, *page);
            }));
        }
        milliseconds = middle(times);
    }
    ~OpenPage() { page->getSysView()->removeFromSuperview(); }

    template <class V>
    V& view() {
        return dynamic_cast<V&>(*page->getElementById(newString("it")));
    }

    JRef<HtmlPage*> page;
    double milliseconds;
};

void measureTree(UIWindow& window, int count) {
    OpenPage open(window,
                  "<tree id='it' checkbox='true' caption='All'>" + groupsOf(count, "item") + "</tree>");
    TreeView& tree = open.view<TreeView>();
    const double branch = timeOf([&](int) { tree.click(tree.root().children()[0], TreeView::TapExpander); });
    const double all = millisecondsOf([&] {
        tree.root().SetDeploy(true, true);
        tree.itemsChanged();
        Display::main().drawIfNeeded();
    });
    auto& body = dynamic_cast<UIScrollView&>(*tree.parent->sysView);
    const double frame = timeOf([&](int run) {
        body.setContentOffset({0, tree.rect.height / 2 + run * 30.0});
    });
    std::printf(R"("tree_open_ms":%.2f,"branch_ms":%.2f,"expand_all_ms":%.2f,"tree_frame_ms":%.2f,)",
                open.milliseconds, branch, all, frame);
}

double timeOfKey(UIWindow& window, int count) {
    OpenPage open(window, "<input id='it' type='autocompletetext'/>");
    auto& line = open.view<InputAutoCompleteTextView>();
    for (int i = 0; i < count; ++i) line.add(newString("Entry number " + std::to_string(i)), -1);
    line.setShowFocus();
    return timeOf([&](int run) {
        TextChangeEvent key(
            newString(std::string("entry number").substr(0, size_t(run) + 1)));  // all of them match
        line.handleEvent(key);
    });
}
}  // namespace

int main(int argc, char** argv) {
    const int count = std::max(1, argc > 1 ? std::atoi(argv[1]) : 10000);
    const auto window = openWindow();
    std::printf(R"({"entries":%d,)", count);
    measureTree(*window, count);
    const double index =
        OpenPage(*window, "<indexbar>" + groupsOf(count, "section") + "</indexbar>").milliseconds;
    std::printf("\"index_open_ms\":%.2f,\"proposals_key_ms\":%.2f}\n", index, timeOfKey(*window, count));
}
