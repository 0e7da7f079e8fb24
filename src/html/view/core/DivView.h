// A block with border, corners, background and a link.
#pragma once

#include "html/view/core/BlockView.h"

class DivView : public BlockView {
  public:
    enum divAppendPosition { appendTail = 0, appendHead = 1 };

    explicit DivView(Element* element);
    ~DivView() override;

    unsigned borderColor = 0xFFAAAAAA;
    int borderSize = 0;  // for all sides that have none of their own

    int partAt(PointExt point) override;
    void onTap(int part) override;
    bool takesTouchesFromBelow() const override { return true; }
    void createSysView() override;
    int handlePenLongTouchEvent(PenLongTouchEvent& event) override;
    void loadSkinStyle() override;
    void initCssProperties() override;
    void paint(Graphics* graphics, const RectExt& area) override;

    int borderTop() const { return borderOf(0); }
    int borderRight() const { return borderOf(1); }
    int borderBottom() const { return borderOf(2); }
    int borderLeft() const { return borderOf(3); }
    /// The width of a line that goes round the corners, too; 0 where sides have lines of their own.
    int outlineSize() const;
    /// What the lines of its sides leave.
    RectExt insideLines(const RectExt& area) const;

    // For the page's scripts.
    /// Replaces the children by the views of a markup text.
    void setInnerHtml(const JRef<String*>& markup);
    /// False when the markup holds no element.
    bool appendHTML(const JRef<String*>& markup, divAppendPosition position);
    JRef<String*> toinnerXml();
    JRef<String*> getHref();
    void setHref(const JRef<String*>& link);
    /// "_self", "_parent" or "_top"; everything else becomes "_blank".
    JRef<String*> getTarget();
    void setTarget(const JRef<String*>& newTarget);

  protected:
    virtual void setPropertiesFromAttributes();
    EdgeSizes insets() const override;

  private:
    int borderOf(int side) const;
    JRef<ImageExt*> currentBackground();
};
