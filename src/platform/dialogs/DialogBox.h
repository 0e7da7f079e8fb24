// The one shape of all boxes that tell or ask something: a title, a message that scrolls when it is long, and
// worded buttons along the foot.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/views/UIView.h"

/// The client's own look, until an app's theme changes it. Colours are 0xAARRGGBB.
struct DialogLook {
    static constexpr int ButtonHeight = 48;

    unsigned box = 0xffffffff;
    unsigned titleBand = 0;  // behind the title, from edge to edge
    unsigned title = 0xff26323f;
    unsigned message = 0xff26323f;
    unsigned button = 0xff2f7de1;
    unsigned pressedButton = 0xff2565b8;
    unsigned danger = 0xffd9433b;  // a button with which something is lost
    unsigned buttonGround = 0;
    unsigned pressedButtonGround = 0x1f2f7de1;
    unsigned lines = 0x306b7785;  // seen through, so that they suit a dark box too
    int radius = 12;
    int titleSize = 18;
    int messageSize = 16;
};

struct DialogBox {
    struct Button {
        std::string title;
        bool isStrong = false;
        std::function<void()> action;
    };

    std::string title;
    std::string message;
    std::vector<Button> buttons;  // two stand side by side, more one above the other
    DialogLook look = {};
    std::shared_ptr<UIView> field = {};  // below the message, such as for the answer; as high as it is

    /// The box, in the middle of a screen of that size.
    std::shared_ptr<UIView> makeView(CGSize screen) const;
};
