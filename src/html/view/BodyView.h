// The scrolling middle of a page.
#pragma once

#include "html/view/ScrollingContainerView.h"

class BodyView : public ScrollingContainerView {
  public:
    explicit BodyView(Element* element) : ScrollingContainerView(element) {}

    JRef<String*> title = new String;  // only scripts read and write it

    int handleEvent(EventObj& event) override;
    /// In landscape the body stands beside the left container, wherever its own style puts it.
    RectExt getViewRectNoMargin() override;

    /// The page is shown again: starts what the body shows.
    void onResume();
    void onStop();
};
