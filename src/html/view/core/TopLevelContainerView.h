// The base of the page's large parts: body, header, footer and the side containers. Their colour lies behind
// their native view, a swipe over them can open a link, and they can hold "page" elements side by side of
// which one is shown ("page mode").
#pragma once

#include "html/view/core/BlockView.h"

class PageControlScrollView;

class TopLevelContainerView : public BlockView {
  public:
    enum TopLevelContainerAppendPosition { appendTail = 0, appendHead = 1 };

    explicit TopLevelContainerView(Element* element);
    ~TopLevelContainerView() override;

    int pageAnimation;              // to a page further on; see os/utils/Animations.h
    int pageBackAnimation;          // to a page further back
    bool pageDrag;                  // pages lie side by side and can be swiped
    JRef<String*> leftToRightLink;  // opened by a swipe
    JRef<String*> rightToLeftLink;
    std::vector<JRef<View*>> pages;  // the "page" elements, in page mode
    int shownPage = 0;
    std::shared_ptr<PageControlScrollView> pagingView;  // holds the native views of the pages
    int lastWidth = 0;                                  // what the last layout was given
    int lastHeight = 0;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    void initCssProperties() override;
    void moveToNewPosition(RectExt to) override;
    using BlockView::moveToNewPosition;
    void moveChildsToNewPosition() override;
    void createSysView() override;
    using BlockView::createSysView;
    void removeFromSuperView() override;
    void LayoutY(int contentHeight) override;
    bool canScroll() const override;
    std::shared_ptr<UIImageView> getBackgroundImg(CGRect frame) override;

    virtual void setInnerHtml(const JRef<String*>& markup);
    /// False when the markup holds no element.
    virtual bool appendHTML(const JRef<String*>& markup, TopLevelContainerAppendPosition position);
    virtual JRef<String*> toinnerXml();
    /// The outer height, 0 while the container isn't displayed.
    virtual int getHeight();
    virtual int getWidth();
    /// How much of the end of the content is out of sight until it is pulled up.
    virtual int hiddenBelow() const { return 0; }
    /// A swipe ended in the container: 515 left to right, 516 right to left. True when a link was opened.
    virtual bool horizontalScroll(int attributeId);

    /// Whether the container holds pages only.
    bool isPageControlOnly() const;
    bool getPageDrag() const { return pageDrag; }
    int getPageAnimation() const { return pageAnimation; }
    int getPageBackAnimation() const { return pageBackAnimation; }
    int getPageViewShowIndex() const { return shownPage; }
    View* shownPageView() const;
    /// The page that is on its way to the front, or else the shown one.
    View* nextPageView() const;
    /// While it sleeps its pages have stopped, and none starts: the shown one does as it wakes.
    virtual bool isAwake() const { return true; }
    /// With notify the old page stops and the new one starts.
    void setPageViewShowIndex(int index, bool notify);
    /// Scrolls to a page at once, stops the old one and starts it.
    void showPageAt(int index);
    /// Pages are turned by hand unless the shown one is loading, or needs the finger itself.
    void allowTurning();

  protected:
    /// A header or footer: as high as what it holds, which keeps still.
    bool isBar() const;
    void childrenChanged() override;
    /// Fills the page list and chooses the page that is shown first.
    void preparePages();
    /// Puts the pages in their places and numbers them.
    void placePages();
    void placePagingView();
    /// Puts the native views of the pages into the paging view. Answers the page that has to be started.
    JRef<View*> createPagesSysView();
    std::shared_ptr<UIImageView> backgroundView_;

  private:
    const View* stopping_ = nullptr;  // the page that hears of its end
};
