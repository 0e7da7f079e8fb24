// The base of the page's large parts: body, header, footer and the side containers. Their colour lies behind
// their native view, a swipe over them can open a link, and they can hold "page" elements side by side of
// which one is shown ("page mode").
#pragma once

#include "html/view/core/BlockView.h"

class PageControlScrollView;
class PageControlView;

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
    std::vector<JRef<PageControlView*>> pages;          // the "page" elements, in page mode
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

    /// None unless the container holds pages only.
    PageControlView* shownPageView() const { return shownPage_.get(); }
    /// The page that is on its way to the front, or else the shown one.
    PageControlView* nextPageView() const { return turn_ ? turn_->to.get() : shownPage_.get(); }
    /// The page comes in, or makes room for one that does.
    bool isMoving(const PageControlView& page) const;
    /// The page may run: it is seen, and the one before it has stopped.
    bool isAtRest(const PageControlView& page) const;
    /// Brings a page to the front with its animation. Then the shown one stops, and it starts.
    void showPage(PageControlView& page);
    /// The user has turned to a page.
    void onTurnedTo(int index);
    /// Pages are turned by hand unless the shown one is loading, or needs the finger itself.
    void allowTurning();

  protected:
    /// A header or footer: as high as what it holds, which keeps still.
    bool isBar() const;
    void childrenChanged() override;
    /// While it sleeps its pages have stopped, and none starts: the shown one does as it wakes.
    virtual bool isAwake() const { return true; }
    /// Fills the page list and chooses the page that is shown first.
    void preparePages();
    void placePages();
    void placePagingView();
    /// Puts the native views of the pages into the paging view, and starts a new one that is shown.
    void createPagesSysView();
    std::shared_ptr<UIImageView> backgroundView_;

  private:
    /// A page takes the place of the shown one. First both move; then it is the shown one, and the one before
    /// hears that it stops.
    struct Turn {
        JRef<PageControlView*> to;
        bool isMoving;
    };
    /// Nothing happens if another turn has taken the place of this one. When a page is only passed by, the
    /// bars mark another one already.
    void endTurn(std::shared_ptr<Turn> turn, bool isPassedBy);
    bool hasPage(const JRef<PageControlView*>& page) const;
    int placeOf(const JRef<PageControlView*>& page) const;
    void hideUnlessSeen(const PageControlView& page) const;

    JRef<PageControlView*> shownPage_;
    std::shared_ptr<Turn> turn_;  // none while the shown page is at rest
};
