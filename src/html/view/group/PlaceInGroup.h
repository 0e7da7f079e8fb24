// What a page knows of itself that stands in a group.
#pragma once

#include <string>

#include "html/HtmlPage.h"

/// Pages share what they save under a key. Those of a group are open together, so each side page has keys of
/// its own: what it throws away isn't the main page's.
struct PlaceInGroup {
    static constexpr const char* SideKeyEnds[] = {" left", " right"};
    std::string keyEnd;    // none for the main page
    bool isGiven = false;  // a script's markup has taken the place of what its address leads to
    WeakRef<HtmlPage> group;
};
