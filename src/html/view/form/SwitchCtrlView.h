// A switch: a knob on one half of a track, and on the other half a word that tells whether it is on. A form
// takes its value while it is on.
#pragma once

#include "html/view/form/FormControl.h"

class SwitchCtrlView : public FormControl, public BoxRole {
  public:
    explicit SwitchCtrlView(Element* element);
    ~SwitchCtrlView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// Users push the knob, perhaps beyond its edge.
    bool isSetByTouch(PointExt /*at*/) const override { return true; }
    void onTap(int) override { onClick(); }
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void setDisabled(bool isDisabled) override;
    void setDefaultValue() override { setOn(defaultOn_); }
    std::optional<KeptValue> getCacheValue() override { return keptTick(on_); }
    void setCacheValue(const KeptValue& kept) override { setOn(kept.text == "true"); }
    bool isTicked() const override { return on_; }

    bool isOn() const { return on_; }
    /// Also while disabled; runs no link.
    void setOn(bool isOn);
    /// Flips the switch and runs its "onclick", unless it can't be used.
    void onClick();

  protected:
    void initCssProperties() override;
    void loadImages() override;

  private:
    void paintWord(Graphics& graphics, const RectExt& half);

    bool on_;
    const bool defaultOn_;
    unsigned onColor_ = 0;  // behind the word
    unsigned offColor_ = 0;
    JRef<ImageExt*> knob_;
    JRef<ImageExt*> pressedKnob_;
};
