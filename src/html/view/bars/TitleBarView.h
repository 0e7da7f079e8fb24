// The "titlebar" of a page: a centred title between two buttons, each an icon with an optional caption over
// it. Attributes beat the style, and the style beats the skin.
#pragma once

#include "html/ViewRoles.h"

class TitleBarView : public View, public TappedPartRole {
  public:
    explicit TitleBarView(Element* element);

    struct Picture {
        JRef<ImageExt*> image;
        bool isClientsOwn = false;  // nobody has named another one: a caption replaces it
    };
    struct Button {
        JRef<String*> caption;
        Picture icon;
        Picture clickIcon;
        JRef<Font*> font;
        unsigned color = 0;
        int captionWidth = 0;
        RectExt slot;      // what can be touched
        RectExt iconRect;  // where the icon was drawn last
        bool isHidden = false;
        bool isPressed = false;
        JRef<ImageExt*> shownIcon() const;
    };
    Button left;
    Button right;
    JRef<String*> title;

    int partAt(PointExt point) override;
    void onPressChanged() override;
    int handlePenUpEvent(PenUpEvent& event) override;
    /// The buttons know no long click: holding one acts like a tap.
    int handlePenLongTouchEvent(PenLongTouchEvent& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    void initCssProperties() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// The icon of the button that was used last, over the bar's whole height.
    RectExt tappedPart() override;

    /// Sets "icon", "clickicon", "ricon" or "clickricon". A picture that doesn't load changes nothing.
    void setIcon(int attributeId, const JRef<String*>& path);
    void execLeftBtnAction() { openButton(true); }
    void execRightBtnAction() { openButton(false); }
    JRef<String*> getLeftBtnHref();
    void setLeftBtnHref(const JRef<String*>& link);
    JRef<String*> getRightBtnHref();
    void setRightBtnHref(const JRef<String*>& link);
    JRef<String*> getLeftBtnTarget();
    JRef<String*> getRightBtnTarget();
    /// Whether the button used last was the left one: a menu that it calls opens below it.
    bool isLeftClick() const { return leftClick_; }
    RectExt getLeftIconTrueRect() const { return left.iconRect; }
    RectExt getRightIconTrueRect() const { return right.iconRect; }

  private:
    enum { LeftButton, RightButton };
    void setPropertiesFromAttributes();
    /// The last of bundle, skin, style and attribute that has a picture or says "none".
    Picture loadPicture(const char* property, const JRef<String*>& ofAttribute, const char* bundleName);
    void placeButton(Button& button, bool isRight, const RectExt& area);
    void paintButton(Graphics* graphics, const Button& button);
    void openButton(bool isLeft);
    void openButtonAt(const PenEvent& event);

    Picture overlay_;  // stretched over the bar's colour
    unsigned titleColor_ = 0;
    JRef<Font*> titleFont_;
    bool leftClick_ = true;
};
