// A one-line field with a button at one end, which calls up a pop-up to choose from: what selects and the
// inputs for dates and times share.
#pragma once

#include "html/view/form/FormControl.h"

class DropDownControl : public FormControl {
  public:
    ~DropDownControl() override;
    void paint(Graphics* graphics, const RectExt& area) override;

  protected:
    enum class ButtonLocation { None, Left, Right };
    static constexpr int ButtonDp = 40;  // its width, and the least height of most such fields
    static constexpr int ClearSignDp = 19;
    static constexpr int ClearGapDp = 8;  // on both sides of that

    /// The icon is the bundle's picture in the button.
    DropDownControl(Element* element, const char* icon);
    void initCssProperties() override;
    void loadImages() override;
    virtual void paintContent(Graphics& graphics, const RectExt& textArea) = 0;

    /// The picture in the button; the style's or the bundle's unless a subclass knows a better one.
    virtual JRef<ImageExt*> buttonIcon();
    RectExt buttonArea() const;
    /// Beside the button, inside the paddings.
    RectExt textArea() const;
    /// Where the cross stands that clears the field, if it has one.
    RectExt clearSignArea() const;
    /// Whether a finger there means the sign in this area, which may be smaller than a fingertip. None is
    /// where there is no width.
    static bool meansSign(PointExt finger, RectExt sign);
    int paddedLineHeight() const { return lineHeight() + paddingTop + paddingBottom; }

    ButtonLocation buttonLocation = ButtonLocation::Right;

  private:
    const char* bundleIcon_;
    JRef<ImageExt*> icon_;
    JRef<ImageExt*> overlay_;  // over the button's colour
    JRef<ImageExt*> pressedOverlay_;
};
