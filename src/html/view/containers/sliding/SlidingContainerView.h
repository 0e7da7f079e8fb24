// A "slidingcontainer": up to ten items side by side, the selected one in the middle. A swipe moves on by
// one, and a row of marks shows where the user is.
#pragma once

#include "html/js/engine/ScriptValue.h"
#include "html/view/containers/sliding/SlidingItemView.h"

class SlidingContainerScrollView;

class SlidingContainerView : public BlockView {
  public:
    explicit SlidingContainerView(Element* element);

    ScriptObject changeCallback;  // called when a swipe or a script has selected another item

    void setParent(View* newParent) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    std::shared_ptr<UIView> needSysView() override;
    void onChildSysViewCreated(View* item) override;
    void moveToNewPosition(RectExt to) override;
    using BlockView::moveToNewPosition;

    int itemCount() const { return int(children.size()); }
    SlidingItemView& itemAt(int index) const { return static_cast<SlidingItemView&>(*children[index]); }
    /// Whatever the letters' case; none without such an item.
    SlidingItemView* getSlidingItemById(const JRef<String*>& itemId) const;
    /// An index that no item has adds at the end. False when the container is full, or the markup holds
    /// nothing.
    bool addSlidingItem(const JRef<String*>& itemId, const JRef<String*>& markup, int index);
    bool removeSlidingItemAt(int index);
    /// -1 without items.
    int getSelectedItemIndex() const { return selectedIndex_; }
    void setSelectedPageIndex(int index);

  private:
    /// Gives the first ten item elements their views, and selects the first.
    void loadChindView();
    void refresh();
    JRef<View*> selectedItem() const;
    void endEditUnlessShown(const JRef<View*>& item);
    SlidingContainerScrollView& scrollView() const;
    void placeScrollView();
    void cameToRest();
    void updatePageNum();
    void select(int index);

    int itemWidth_ = 0;
    int selectedIndex_ = -1;
};
