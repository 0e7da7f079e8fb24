// A button: opens its link, or submits or resets the form around it. Its look comes from the skin of buttons
// and the page's style.
#pragma once

#include "html/view/form/FormControl.h"

class ButtonView : public FormControl {
  public:
    explicit ButtonView(Element* element);
    ~ButtonView() override;

    /// Where there is little room: half of the paddings give way before the caption does.
    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    bool knowsLongTouch() const override { return isUsable(); }
    void setDefaultValue() override { setValue(defaultValue); }
    std::optional<KeptValue> getCacheValue() override { return std::nullopt; }
    void setCacheValue(const KeptValue&) override {}
    /// What stands on a button is no value of the form.
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    /// The caption.
    void setValue(const JRef<String*>& caption) override;
    /// A script's click: the link is opened, and the form submitted or reset as well.
    void imitateClick();

  protected:
    void initCssProperties() override;
    void loadImages() override;
    void paintCaption(Graphics& graphics, const RectExt& area, unsigned color);

  private:
    /// Submits or resets the form around a button that is made for it.
    void actOnForm();

    unsigned pressedColor_ = 0;
    unsigned pressedFontColor_ = 0;
    JRef<ImageExt*> overlay_;  // lies on the colour, under the caption
    JRef<ImageExt*> pressedOverlay_;
};
