// The scrolling middle of a page.
#pragma once

#include "html/view/TopLevelContainerView.h"

class HDivView;

class BodyView : public TopLevelContainerView {
  public:
    explicit BodyView(Element* element);

    JRef<String*> title;  // only scripts read and write it

    int handleEvent(EventObj& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void loadSkinStyle() override;
    void resetAllAttrsAndStyle(bool force) override;
    void LayoutY(int contentHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    std::shared_ptr<UIImageView> getBackgroundImg(CGRect frame) override;

    /// The page is shown again: starts the page that the body shows.
    void onResume();
    void onStop();
    /// Looks for the panels above and below the content.
    void setHdiv();
    void setHdivPosition(ScrollEvent& event);

    WeakRef<HDivView> upperPanel;
    WeakRef<HDivView> lowerPanel;
    bool hasHdiv = false;

  private:
    std::shared_ptr<UIImageView> backgroundView_;
};
