// <preview>: one picture on black that can be zoomed, over two buttons that ask the server for the picture
// before and after it. Those open as previews of their own.
#pragma once

#include "html/view/core/View.h"

class BrowseView;

class Preview : public View {
  public:
    explicit Preview(Element* element) : View(element) {}

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void createSysView() override;
    void childViewOnStart() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    /// The button under the finger counts, whichever it went down on.
    int handlePenUpEvent(PenUpEvent& event) override;
    void setImageBody(const JRef<ByteStream*>& body) override;
    void setNSImageBody(const NSData& data, bool isGif, const JRef<String*>& address,
                        bool mayBeKept) override;

  private:
    enum Part { PreviousPart = WholeView, NextPart };
    JRef<String*> linkOf(int part) const;
    RectExt areaOf(int part) const;
    CGRect imageArea() const;
    void load();
    void showImage(const std::shared_ptr<UIImage>& image);

    bool isLoading_ = false;
    bool mayStillCome_ = false;  // the server hasn't said that there is none
    std::shared_ptr<BrowseView> browseView_;
};
