// A div that is as wide as the widest line of its children, between "min-width" and "max-width": a speech
// bubble, a tag. Both bounds include borders and paddings.
#pragma once

#include "html/view/core/DivView.h"

class EDivView : public DivView {
  public:
    explicit EDivView(Element* element);

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    SizeExt setchildSize(const JRef<View*>& child, int width, int height) override;
    void layoutAgain() override;

  private:
    struct Offer {
        int availableWidth = SizeNotSet, availableHeight = SizeNotSet;
        int styleWidth = SizeNotSet, styleHeight = SizeNotSet;
        bool operator==(const Offer&) const = default;
    };
    /// What a bound leaves for the children; below 1 when there is none.
    int innerBound(const char* name, int frame) const;
    /// Sizes the children within a width and forms lines of them as the layout would.
    int widestLine(int width);

    Offer offer_;        // of the last layout
    int childRoom_ = 0;  // the width that children are sized in; the lines may be narrower
};
