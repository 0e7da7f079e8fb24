// The check box of a row or of a tree's item: a square with a picture for each state. The client's own
// pictures bring their outline with them, so the square shows only where a style gives it colours.
#pragma once

#include <array>
#include <string>

#include "os/graphics/Geometry.h"
#include "os/image/ImageExt.h"

class CSSTable;
class Graphics;
class View;

class CheckBoxLook {
  public:
    static int side();

    /// Takes what a style says under "background-color", "border-color", "border-size" and "overlay", each
    /// behind the prefix, and keeps the rest.
    void take(const CSSTable& style, const std::string& prefix = "");
    /// Pictures are looked for in the view's page. A quiet box is one that can't be used.
    void paint(View& view, Graphics& graphics, RectExt place, bool isChecked, bool isQuiet);

    int radius = 4;

  private:
    unsigned fill_ = 0;
    unsigned border_ = 0;
    int borderSize_ = 1;
    // Unchecked, checked, and both again for a quiet box.
    std::array<JRef<String*>, 4> names_;
    std::array<JRef<ImageExt*>, 4> pictures_;
};
