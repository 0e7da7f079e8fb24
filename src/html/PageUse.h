// Whether the user has done something on a page since it was built. The focus alone doesn't tell: bars and
// sliders take none.
#pragma once

#include <optional>

#include "os/base/String.h"
#include "platform/loop/Moment.h"

class HtmlPage;

struct PageUse {
    bool isUsed = false;
    std::optional<Moment> written;  // when a text was last typed
};

/// Whether somebody has written in the page since that other one closed. What comes late for the other, and
/// would be meant for the one below it, mustn't take that away.
bool isWrittenSince(const HtmlPage& page, const JRef<String*>& closedPage);
