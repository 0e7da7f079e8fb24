// One line of moving text.
#pragma once

#include "html/view/core/View.h"

class NSTimer;

class MarqueeView : public View {
  public:
    explicit MarqueeView(Element* element);
    ~MarqueeView() override;

    int partAt(PointExt point) override;
    void onTap(int part) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void parseBaseAttribute() override;
    void createSysView() override;
    void removeFromSuperView() override;

    // For the page's scripts.
    void setBehavior(const JRef<String*>& text);
    void setDirection(const JRef<String*>& text);
    /// Starts moving with so many milliseconds between two steps; a disabled marquee stands still.
    void setScrollDelay(int milliseconds);

    JRef<String*> behavior;   // "alternate" turns at the edges, anything else runs through
    JRef<String*> direction;  // "right", "up", "down", else left; a text that scrolls on follows it later
    int scrollDelay = 100;
    int loop = -1;   // passes; -1 for ever
    int target = 1;  // a LinkTarget

  private:
    enum Way { Left, Right, Up, Down };
    Way writtenWay() const;
    bool isSideways() const { return way_ == Left || way_ == Right; }
    bool alternates() const;
    void placeAtStart();
    void step();
    void stop();
    void paint(Graphics* graphics, const RectExt& area) override;

    std::shared_ptr<NSTimer> timer_;
    Way way_ = Left;    // where it is going
    int position_ = 0;  // of the text's left or upper edge along its way
    bool turnedBack_ = false;
    int passes_ = 0;
};
