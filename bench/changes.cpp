// A script changes a page that is shown; each figure is the time from its start to the next frame.
//   restyle_ms  500 of 10,000 rows get another height and colour
//   append_ms   4,000 rows are appended one by one
// The figures named "twice" are for twice as many changes. Each is the middle one of several runs.
#include <cstdio>

#include "PageBench.h"
#include "html/js/engine/JScript.h"
#include "platform/loop/RunLoop.h"

namespace {
constexpr int Runs = 7;

const char Script[] = R"(
function restyle(count) {
    for (var i = 0; i != count; i++) {
        var style = document.getElementById('r' + i * 10).style;
        style.height = '70px';
        style.backgroundColor = '#ffeecc';
    }
}
function append(count) {
    var body = document.getElementsByTagName('body')[0];
    for (var i = 0; i != count; i++) body.append('&lt;div class="row">Row number ' + i + '&lt;/div>');
})";

double timeOf(UIWindow& window, int rows, const std::string& call) {
    std::vector<double> times;
    for (int run = 0; run < Runs; ++run) {
        RunLoop::main().runTurn();  // the last page's garbage is collected there
        const JRef<HtmlPage*> page = new HtmlPage();
        page->loadFromXhtml(newString(pageOfRows(rows, Script)), true);
        show(window, *page);
        times.push_back(millisecondsOf([&] {
            if (!page->script->callFunction(newString(call))) std::exit(1);
            Display::main().drawIfNeeded();
        }));
    }
    return middle(times);
}
}  // namespace

int main() {
    const auto window = openWindow();
    const double restyle = timeOf(*window, 10000, "restyle(500)");
    const double restyleTwice = timeOf(*window, 10000, "restyle(1000)");
    const double append = timeOf(*window, 0, "append(4000)");
    const double appendTwice = timeOf(*window, 0, "append(8000)");
    std::printf(
        "{\"restyle_ms\":%.2f,\"restyle_twice_ms\":%.2f,\"append_ms\":%.2f,\"append_twice_ms\":%.2f}\n",
        restyle, restyleTwice, append, appendTwice);
}
