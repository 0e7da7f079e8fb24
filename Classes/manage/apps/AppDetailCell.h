// One app in full as a card for a table: picture, facts, description and the buttons that fit its state.
#pragma once

#include "os/global/AppDataInfo.h"
#include "platform/scroll/UITableViewCell.h"

class Column;

class AppDetailDelegate {
  public:
    /// The "script:" command of a button.
    virtual void buttonDownWithHref(const std::string& href) = 0;

  protected:
    ~AppDetailDelegate() = default;
};

class AppDetailCell : public UITableViewCell {
  public:
    explicit AppDetailCell(const AppDataInfo& app);

    WeakRef<AppDetailDelegate> delegateForDetail;
    /// In a table of that width.
    CGFloat getHeight(CGFloat width) const;
    void layoutSubviews() override;

  private:
    std::shared_ptr<Column> card_;
};
