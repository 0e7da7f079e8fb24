// A button: opens its link, or submits or resets the form around it. Its look comes from the skin of buttons
// and the page's style.
#pragma once

#include "html/view/core/View.h"

class FormView;

class ButtonView : public View {
  public:
    explicit ButtonView(Element* element);
    ~ButtonView() override;

    int partAt(PointExt point) override;
    void onTap(int part) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    void onCssChangedNoRedraw() override;
    void createSysView() override;
    void setDisabled(bool isDisabled) override;
    void setDefaultValue() override { setValue(defaultValue); }
    /// What stands on a button is no value of the form.
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    // For the page's scripts.
    void setValue(const JRef<String*>& caption);
    JRef<String*> getTarget() const;
    void setTarget(const JRef<String*>& target);
    /// A click: the link is opened, and the form submitted or reset as well.
    void imitateClick();

  protected:
    void paint(Graphics* graphics, const RectExt& area) override;
    void paintCaption(Graphics& graphics, const RectExt& area, unsigned colour);
    /// Greyed, because it can't be tapped.
    bool isQuiet() const { return !isUsable() && !persistNormal; }

  private:
    bool isUsable() const { return !disabled && !readonly; }
    /// Whether a tap means this button and not the block around it.
    bool hasAction() const;
    /// Submits or resets the form around a button that is made for it.
    void actOnForm();

    unsigned clickColour_ = 0;
    unsigned fontClickColour_ = 0;
    int borderSize_ = 0;
    JRef<ImageExt*> overlay_, clickOverlay_;  // lie on the colour, under the caption
};
