// One line of moving text.
#pragma once

#include "html/view/View.h"

class NSTimer;

class MarqueeView : public View {
  public:
    explicit MarqueeView(Element* element);
    ~MarqueeView() override;

    int handleEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    void removeFromSuperView() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;

    // For the page's scripts.
    void setBehavior(const JRef<String*>& text);
    void setDirection(const JRef<String*>& text);
    /// Starts moving with this many milliseconds between two steps; a disabled marquee stands still.
    void setScrollDelay(int milliseconds);

    JRef<String*> behavior;   // "alternate" turns at the edges, anything else runs through
    JRef<String*> direction;  // "right", "up", "down", else left
    int scrollDelay = 100;
    int loop = -1;   // passes; -1 for ever
    int target = 1;  // link target code

  private:
    void step();
    void placeAtStart();
    void paint(Graphics* graphics, const RectExt& area);
    std::shared_ptr<NSTimer> timer_;
    JRef<SizeExt*> textSize_;
    int offsetX_ = 0;
    int offsetY_ = 0;
    int turn_ = 1;  // 1 in the stored direction, -1 on the way back
    int passes_ = 0;
};
