// The row of one app in the lists of the app manager: logo, name, version, and a mark when the server has
// another version.
#pragma once

#include "Classes/common/RowListView.h"

class AppDataInfo;
class Badge;

class ApplicationCell : public ListCell {
  public:
    static constexpr const char* Identifier = "app";
    static constexpr CGFloat Height = 80;

    ApplicationCell();
    void show(const AppDataInfo& app);
    void layoutSubviews() override;

  private:
    std::shared_ptr<UIImageView> logo_;
    std::shared_ptr<UILabel> name_, version_;
    std::shared_ptr<Badge> mark_;
};
