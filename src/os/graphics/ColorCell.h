// A colour of a chart with the text that belongs to it.
#pragma once

#include "os/base/JRef.h"
#include "os/base/String.h"

class ColorCell : public Object {
  public:
    ColorCell() = default;
    explicit ColorCell(const JRef<ColorCell*>& other) : color(other->color), text(new String(*other->text)) {}
    unsigned color = 0;  // 0xAARRGGBB
    JRef<String*> text = new String();
};
