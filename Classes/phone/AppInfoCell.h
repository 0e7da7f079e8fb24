// One installed app on a home screen: a row of a list, or a large card with the app's picture.
#pragma once

#include "Classes/common/RowListView.h"

class AppCard;
class AppDataInfo;

class AppInfoCell : public ListCell {
  public:
    static constexpr const char* Identifier = "row";
    static constexpr CGFloat Height = 88;

    AppInfoCell();
    void show(const AppDataInfo& app);
    void layoutSubviews() override;

  private:
    std::shared_ptr<UIImageView> logo_;
    std::shared_ptr<UILabel> name_, version_;
};

class AppCardCell : public UITableViewCell {
  public:
    static constexpr const char* Identifier = "card";
    static constexpr CGFloat Height = 304;

    AppCardCell();
    void show(const AppDataInfo& app);
    void setHighlighted(bool highlighted, bool animated) override;
    void layoutSubviews() override;

  private:
    std::shared_ptr<AppCard> card_;
};
