// The text of an area, in the lines in which its editor shows it: nothing moves or goes out of sight as an
// edit begins and ends.
#pragma once

#include <string>

#include "platform/graphics/UIFont.h"

class CGContext;
class UIColor;

namespace AreaText {

/// Without an editor.
void draw(CGContext& context, const std::string& text, const CGRect& rect, const UIFont& font,
          const UIColor& color, bool inMiddle);
/// How wide the lines are in the window, wherever on it they lie.
int pixelWidth(CGFloat width);

}  // namespace AreaText
