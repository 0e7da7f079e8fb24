// Opens a long form, types into it and opens a long select, and prints how long each takes until its frame is
// painted.
//   open_ms    a form of 200 fields of all kinds, from its markup
//   key_ms     one key in a text line of that form
//   select_ms  the pop-up page of a select with 1,000 options, from its options
// Each time is the middle one of several runs.
#include <cstdio>

#include "PageBench.h"
#include "html/view/form/select/SelectView.h"
#include "html/view/form/text/InputTextView.h"
#include "html/view/menus/PopupMenu.h"
#include "os/utils/PopupGeometry.h"
#include "platform/loop/RunLoop.h"

namespace {
constexpr int Runs = 9;
constexpr int Fields = 200;
constexpr int Options = 1000;

const char* const Controls[] = {
    "<input id='line' name='a' prompt='Name'/>",
    "<input type='password' name='b' value='secret'/>",
    "<input type='checkbox' name='c' caption='By letter'/>",
    "<input type='radio' name='d' caption='Large' checked='true'/>",
    "<select name='e'><option>Tea</option><option>Coffee</option></select>",
    "<object type='date' name='f' value='2020-05-17'/>",
    "<switch name='g'/>",
    "<textarea name='h' rows='2'/>",
};

JRef<String*> formPage() {
    std::string markup = "<html><body><form><select id='long'/>";
    for (int i = 0; i < Fields; ++i)
        markup +=
            "<div><div>Field " + std::to_string(i) + "</div>" + Controls[i % std::size(Controls)] + "</div>";
    return newString(markup + "</form></body></html>");
}

JRef<String*> manyOptions() {
    std::string markup;
    for (int i = 0; i < Options; ++i) markup += "<option>Option number " + std::to_string(i) + "</option>";
    return newString(markup);
}

void show(UIWindow& window, HtmlPage& page, const JRef<String*>& markup) {
    page.loadFromXhtml(markup, true);
    show(window, page);
}
}  // namespace

int main() {
    const auto window = openWindow();
    const JRef<String*> markup = formPage();

    std::vector<double> open, key, select;
    for (int run = 0; run < Runs; ++run) {
        const JRef<HtmlPage*> page = new HtmlPage();
        open.push_back(millisecondsOf([&] { show(*window, *page, markup); }));

        dynamic_cast<InputTextView&>(*page->viewsById.first(newString("line"))).setShowFocus();
        Display::main().drawIfNeeded();
        key.push_back(millisecondsOf([&] {
            Display::main().typeText("a");
            RunLoop::main().runTurn();
            Display::main().drawIfNeeded();
        }));

        auto& list = dynamic_cast<SelectView&>(*page->getElementById(newString("long")));
        list.setInnerHtml(manyOptions());
        const JRef<HtmlPage*> popup = new HtmlPage();
        popup->isPopup = true;
        popup->rect = Utils::getPopPageRect(4, true);
        PopupMenu menu;
        menu.hidesRows = false;
        select.push_back(millisecondsOf([&] { show(*window, *popup, menu.markup(list.getOptions())); }));
    }
    std::printf("{\"fields\":%d,\"open_ms\":%.2f,\"key_ms\":%.2f,\"select_ms\":%.2f}\n", Fields, middle(open),
                middle(key), middle(select));
}
