// A panel of sub-menus on the screen. It unfolds from its bar towards the middle of the page, with a triangle
// that points at its menu, over a clear cover that takes every touch beside panel and bar.
#pragma once

#include <functional>
#include <memory>

#include "platform/views/UIView.h"

class triangleView;

class SubMenuPopup : public UIView {
  public:
    /// Of the page's native view, which the pop-up covers.
    struct Place {
        CGRect page;
        CGRect bar;
        CGRect menu;
    };

    /// A panel that is as wide as the bar stands over that, another one over its menu.
    SubMenuPopup(const Place& place, const std::shared_ptr<UIView>& panel, bool spansBar,
                 unsigned markerColor, std::function<void()> tappedBeside);

    void open(UIView& pageView);
    bool isOpening() const { return isOpening_; }
    /// Folds the panel, once it has opened, and leaves the screen.
    void close();

    bool pointInside(CGPoint point, UIEvent* event) override;
    void touchesBegan(const UITouchSet&, UIEvent&) override {}
    void touchesMoved(const UITouchSet&, UIEvent&) override {}
    void touchesCancelled(const UITouchSet&, UIEvent&) override {}
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;

  private:
    void fold();

    std::shared_ptr<UIView> panel_;
    std::shared_ptr<triangleView> marker_;
    std::function<void()> tappedBeside_;
    CGRect bar_;
    CGRect openFrame_;
    CGRect foldedFrame_;
    bool isOpening_ = false;
    bool isClosing_ = false;
};
