// One line of decorative text: filled with a colour, a gradient or a picture, with a shadow and a reflection
// if its style asks for them ("fill", "shade", "invertimage").
#pragma once

#include <memory>

#include "html/view/core/View.h"

class GradientLabel;

class ArtFontView : public View {
  public:
    explicit ArtFontView(Element* element);
    ~ArtFontView() override;

    void loadSkinStyle() override;
    void initCssProperties() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

  private:
    enum class Fill { Plain, Horizontal, Vertical, Picture };

    void parseColor(const std::string& fill);
    void makeLabel();
    void applyFill(GradientLabel& label, CGSize size);

    Fill fill_ = Fill::Plain;
    unsigned fillColor_ = 0;  // of the text, unless the style has a "color"
    unsigned startColor_ = 0;
    unsigned endColor_ = 0;
    JRef<String*> picturePath_;
    int textWidth_ = 0;
    int reflectionHeight_ = 0;
    int shade_ = 0;  // the shadow's offset and blur, in pixels
    bool isLabelStale_ = true;
};
