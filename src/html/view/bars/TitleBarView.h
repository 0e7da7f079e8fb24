// The "titlebar" of a page: a centred title between two buttons, each an icon with an optional caption over
// it. Attributes beat the style, and the style beats the skin.
#pragma once

#include "html/view/core/View.h"

class TitleBarView : public View {
  public:
    explicit TitleBarView(Element* element);

    struct Button {
        JRef<String*> caption;
        JRef<ImageExt*> icon;
        JRef<ImageExt*> clickIcon;
        // The client's own, for buttons without icons: a caption replaces them.
        JRef<ImageExt*> ownPicture;
        JRef<ImageExt*> ownClickPicture;
        JRef<Font*> font;
        unsigned color = 0;
        int fontSize = 0;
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
    JRef<ImageExt*> overlay;  // stretched over the bar's colour
    unsigned titleColor = 0;

    int partAt(PointExt point) override;
    void onTap(int part) override;
    void onPressChanged() override;
    /// The buttons know no long click: holding one acts like a tap.
    int handlePenLongTouchEvent(PenLongTouchEvent& event) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void setParent(View* newParent) override;
    void loadSkinStyle() override;
    void resetAllAttrsAndStyle(bool force) override;
    void paint(Graphics* graphics, const RectExt& area) override;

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
    void loadIcon(JRef<ImageExt*>& slot, const char* styleName, int attributeId);
    void placeButton(Button& button, bool isRight, const RectExt& area);
    void paintButton(Graphics* graphics, const Button& button);
    void openButton(bool isLeft);
    int titleSize_ = 0;
    JRef<Font*> titleFont_;
    bool leftClick_ = true;
};
