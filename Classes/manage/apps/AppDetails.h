// What the detail screen and the detail card both show of an app.
#pragma once

#include <functional>

#include "os/global/AppDataInfo.h"
#include "platform/views/UIView.h"

class Badge;
class Column;
class Form;
class UILabel;

/// The logo, and beside it the name over the state.
class AppHeading : public UIView {
  public:
    explicit AppHeading(const AppDataInfo& app);
    CGSize sizeThatFits(CGSize available) const override;
    void layoutSubviews() override;

  private:
    CGFloat textHeight(CGFloat width) const;

    std::shared_ptr<UILabel> name_;
    std::shared_ptr<Badge> state_;
};

namespace AppDetails {

/// Caption and value of the versions and the size, as far as they are known.
std::vector<std::pair<std::string, std::string>> facts(const AppDataInfo& app);
void addDescription(Form& form, const AppDataInfo& app);
/// A row of the buttons that fit the app's state. A tap hands over the button's command.
void addButtons(Column& column, const AppDataInfo& app, const Weakable* target,
                const std::function<void(const std::string&)>& tapped);

}  // namespace AppDetails
