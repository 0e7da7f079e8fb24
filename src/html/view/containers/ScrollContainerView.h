// A "scroll": a div whose content scrolls inside a frame that keeps still and carries background, border and
// corners. With an "animation" new inner markup replaces the old one as a page does another.
#pragma once

#include <functional>

#include "html/view/core/DivView.h"
#include "markup/HtmlIds.h"

class ScrollContainerView : public DivView {
  public:
    explicit ScrollContainerView(Element* element) : DivView(element) {}
    ~ScrollContainerView() override;

    void loadSkinStyle() override;
    void createSysView() override;
    /// The opening in the frame. It has the coordinates of the parent, so the own native view is placed as
    /// any is.
    std::shared_ptr<UIView> parentSysView() override;
    void moveToNewPosition(RectExt to) override;
    using DivView::moveToNewPosition;
    void removeFromSuperView() override;
    bool canScroll() const override { return true; }
    /// Nothing: the frame shows it all.
    void paint(Graphics*, const RectExt&) override {}

    void setInnerHtml(const JRef<String*>& markup);
    bool appendHTML(const JRef<String*>& markup, divAppendPosition position);

  private:
    void styleFrame();
    void placeFrame();
    /// The change answers whether it has changed anything.
    bool changeContent(const std::function<bool()>& change);

    std::shared_ptr<UIImageView> frameView_;
    std::shared_ptr<UIView> opening_;
};
