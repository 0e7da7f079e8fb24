// The bar below the body. It stays still while the body scrolls, and shows its colour behind its content.
#pragma once

#include "html/view/TopLevelContainerView.h"

class FooterView : public TopLevelContainerView {
  public:
    explicit FooterView(Element* element);

    void setParent(View* newParent) override;
    void removeFromSuperView() override;
    void moveToNewPosition(RectExt to) override;
    void loadSkinStyle() override;
    void resetAllAttrsAndStyle(bool force) override;
    void LayoutY(int contentHeight) override;
    std::shared_ptr<UIImageView> getBackgroundImg(CGRect frame) override;
    bool horizontalScroll(int attributeId) override;
};
