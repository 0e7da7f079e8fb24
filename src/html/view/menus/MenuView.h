// A button that opens its options as a pop-up menu, or follows its link when it has none. "menutype" chooses
// among three looks: a picture, a picture over its caption, or a caption with a picture on any side.
#pragma once

#include "html/view/core/View.h"
#include "os/base/ArrayList.h"

class MenuView : public View {
  public:
    explicit MenuView(Element* element);
    ~MenuView() override;

    void setParent(View* newParent) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt) override;
    void onTap(int part) override;
    bool knowsLongTouch() const override { return false; }
    /// A key has chosen the button: its link goes before its options.
    int handleKeyDownEvent();

  private:
    enum Look { PictureLook = 0, TileLook = 1 };  // any other number is the caption's look

    JRef<Font*> captionFont() const;
    /// The "icon" names two pictures: "normal.png|selected.png".
    JRef<ImageExt*> iconImage(bool selected);
    SizeExt naturalSize();
    SizeExt sizeWithCaptionAndIcon();
    void paintPicture(Graphics& graphics, const RectExt& area);
    void paintTile(Graphics& graphics, const RectExt& area);
    void paintCaption(Graphics& graphics, const RectExt& area);
    void showMenu();
    void followLink();

    JRef<String*> caption_;
    JRef<String*> icon_;
    JRef<String*> position_;  // of the caption, seen from the picture
    JRef<ImageExt*> images_[2];
    ArrayList options_;
    int menuType_;
    int setWidth_;  // by attributes; 0 without
    int setHeight_;
    bool enabled_;  // false only greys the caption
};
