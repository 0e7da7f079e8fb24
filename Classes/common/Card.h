// A white sheet with round corners on the screen's ground.
#pragma once

#include "Classes/common/Column.h"

class Card : public Column {
  public:
    enum class Kind {
        Rows,  // from edge to edge, with a line between two
        Text   // labels and buttons, with a margin around them
    };
    explicit Card(Kind kind = Kind::Rows);

  private:
    void drawOver(const CGRect& dirty, CGContext& context) override;
};
