// The small badge at the upper right of a tab, a menu or a grid cell: a count of a few digits. Its look comes
// from the "tip-" properties of the page view that the cell belongs to.
#pragma once

#include <memory>
#include <string>

#include "html/css/CSSTable.h"
#include "os/base/Object.h"
#include "platform/views/UIView.h"

class Font;
class ImageExt;
class UIImageView;
class UILabel;
class View;

/// The tag of the cell's subview at whose right end the bubble stands. Without one it keeps to the cell's
/// edge.
constexpr int g_textLableTagToSetTipViewPosition = 100;

/// A cell that knows a better place for a bubble that is a picture of a fixed width.
class TipHost {
  public:
    virtual CGPoint getTipPostion(CGSize bubble) = 0;

  protected:
    ~TipHost() = default;
};

class TipView : public Object {
  public:
    /// The host is the cell's native view, the owner the page view whose style counts. Hidden at first.
    TipView(UIView& host, View& owner);
    ~TipView() override;

    const std::string& getText() const { return text_; }
    void setText(const std::string& text);
    /// A bubble without a text isn't seen either way.
    void setHidden(bool isHidden);
    /// Follows the style and the host's size as they are now. Answers the native view, which lies in the
    /// host; none as long as the bubble has never been seen.
    std::shared_ptr<UIView> getUiView();

  private:
    void makeViews();
    /// Measures the bubble and the label's place in it.
    void setViewSize(const CSSTable& style, Font& font, const JRef<ImageExt*>& picture);
    void resetTipViewPointByTiptopTipright(const CSSTable& style);
    void placeAsPicture(const CSSTable& style);

    WeakRef<UIView> host_;
    WeakRef<View> owner_;
    std::string text_;
    bool isHidden_ = true;
    int border_ = 0;
    CGRect frame_;       // in the host
    CGRect labelFrame_;  // in the bubble
    std::shared_ptr<UIImageView> container_;
    std::shared_ptr<UIImageView> overlay_;
    std::shared_ptr<UILabel> label_;
};
