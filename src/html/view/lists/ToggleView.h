// A row that a tap opens and closes: it shows or hides another view of the page, and in a group it can close
// the others. It has an icon, a caption, a right caption and a right icon, each of them for both states.
#pragma once

#include <array>
#include <memory>

#include "html/ViewRoles.h"

class UIImageViewBridge;

class ToggleView : public View, public ToggleRole {
  public:
    enum SHOW_TYPE { Single = 0, Multiple = 1 };
    enum Text { Caption, RightCaption, RightIconText };
    enum Side { Left, Right };

    explicit ToggleView(Element* element);
    ~ToggleView() override;

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int partAt(PointExt point) override;
    void onTap(int part) override;
    int handleOtherEvent(EventObj& event) override;
    void childViewOnStart() override;

    JRef<String*> getBindId() override;
    JRef<String*> getGroupId() override;
    void setBindView(const JRef<View*>& view) override { boundView_ = view.get(); }
    bool isSelected() override { return isSelected_; }
    /// By the user or a script: the others of a single group close.
    void setSelected(bool selected, bool byUser) override;
    int getShowType() override { return showType_; }
    void setShowType(int type) override;

    // For scripts. The text of the selected state is empty until one is given; the other one stands in.
    JRef<String*> getText(Text which) const { return texts_[which]; }
    void setText(Text which, const JRef<String*>& text);
    JRef<String*> getCurrentText(Text which) const;
    void setCurrentText(Text which, const JRef<String*>& text);
    JRef<String*> getIconHref(Side side) const { return icons_[side].link; }
    void setIconHref(Side side, const JRef<String*>& link) { icons_[side].link = link; }

  private:
    struct Icon {
        bool isNamed = false;  // it has its place, even when the picture is missing
        JRef<ImageExt*> image;
        JRef<ImageExt*> currentImage;
        JRef<String*> link;
        JRef<String*> target;
        std::shared_ptr<UIImageViewBridge> loader;  // for one on the network
        RectExt rect;
    };

    void loadIcon(Side side);
    void setStyle();
    SizeExt iconSize(Side side, int contentWidth) const;
    void setCaptionSize();
    void placeVertically();
    std::string shownText(Text which) const;
    void closeOthersOfGroup();

    std::array<JRef<String*>, 3> texts_;
    std::array<JRef<Font*>, 3> fonts_;
    std::array<Icon, 2> icons_;
    RectExt captionRect_;
    RectExt rightCaptionRect_;
    EdgeSizes borders_;
    JRef<ImageExt*> currentBackgroundImage_;
    WeakRef<View> boundView_;
    SHOW_TYPE showType_;
    bool isSelected_;
};
