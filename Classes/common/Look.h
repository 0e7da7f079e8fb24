// The palette as the native screens use it: its colours, its type scale, and labels in it.
#pragma once

#include <memory>
#include <string>

#include "os/graphics/Palette.h"
#include "platform/controls/UILabel.h"
#include "platform/device/NSBundle.h"

namespace Look {

enum class Text {
    Display,  // the name of a thing that a whole screen is about
    Title,
    Strong,  // the first line of a list's row
    Body,
    Detail,   // second lines and values, grey
    Heading,  // above a card
    Caption
};

inline UIColor color(unsigned paletteColor) {
    return UIColor::colorWithARGB(paletteColor);
}
UIFont font(Text style);
/// One line that ends in dots when it is too long, or so many lines; 0 is any number.
std::shared_ptr<UILabel> label(Text style, const std::string& text = {}, int lines = 1);
std::shared_ptr<UILabel> centredLabel(Text style, const std::string& text = {}, int lines = 0);
/// What a view needs in height at this width; nothing when it is hidden.
CGFloat heightOf(const UIView& view, CGFloat width);
/// Lays out a view and all around it again, as its height has changed.
void resized(UIView& view);
bool isTablet();

}  // namespace Look
