// A round button of a pop-out menu, the main one or an item: an icon on a background, with a title below it.
#pragma once

#include <string>

#include "platform/controls/UIImageView.h"

class RadialMenu;
class UILabel;

class RadialMenuItem : public UIImageView {
  public:
    struct Look {
        std::shared_ptr<UIImage> background;
        std::shared_ptr<UIImage> icon;
        std::shared_ptr<UIImage> pressedIcon;
        std::string title;
        UIColor textColor;
        UIColor selectedColor;  // of the title, while the item is highlighted
        CGFloat side = 0;
        CGFloat iconSide = 0;
    };

    explicit RadialMenuItem(const Look& look);

    bool isShow = false;  // it is out, or on its way there

    void setDelegate(RadialMenu& menu);
    void showTitle(bool isShown);
    /// Stays after the finger has lifted, until another item is touched.
    void highlight(bool isOn);

    /// The title stands below the item, and belongs to it.
    bool pointInside(CGPoint point, UIEvent* event) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet&, UIEvent&) override { highlight(false); }

  private:
    /// Within half the item's size around it.
    bool isNear(const UITouch& touch) const;

    UIColor textColor_;
    UIColor selectedColor_;
    std::shared_ptr<UIImageView> contentImageView_;
    std::shared_ptr<UILabel> titleLabel_;
    WeakRef<RadialMenu> menu_;
};
