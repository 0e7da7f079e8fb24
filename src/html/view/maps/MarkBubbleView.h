// A callout for a place with a name, an address and a telephone, with a button that dials it. The maps show
// their own callouts; this one is for whoever knows a telephone number.
#pragma once

#include <optional>

#include "platform/views/UIView.h"

class UIButton;
class UILabel;

class MarkBubbleView : public UIView {
  public:
    struct Info {
        std::string name;
        std::string address;
        std::string phone;
    };

    explicit MarkBubbleView(const CGRect& frame);

    std::optional<Info> infoDict;
    /// Fills the bubble and sizes it to its texts. False without an info.
    bool showFromRect();
    void makePhoneCall();

  private:
    const std::shared_ptr<UILabel> titleLabel_;
    const std::shared_ptr<UILabel> detailLabel_;
    const std::shared_ptr<UIButton> rightButton_;
};
