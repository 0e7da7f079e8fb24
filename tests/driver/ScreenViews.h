// What is on the screen, in painting order: the views of pages by their elements, everything else by its
// native view.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/base/CGGeometry.h"

struct ScreenView {
    std::string className;
    std::string tag;
    std::string id;
    std::string name;
    std::string text;
    CGRect frame;         // on the screen
    bool visible = true;  // not hidden, and a part of it is left after clipping
    bool focus = false;
    struct Scrolling {
        CGPoint offset;
        CGSize content;
    };
    std::optional<Scrolling> scrolling = {};
};

std::vector<ScreenView> screenViews();
