// A button with a title and a picture side by side over a background. Colours and pictures may differ by
// state.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "platform/controls/UIControl.h"
#include "platform/graphics/UIFont.h"

class UIImageView;
class UILabel;

enum class UIButtonType { Custom = 0, RoundedRect = 1 };

class UIButton : public UIControl {
  public:
    explicit UIButton(const CGRect& frame = {}, UIButtonType type = UIButtonType::Custom);

    void setTitle(const std::string& title);
    /// A state that has none of its own takes that of the normal state.
    void setTitleColor(const UIColor& color, unsigned state = UIControlStateNormal);
    void setImage(const std::shared_ptr<UIImage>& image, unsigned state = UIControlStateNormal);
    void setBackgroundImage(const std::shared_ptr<UIImage>& image, unsigned state = UIControlStateNormal);
    const std::string& currentTitle() const;

    /// The parts as they are shown: for fonts, alignment and frames.
    const std::shared_ptr<UILabel>& titleLabel() const { return titleLabel_; }
    const std::shared_ptr<UIImageView>& imageView() const { return imageView_; }
    void setFont(const UIFont& font);

    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  protected:
    void stateChanged() override;

  private:
    struct Look {
        std::optional<UIColor> titleColor;
        std::shared_ptr<UIImage> image, background;
    };
    std::map<unsigned, Look> looks_;
    std::shared_ptr<UILabel> titleLabel_;
    std::shared_ptr<UIImageView> imageView_;
    UIButtonType type_;
};
