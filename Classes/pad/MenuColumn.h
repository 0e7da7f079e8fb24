// The entries of a tablet's menu one below the other, with a mark that slides to the chosen one. In a narrow
// column an entry's icon stands over its word, in a wide one before it.
#pragma once

#include "Classes/common/Icon.h"

class MenuColumn : public UIView {
  public:
    static constexpr int None = -1;
    /// The entries lie so far apart. A tap only tells the index, counted from 0.
    MenuColumn(CGFloat step, std::function<void(int)> tapped);

    void add(const char* titleKey, Icon icon);
    void mark(int index);
    void layoutSubviews() override;

  private:
    class Entry;
    CGRect placeOf(int index) const;

    CGFloat step_;
    std::function<void(int)> tapped_;
    std::vector<std::shared_ptr<Entry>> entries_;
    std::shared_ptr<UIView> mark_;
    int marked_ = None;
};
