#include "html/PageGuests.h"

#include <algorithm>
#include <vector>

#include "html/HtmlPage.h"

namespace {

struct Guest {
    const HtmlPage* page;  // only compared: its end takes its guests out of the list
    RunLoop::Target guest;
    std::function<void()> leave;
};
std::vector<Guest> guests;

}  // namespace

void PageGuests::add(HtmlPage* page, const RunLoop::Target& guest, std::function<void()> leave) {
    std::erase_if(guests, [&](const Guest& one) { return !one.guest || one.guest.get() == guest.get(); });
    if (hasClosed(page)) return leave();
    if (page && guest) guests.push_back({page, guest, std::move(leave)});
}

void PageGuests::endOf(const HtmlPage& page) {
    const auto first =
        std::ranges::stable_partition(guests, [&](const Guest& one) { return one.page != &page; });
    // What leaves may close further pages.
    std::vector<Guest> leaving(std::make_move_iterator(first.begin()), std::make_move_iterator(first.end()));
    guests.erase(first.begin(), first.end());
    for (auto one = leaving.rbegin(); one != leaving.rend(); ++one)
        if (one->guest) one->leave();
}

bool PageGuests::hasClosed(const HtmlPage* page) {
    return page && page->life() == HtmlPage::Life::Ended;
}
