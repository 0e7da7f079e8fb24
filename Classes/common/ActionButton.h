// A button with a word and, if wanted, an icon before it.
#pragma once

#include <string>

#include "Classes/common/Icon.h"
#include "Classes/common/TapControl.h"

class UILabel;

class ActionButton : public TapControl {
  public:
    enum class Kind {
        Primary,    // filled: what the screen is for
        Secondary,  // tinted
        Danger,     // tinted red: something will be lost
        Plain,      // only its word, in a row or on a card
        OnAccent    // only its word, in white: in the title bar
    };
    ActionButton(Kind kind, const std::string& title, Icon icon = Icon::None);

    void setTitle(const std::string& title);
    /// Lower and in smaller type, for a place inside a row.
    void setCompact();

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void stateChanged() override;
    CGFloat iconRoom() const;

    Kind kind_;
    Icon icon_;
    std::shared_ptr<UILabel> label_;
    bool compact_ = false;
};

/// Buttons side by side, all equally wide.
class ButtonRow : public UIView {
  public:
    explicit ButtonRow(CGFloat gap);
    std::shared_ptr<ActionButton> add(ActionButton::Kind kind, const std::string& title,
                                      Icon icon = Icon::None);

    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;

  private:
    CGFloat gap_;
};
