// A view with children. It places them left to right in lines, as many as fit, and passes events, drawing and
// the life of the page on to them. Rows of text and plain blocks in it have no native view of their own: the
// block paints them and finds the one that is touched.
#pragma once

#include <vector>

#include "html/view/core/View.h"
#include "html/view/text/WrappedText.h"
#include "platform/base/CGGeometry.h"

class DragRefreshView;
class ScrollEvent;
class ScrollPageEvent;
class UIImageView;
class canvas;

/// The outer sizes of a block's children, one for each, margins included.
using SizeList = std::vector<SizeExt>;

class BlockView : public View {
    // These come first, where they fit into the room that View leaves.
    bool isLaidOut_ = false;
    bool hasFixedHeight_ = false;

  public:
    explicit BlockView(Element* element);
    ~BlockView() override;

    bool hasDragRefresh = false;  // a child is a strip for pulling to refresh
    std::vector<JRef<View*>> children;
    JRef<ImageExt*> backgroundClickImage;
    JRef<String*> target;  // of the block's link

    // What View declares.
    int handleDrawEvent(DrawEvent& event) override;
    /// What lies under the children: the background colour of plain blocks, nothing in all others.
    void paint(Graphics* graphics, const RectExt& area) override;
    int handleOtherEvent(EventObj& event) override;
    /// Events of the native view: finds the child that a touch means.
    int handleUIEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void resetParent(View* newParent) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void createSysView() override { createSysView(true); }
    void drawSubview() override;
    void removeFromSuperView() override;
    void getViews(ArrayList& into, int tagId) override;
    void removeView() override;
    bool hasViewsBelow() const override { return !children.empty(); }
    bool paintsChildren() const override { return true; }
    void getViewbyName(const JRef<String*>& viewName, const JRef<ArrayList*>& into) override;
    /// Does nothing: only divs have a long-click link.
    int handlePenLongTouchEvent(PenLongTouchEvent& event) override;
    void onStyleChanged(bool layoutChanged) override;
    void initCssProperties() override { getPadding(); }
    void moveToNewPosition(RectExt to) override;
    void moveChildsToNewPosition() override;
    void resetAllAttrsAndStyle(bool force) override;
    void onDragViewLoadingFinished(bool isTop) override;
    void childViewOnStart() override;
    void childViewOnStop() override;
    void didEnterBackground() override;
    void didBecomeActive() override;
    std::shared_ptr<UIView> needSysView() override;

    // What kinds of blocks do in their own way.
    /// Places the sized children in lines within the block's width and takes the content size. Sizes of
    /// children that fill their line are filled in.
    virtual void Layout(SizeList& sizes);
    /// Takes the content's height when none is set, else aligns the children in the height that is.
    virtual void LayoutY(int contentHeight);
    /// Sizes one child within a width and height; answers its outer size, or a width of SizeFillRest.
    virtual SizeExt setchildSize(const JRef<View*>& child, int width, int height);
    /// Aligns one finished line: count children from first on, together so wide, without a blank at the end.
    /// Answers how far they have moved to the right.
    int reline(int first, int count, const SizeList& sizes, int lineWidth, int lineHeight);
    virtual void moveToNewPosition(RectExt to, bool redraw);
    virtual std::shared_ptr<UIImageView> getBackgroundImg(CGRect frame);
    /// Sizes a child that takes the rest of its line, and answers its outer size.
    SizeExt resetSize(const JRef<View*>& child, int rest);
    bool onScrollBottom();
    bool processOnScrollBttomIfNeed(ScrollEvent& event);
    bool onScrollTop();
    bool processOnScrollTopIfNeed(ScrollEvent& event);
    void findDragRefreshView();
    void resetSubViewsIfNeed();
    void ensureShowDragView();
    void handleScrollEventForDragView(ScrollEvent& event);
    void resetDragView();
    /// The wheel can't pull: it does so by being turned once more.
    void refreshAtEnd();

    /// Makes the scrolling native view and, with children set, theirs. Blocks that only hold what they can
    /// paint themselves do without one until a child needs it.
    void createSysView(bool withChildren);
    /// How finished lines are shifted: "text-align", else "align", else the attributes of these names.
    int textAlignment() const;
    void clearContentSize();
    /// Makes the views of the element's children anew.
    void createChildren();
    void addChild(const JRef<View*>& child, bool atHead);
    /// Takes a child out of the page, and its element out of the block's.
    void removeChild(View& child);
    /// Takes all children out of the page. One that a script still holds has no parent from then on.
    void removeChildren();
    /// Texts learn where the markup has a blank beside them; among all children, or so many from the first
    /// on.
    void separateTexts() { separateTexts(0, children.size()); }
    void separateTexts(size_t first, size_t count);
    /// After inner markup has been set or added.
    virtual void childrenChanged() {}
    /// Lays out again what is marked in the block, within the sizes that it was given last, and redraws it.
    virtual void layoutAgain();
    /// Scrolls as a script asks. Always true.
    bool handleScrollPageEvent(ScrollPageEvent& event);
    /// Whether the user can scroll what the block holds: in most where that is higher than they are.
    virtual bool canScroll() const;
    /// What lies over the upper and the lower edge of its native view while the content scrolls.
    virtual UIEdgeInsets coveredEdges() const;
    /// Puts the panels above and below the content back to their places.
    virtual void resetHdivPosion() {}
    /// Whether a child stands for an inline element whose text runs are children of this block too.
    static bool isEmptiedInline(const View& child);
    /// With its margins, what a view that has been laid out takes for no word in it to break, and for a field
    /// to be of use. Pictures shrink.
    static int leastWidthOf(View& view, Whole whole = Whole::Words);
    /// Likewise, for it to stay as it is: without the room that it has left.
    static int usedWidthOf(View& view);
    /// For a view that fills its block: the height of the nearest one above it that doesn't take its own from
    /// what it holds.
    static int heightAround(const View& view);
    /// The front-most view without a native view at a point of the content, or this block.
    View* viewAt(PointExt point);

  protected:
    /// What lies between the outer edge and the children: paddings, and borders where there are some.
    virtual EdgeSizes insets() const;
    /// A laid out child with its margins.
    static SizeExt outerSize(const View& child) {
        return {child.rect.width + child.marginLeft + child.marginRight,
                child.rect.height + child.marginTop + child.marginBottom};
    }
    /// Whether the block always has a native view, not only when a child or scrolling needs one.
    virtual bool alwaysNeedsSysView() const;
    /// For blocks that place their children themselves.
    void childrenHaveMoved() { forgetRows(); }
    /// Sizes all children within a width and height and clears their marks. Those that fill their line keep
    /// them for resetSize.
    SizeList sizeChildren(int width, int height);
    /// Paints the children that have no native view and meet the clip.
    void paintChildren(DrawEvent& event);
    void paintSelfAndChildren(DrawEvent& event);
    /// Fits the native view's content to the block's, and lets it scroll or not.
    void updateContentSize();
    bool isContentHigher() const;

  private:
    struct GivenSizes {
        int availableWidth = SizeNotSet, availableHeight = SizeNotSet;
        int styleWidth = SizeNotSet, styleHeight = SizeNotSet;
        bool operator==(const GivenSizes&) const = default;
    };
    int widthBoundTo(size_t index, const SizeList& sizes, int room) const;
    /// Above something in a line that is higher, where usual is meant if the style says nothing.
    int roomAbove(int room, Alignment usual) const;
    int touchEvent(EventObj& event);
    int handleScrollEvent(ScrollEvent& event);
    void followPull(View* strip, View* other, const ScrollEvent& event, bool isByWheel = false);
    void makeSysView();
    void indexRows();
    /// First and end of the children that may lie between two heights of the content.
    std::pair<size_t, size_t> childrenBetween(int top, int bottom);

    struct Extras;
    Extras& extras();
    void forgetRows();

    std::unique_ptr<Extras> extras_;
    GivenSizes given_;
};
