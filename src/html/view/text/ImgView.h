// An image from a file, from the network or written into the page.
#pragma once

#include "html/view/core/View.h"

class UIImageViewBridge;

class ImgView : public View {
  public:
    explicit ImgView(Element* element);
    ~ImgView() override;

    int partAt(PointExt point) override;
    void onTap(int part) override;
    int handleOtherEvent(EventObj& event) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    void childViewOnStart() override;

    // For the page's scripts.
    JRef<String*> getAlt() const { return alt; }
    void setAlt(const JRef<String*>&) {}
    JRef<String*> getSrc() const { return src; }
    void setSrc(const JRef<String*>& source);
    JRef<String*> getClickSrc() const { return clickSrc; }
    void setClickSrc(const JRef<String*>& source);
    JRef<String*> getHref() const { return href; }
    void setHref(const JRef<String*>& link);
    JRef<String*> getTarget() const { return target; }
    void setTarget(const JRef<String*>& newTarget);

    JRef<String*> alt;
    JRef<String*> src;
    JRef<String*> clickSrc;
    JRef<String*> target;
    JRef<ImageExt*> image;
    JRef<ImageExt*> clickImage;

  private:
    void loadImage();
    void networkImageArrived();
    /// Takes another image and lays out again when its size differs.
    void showOther(const JRef<ImageExt*>& other);
    void paint(Graphics* graphics, const RectExt& area) override;
    std::shared_ptr<UIImageViewBridge> loader_;  // for sources on the network
    bool isNetworkSource_ = false;
};
