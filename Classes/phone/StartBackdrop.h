// The picture behind a start screen with the client's sign, its name and what it is for.
#pragma once

#include "platform/views/UIView.h"

class Column;

class StartBackdrop : public UIView {
  public:
    /// The words leave so much room on the right.
    explicit StartBackdrop(CGFloat freeAtRight);

    void layoutSubviews() override;

  private:
    std::shared_ptr<UIView> picture_, sign_;
    std::shared_ptr<Column> words_;
    CGFloat freeAtRight_;
};
