// The bar above the body. It stays still while the body scrolls, and shows its colour behind its content.
#pragma once

#include "html/view/TopLevelContainerView.h"

class HeaderView : public TopLevelContainerView {
  public:
    explicit HeaderView(Element* element);

    RectExt homeRect;  // where the header stands when no keyboard pushes it up

    void setParent(View* newParent) override;
    void createSysView() override;
    void removeFromSuperView() override;
    void moveToNewPosition(RectExt to) override;
    void loadSkinStyle() override;
    void resetAllAttrsAndStyle(bool force) override;
    void LayoutY(int contentHeight) override;
    std::shared_ptr<UIImageView> getBackgroundImg(CGRect frame) override;
    bool horizontalScroll(int attributeId) override;
};
