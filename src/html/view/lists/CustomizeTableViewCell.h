// A row of a drop-down table or file list, with the picture of the file's kind.
#pragma once

#include "platform/scroll/UITableViewCell.h"

class CustomizeTableViewCell : public UITableViewCell {
  public:
    explicit CustomizeTableViewCell(const std::string& reuseIdentifier)
        : UITableViewCell(UITableViewCellStyle::Subtitle, reuseIdentifier) {}

    void setTextMargin(CGFloat margin) { margin_ = margin; }
    void setIcon(const std::shared_ptr<UIImage>& icon, CGFloat indent);
    void layoutSubviews() override;

  private:
    CGFloat margin_ = 0;
    CGFloat indent_ = 0;
};
