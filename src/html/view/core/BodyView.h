// The scrolling middle of a page. Panels ("hdiv") can lie hidden above and below what it shows.
#pragma once

#include "html/view/core/ScrollingContainerView.h"

class BodyView : public ScrollingContainerView {
  public:
    explicit BodyView(Element* element) : ScrollingContainerView(element) {}

    JRef<String*> title = new String;  // only scripts read and write it

    int handleOtherEvent(EventObj& event) override;
    void createSysView() override;
    void moveChildsToNewPosition() override;
    /// In landscape at least as high as the left container beside it.
    RectExt getViewRectNoMargin() override;
    void resetHdivPosion() override;

    /// The page is shown again: starts the "page" element that the body shows.
    void onResume();
    void onStop();
    int hiddenBelow() const override { return panelHeight(lowerPanel_); }

    /// Looks for the panels among the children.
    void setHdiv();
    /// Shows and hides the panels as the content is dragged, and runs their actions.
    void setHdivPosition(ScrollEvent& event);

  protected:
    bool isAwake() const override { return isAwake_; }

  private:
    int panelHeight(const WeakRef<View>& panel) const { return panel ? panel->rect.height : 0; }
    void runPanel(View* panel);
    WeakRef<View> upperPanel_;
    WeakRef<View> lowerPanel_;
    bool isAwake_ = false;  // between onResume and onStop
};
