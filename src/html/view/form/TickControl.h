// What check boxes and radio buttons share: a sign with a picture for each state, and a caption beside it
// that wraps below its first line.
#pragma once

#include <array>

#include "html/ViewRoles.h"
#include "html/view/form/FormControl.h"
#include "html/view/form/TouchedTick.h"

class TickControl : public FormControl, public LabelledRole, public BoxRole {
  public:
    ~TickControl() override;

    int getPreferredSpan(int axis) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    JRef<String*> getCtrlName() override { return newString(kind_); }
    std::optional<KeptValue> getCacheValue() override { return keptTick(checked_); }
    bool isTicked() const override { return checked_; }
    void labelTapped() override {
        if (isUsable()) isChecked();
    }

    bool getChecked() const { return checked_; }
    bool getDefaultChecked() const { return defaultChecked_; }
    /// What a tap on the control's label does.
    virtual void isChecked() = 0;
    JRef<String*> getCaption() const;
    void setCaption(const JRef<String*>& caption);

  protected:
    /// The kind, "checkbox" or "radio", is also how the names of the bundle's pictures begin.
    TickControl(Element* element, const char* kind);
    void initCssProperties() override;
    void loadImages() override;
    /// Changes the state and nothing else: no link runs, no other control changes.
    void showChecked(bool isOn);

    TouchedTick touched;

  private:
    enum Picture { Unchecked, Checked, UncheckedDisabled, CheckedDisabled, PictureCount };
    void paintSign(Graphics& graphics, const RectExt& sign);

    const char* kind_;
    bool checked_;
    bool defaultChecked_;
    std::array<JRef<ImageExt*>, PictureCount> pictures_;
    std::u16string captionLines_;
    int captionHeight_ = 0;
};
