// A slider between a least and a greatest value, in steps. Value, bounds and step are texts, as the page
// wrote them; the value is shown and reported with as many decimals as the step has.
#pragma once

#include "html/view/form/FormControl.h"

class SliderPopover;

class SliderView : public FormControl {
  public:
    explicit SliderView(Element* element);
    ~SliderView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void placeNativeParts() override;
    int partAt(PointExt) override { return DeadPart; }
    void setDefaultValue() override { setValue(defaultValue); }
    /// The thumb goes there, even between two steps.
    void setValue(const JRef<String*>& text) override;
    /// What the thumb shows: a value beyond a bound counts as that bound, for as long as it is there.
    JRef<String*> getValue() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    std::optional<KeptValue> getCacheValue() override { return KeptValue{value->str()}; }
    void setCacheValue(const KeptValue& kept) override { setValue(newString(kept.text)); }
    void setDisabled(bool isDisabled) override;
    void setReadOnly(bool isReadonly);

    JRef<String*> getMinValue() const { return minValue_; }
    JRef<String*> getMaxValue() const { return maxValue_; }
    JRef<String*> getStep() const { return step_; }
    bool getShowToast() const;
    void setMinValue(const JRef<String*>& text);
    void setMaxValue(const JRef<String*>& text);
    /// For what the user does from now on: the value stays, and the thumb with it.
    void setStep(const JRef<String*>& text);
    void setShowToast(bool isShown);

    // For the native slider.
    /// The nearest step within the bounds; a step that isn't above 0 leaves the number as it is.
    double snapped(double number) const;
    std::string getFormatSliderValue(double number) const;
    /// The user has let go of the thumb at that value.
    void onSliderControlChange(double number);

  private:
    void updateControlStyle();
    /// Gives the native slider the bounds and the value as they are now.
    void initControl();

    JRef<String*> minValue_;
    JRef<String*> maxValue_;
    JRef<String*> step_;
    std::shared_ptr<SliderPopover> slider_;
};
