// A native cell with a background, an icon, a caption and a tip bubble, which looks one way normally, another
// while it is pressed and a third while it is the current one. Subclasses place the parts and take the
// touches.
#pragma once

#include <memory>
#include <string>

#include "html/view/bars/cells/TipView.h"
#include "os/image/ImageExt.h"
#include "platform/graphics/UIFont.h"

enum class CellState { Normal, Pressed, Current };

struct CellLook {
    JRef<ImageExt*> icon;
    JRef<ImageExt*> background;  // stretched over the colour
    unsigned backgroundColor = 0;
    unsigned textColor = 0;
};

struct CellLooks {
    CellLook normal;
    CellLook pressed;
    CellLook current;

    const CellLook& of(CellState state) const;
    /// What all cells of a bar share.
    void takeAllButIcons(const CellLooks& shared);
    /// Paths of the view's page. The normal icon stands in for one of the others that doesn't load.
    void loadIcons(View& view, const JRef<String*>& icon, const JRef<String*>& clickIcon,
                   const JRef<String*>& currentIcon);
};

class StateCell : public UIView {
  public:
    /// The owner is the page view whose style says what the tip bubble looks like.
    StateCell(const CGRect& frame, View& owner);
    ~StateCell() override;

    void show(const CellLook& look);
    void drawTip(bool isShown, const std::string& text);

  protected:
    void addIcon(const CGRect& frame);
    void addCaption(const CGRect& frame, const std::string& text, const UIFont& font,
                    UITextAlignment alignment);

    WeakRef<View> owner_;
    std::shared_ptr<UIImageView> backgroundView_;
    std::shared_ptr<UIImageView> iconView_;  // none without an icon's place
    std::shared_ptr<UILabel> textLabel_;     // none without a caption

  private:
    JRef<TipView*> tipView_;
};

/// None for none.
inline std::shared_ptr<UIImage> nativeImage(const JRef<ImageExt*>& image) {
    return image ? image->getImage() : nullptr;
}

/// Of one line, in whole points.
int captionWidth(const std::string& text, const UIFont& font);

/// Pages write line breaks into captions as a backslash and "n" or "r".
std::string withLineBreaks(std::string caption);
