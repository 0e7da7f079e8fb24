// The bar at the top of a screen: a title between an item on the left and one on the right, over the client's
// title-bar picture.
#pragma once

#include <string>

#include "platform/views/UIView.h"

class UILabel;
class UINavigationBar;

enum class UIBarStyle { Default = 0, Black = 1, BlackTranslucent = 2 };

/// What stands at one end of a bar.
class UIBarButtonItem {
  public:
    explicit UIBarButtonItem(std::shared_ptr<UIView> customView) : view_(std::move(customView)) {}
    /// A word to tap. The action isn't called any more once its target is gone.
    UIBarButtonItem(const std::string& title, const Weakable* target, std::function<void()> action);

    const std::shared_ptr<UIView>& customView() const { return view_; }

  private:
    std::shared_ptr<UIView> view_;
};

/// What a bar shows for one screen.
class UINavigationItem {
  public:
    using Item = std::shared_ptr<UIBarButtonItem>;

    const std::string& title() const { return title_; }
    void setTitle(const std::string& title);
    const Item& leftBarButtonItem() const { return left_; }
    void setLeftBarButtonItem(const Item& item);
    const Item& rightBarButtonItem() const { return right_; }
    void setRightBarButtonItem(const Item& item);

  private:
    friend class UINavigationBar;
    void changed();

    std::string title_;
    Item left_, right_;
    WeakRef<UINavigationBar> bar_;
};

class UINavigationBar : public UIView {
  public:
    static constexpr CGFloat Height = 44;
    /// Where screens reach under the status bar, only bars with this tag or a higher one get the client's
    /// picture.
    static constexpr int PictureTag = 999;

    explicit UINavigationBar(const CGRect& frame = {});

    /// Never none.
    const std::shared_ptr<UINavigationItem>& topItem() const { return item_; }
    void setTopItem(const std::shared_ptr<UINavigationItem>& item);
    /// Stands on the left for items that have nothing of their own there.
    void setBackItem(const UINavigationItem::Item& item);
    void setBarStyle(UIBarStyle style);
    /// The client's title-bar picture, or none where the system's own look holds.
    std::shared_ptr<UIImage> barBackground() const;
    /// In place of the client's picture; the colour lies under the picture, and either may be missing.
    void setBackground(const UIColor& color, const std::shared_ptr<UIImage>& picture);
    const std::shared_ptr<UILabel>& titleLabel() const { return title_; }

    CGSize sizeThatFits(CGSize available) const override { return {available.width, Height}; }
    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    friend class UINavigationItem;
    void showItem();

    std::shared_ptr<UINavigationItem> item_;
    UINavigationItem::Item back_;
    std::shared_ptr<UILabel> title_;
    std::shared_ptr<UIView> left_, right_;
    std::shared_ptr<UIImage> clientPicture_, ownPicture_;
    UIColor ownColor_;
    UIBarStyle style_ = UIBarStyle::Default;
};
