// The row of a "listitem" element, with one line or two. From left to right: a coloured label, check box,
// icon, captions, a right caption and a right icon that may carry a text; a separator runs below. Its look
// comes from the skin and the page's style, and its icons may come from the network.
#pragma once

#include "html/view/rows/RowView.h"

class UIImageViewBridge;

class LineItemView : public RowView {
  public:
    ~LineItemView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int handleOtherEvent(EventObj& event) override;
    void childViewOnStart() override;
    JRef<String*> getCtrlName() override;

    bool hasTwoLines() const { return hasTwoLines_; }
    JRef<String*> getRCaption() const { return rightCaption_; }
    void setRCaption(const JRef<String*>& text);
    void setRiconText(const JRef<String*>& text);
    /// Writes "icon", "ricon", "clickicon" or "clickricon" and shows that picture.
    void setPicture(int attributeId, const JRef<String*>& source);
    /// With true the box stands on the left.
    void setHasCheckBox(bool hasBox);
    bool isSelected() const { return checked; }
    void setSelected(bool isOn);
    /// Takes the row out of its page and its block.
    void remove();

  protected:
    LineItemView(Element* element, bool hasTwoLines);
    void initCssProperties() override;
    void loadImages() override;
    void execAction() override;

  private:
    struct RowIcon {
        JRef<ImageExt*> picture;
        bool hasDefault = false;
        std::string address;  // fetched when the row is first drawn
        std::shared_ptr<UIImageViewBridge> loader;
    };

    void loadIcon(RowIcon& icon, int sourceId, int defaultId);
    /// Starts to fetch an icon that is on the network, once.
    void initIconImage(RowIcon& icon);
    void readBoxStyle();
    RectExt iconSize(const RowIcon& icon, int styleWidth, int styleHeight) const;
    /// Sizes the parts and places them from left to right.
    void placeAcross();
    /// Gives them their heights within the row.
    void placeDown();
    int topFor(int alignment, int height) const;
    int rightCaptionTop() const;
    void paintBackground(Graphics& graphics, const RectExt& area);
    void paintCaptions(Graphics& graphics, const RectExt& area);
    void paintIcons(Graphics& graphics, const RectExt& area);

    const bool hasTwoLines_;
    const bool wrapsSecond_;
    JRef<String*> rightCaption_;
    RowIcon icon_;
    RowIcon rightIcon_;
    JRef<ImageExt*> clickImage_;  // behind the pressed row
    JRef<Font*> sndFont_;
    JRef<Font*> rightFont_;
    int labelSize_ = 0;
    RectExt rightCaptionPlace_;
    std::u16string captionLines_;
    std::u16string secondLines_;
};

class OneLineItemView : public LineItemView {
  public:
    explicit OneLineItemView(Element* of) : LineItemView(of, false) {}
};

class TwoLineItemView : public LineItemView {
  public:
    explicit TwoLineItemView(Element* of) : LineItemView(of, true) {}
};
