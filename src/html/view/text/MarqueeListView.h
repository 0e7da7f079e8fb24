// Shows the captions of its child elements one after the other; a tap opens the one that is shown.
#pragma once

#include "html/view/core/View.h"

class NSTimer;

class MarqueeListView : public View {
  public:
    explicit MarqueeListView(Element* element);
    ~MarqueeListView() override;

    int partAt(PointExt) override { return entries_.empty() ? DeadPart : WholeView; }
    void onTap(int part) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void removeFromSuperView() override;

  private:
    struct Entry {
        JRef<String*> caption;
        JRef<String*> href;
        JRef<String*> target;
    };
    void paint(Graphics* graphics, const RectExt& area) override;
    void stop();
    std::vector<Entry> entries_;
    std::shared_ptr<NSTimer> timer_;
    size_t shown_ = 0;
};
