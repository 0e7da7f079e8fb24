// One line of a card: a title with what is wanted of an icon before it, a second line under it, and a value
// or a control behind it. A row that has an action shows an arrow and darkens under the finger.
#pragma once

#include <string>

#include "Classes/common/Icon.h"
#include "Classes/common/TapControl.h"

class UILabel;
class UISwitch;
class UITextField;

class Row : public TapControl {
  public:
    static constexpr CGFloat Height = 50;  // more when its texts need it
    explicit Row(const std::string& title, Icon icon = Icon::None);

    void setDetail(const std::string& detail);
    /// Stands at the right; one that finds no room there goes under the title.
    void setValue(const std::string& value);
    /// Keeps its size, and takes the arrow's place.
    void setAccessory(const std::shared_ptr<UIView>& view);
    /// Another sign in place of the arrow, or none for an action that leads nowhere.
    void setArrow(Icon arrow);

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    struct Places {
        CGRect title, detail, value;
        CGFloat height;
    };
    Places placesAt(CGFloat width) const;

    std::shared_ptr<IconView> icon_;
    std::shared_ptr<UILabel> title_, detail_, value_;
    std::shared_ptr<UIView> accessory_;
    Icon arrow_ = Icon::Forward;
};

/// A row with a switch.
class SwitchRow : public Row {
  public:
    SwitchRow(const std::string& title, bool on);
    UISwitch& control() const { return *switch_; }

  private:
    std::shared_ptr<UISwitch> switch_;
};

/// A field under its caption. A tap anywhere on the row begins the edit.
class FieldRow : public TapControl {
  public:
    FieldRow(const std::string& caption, const std::string& text, const std::string& placeholder = {});
    const std::shared_ptr<UITextField>& field() const { return field_; }

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;

  private:
    std::shared_ptr<UILabel> caption_;
    std::shared_ptr<UITextField> field_;
};
