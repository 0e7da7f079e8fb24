// A view with children. It places them left to right in lines, as many as fit, and passes events, drawing and
// the life of the page on to them. Rows of text and plain blocks in it have no native view of their own: the
// block paints them and finds the one that is touched.
#pragma once

#include <vector>

#include "html/view/View.h"
#include "platform/base/CGGeometry.h"

class DragRefreshView;
class DrawEvent;
class PenDownEvent;
class PenUpEvent;
class ScrollEvent;
class ScrollPageEvent;
class UIImageView;

/// The outer sizes of a block's children, one for each, margins included.
using SizeList = std::vector<SizeExt>;

class BlockView : public View {
  public:
    explicit BlockView(Element* element);
    ~BlockView() override;

    std::vector<JRef<View*>> children;
    JRef<ImageExt*> backgroundClickImage;
    JRef<String*> target;         // of the block's link
    bool hasDragRefresh = false;  // a child is a strip for pulling to refresh

    // What View declares.
    int handleEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void resetParent(View* newParent) override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void createSysView() override { createSysView(true); }
    void drawSubview() override;
    void removeFromSuperView() override;
    void getViews(ArrayList& into, int tagId) override;
    void removeView() override;
    void getViewbyName(const JRef<String*>& viewName, const JRef<ArrayList*>& into) override;
    /// Does nothing: only divs have a long-click link.
    int handlePenLongTouchEvent(PenLongTouchEvent& event) override;
    void onStyleChanged(bool layoutChanged) override;
    void moveToNewPosition(RectExt to) override;
    void moveChildsToNewPosition() override;
    void resetAllAttrsAndStyle(bool force) override;
    void onDragViewLoadingFinished(bool isTop) override;
    void childViewOnStart() override;
    void childViewOnStop() override;
    void didEnterBackground() override;
    void didBecomeActive() override;
    bool isSomeChildNeedLayout() const override;
    std::shared_ptr<UIView> needSysView() override;

    // New operations, in the order in which subclasses know them.
    /// Places the sized children in lines within the block's width and takes the content size.
    virtual void Layout(const SizeList& sizes);
    /// Takes the content's height when none is set, else aligns the children in the height that is.
    virtual void LayoutY(int contentHeight);
    /// Sizes one child within a width and height; answers its outer size, or a width of SizeFillRest.
    virtual SizeExt setchildSize(const JRef<View*>& child, int width, int height);
    /// Aligns one finished line: count children from first on, lineWidth pixels wide together.
    virtual void reline(int first, int count, const SizeList& sizes, int lineWidth);
    virtual void moveToNewPosition(RectExt to, bool redraw);
    virtual void paint(Graphics* graphics, const RectExt& area);
    virtual int handlePenDownEvent(PenDownEvent& event);
    virtual int handlePenUpEvent(PenUpEvent& event);
    virtual std::shared_ptr<UIImageView> getBackgroundImg(CGRect frame);
    virtual std::shared_ptr<UIImageView> getBackgroundClickImg(CGRect frame);
    /// Sizes a child that takes the rest of its line; rect.width holds that rest.
    virtual void resetSize(const JRef<View*>& child);
    virtual bool onScrollBottom();
    virtual bool processOnScrollBttomIfNeed(ScrollEvent& event);
    virtual bool onScrollTop();
    virtual bool processOnScrollTopIfNeed(ScrollEvent& event);
    virtual void findDragRefreshView();
    virtual void resetSubViewsIfNeed();
    virtual void ensureShowDragView();
    virtual void handleScrollEventForDragView(ScrollEvent& event);
    virtual void resetDragView();

    /// Makes the scrolling native view and, with children set, theirs.
    void createSysView(bool withChildren);
    void clearContentSize();
    /// Makes the views of the element's children again.
    void createChildren();
    /// Scrolls as a script asks. Always true.
    bool handleScrollPageEvent(ScrollPageEvent& event);
    /// Puts the panels above and below the content back to their places.
    void resetHdivPosion();
    /// Whether a child stands for an inline element whose text runs are children of this block too.
    static bool isEmptiedInline(const View& child);
    /// The topmost view at a point of the block, itself when no child is there.
    View* viewAt(PointExt point);
};
