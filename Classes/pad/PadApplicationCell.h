// One row of the tablet's entry screen: the cards of up to three apps.
#pragma once

#include <span>

#include "Classes/manage/apps/AppList.h"
#include "platform/scroll/UITableViewCell.h"

class AppCard;

class PadApplicationCell : public UITableViewCell {
  public:
    static constexpr const char* Identifier = "apps";
    static constexpr size_t AppsInRow = 3;
    static constexpr CGFloat Height = 280;

    PadApplicationCell();
    /// Shows the first three. A tap on a card opens its app.
    void show(std::span<const JRef<AppDataInfo*>> apps);

  private:
    std::vector<std::shared_ptr<AppCard>> cards_;
};
