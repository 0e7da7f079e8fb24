// The base of the page's large parts: body, header, footer and the side containers. Such a container can
// hold "page" elements side by side, of which one is shown ("page mode").
#pragma once

#include "html/view/BlockView.h"

class HtmlDocument;
class UIScrollView;

class TopLevelContainerView : public BlockView {
  public:
    enum TopLevelContainerAppendPosition { appendTail = 0, appendHead = 1 };

    explicit TopLevelContainerView(Element* element);
    ~TopLevelContainerView() override;

    JRef<HtmlDocument*> markupDocument;   // holds the elements of the last inner markup
    int pageAnimation = 0x900000;         // slide to the left
    int pageBackAnimation = 0x800000;     // slide to the right
    bool pageDrag = true;                 // pages lie side by side and can be swiped
    std::vector<JRef<View*>> boundViews;  // bars that show which page is shown
    JRef<String*> leftToRightLink;        // opened by a swipe
    JRef<String*> rightToLeftLink;
    std::vector<JRef<View*>> pages;  // in page mode
    int shownPage = 0;
    std::shared_ptr<UIScrollView> pagingView;  // holds the native views of the pages
    int lastWidth = 0;                         // the sizes that the last layout was given
    int lastHeight = 0;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    RectExt getViewRectNoMargin() override;

    virtual void setInnerHtml(const JRef<String*>& markup);
    /// False when the markup holds no element.
    virtual bool appendHTML(const JRef<String*>& markup, TopLevelContainerAppendPosition position);
    virtual JRef<String*> toinnerXml();
    /// The outer height, 0 while the container isn't displayed.
    virtual int getHeight();
    virtual int getWidth();
    /// A swipe ended in the container: 515 left to right, 516 right to left. True when a link was opened.
    virtual bool horizontalScroll(int attributeId);

    /// Whether the container holds pages only.
    bool isPageControlOnly() const;
    bool getPageDrag() const { return pageDrag; }
    int getPageAnimation() const { return pageAnimation; }
    int getPageBackAnimation() const { return pageBackAnimation; }
    int getPageViewShowIndex() const { return shownPage; }
    /// With notify the old page stops and the new one starts.
    void setPageViewShowIndex(int index, bool notify);
    void bindView(const JRef<View*>& bar);
    std::vector<JRef<View*>>& getBindViewList() { return boundViews; }

  protected:
    /// Fills the page list and chooses the page that is shown first.
    void preparePages();
    /// Places the pages beside each other and numbers them.
    void placePages();
    /// Puts the native views of the pages into the paging view. Answers the page to start, or none.
    JRef<View*> createPagesSysView();
};
