// Whether the user has done something on a page since it was built. The focus alone doesn't tell: bars and
// sliders take none.
#pragma once

struct PageUse {
    bool isUsed = false;
};
