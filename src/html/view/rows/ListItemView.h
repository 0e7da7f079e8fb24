// The row of an "item" element: check box, icon, one or two captions and a right icon. A caption that is too
// long runs sideways while the row has the focus. The client's file pages are made of such rows, and a row
// that names an app leads to that app's page.
//
// ListItemView.cpp lays out and paints, ListItemViewActions.cpp says what a tap does.
#pragma once

#include "html/view/rows/RowView.h"
#include "markup/HtmlIds.h"

class NSTimer;
class PickerImageEvent;

class ListItemView : public RowView {
  public:
    explicit ListItemView(Element* element);
    ~ListItemView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    void onTap(int part) override;
    int handleOtherEvent(EventObj& event) override;

    JRef<String*> getIcon() const { return getAttribute(AttrIcon); }
    void setIcon(const JRef<String*>& source);
    /// The markup's link is answered as the page resolves it, a script's as it was written.
    JRef<String*> getHref();
    void setHref(const JRef<String*>& link);
    /// "#333333". A text that is no colour sets white.
    JRef<String*> getCapColor() const;
    JRef<String*> getSndCapColor() const;
    void setCapColor(const JRef<String*>& text);
    void setSndCapColor(const JRef<String*>& text);
    /// Only a row with a check box can be.
    bool isChecked() const { return isHasCheckBox() && checked; }
    void setChecked(bool isOn) { tick(isOn); }

  protected:
    void initCssProperties() override;
    void loadImages() override;
    bool isOwnPart(Part icon) const override;
    void execAction() override;

  private:
    struct Caption {
        JRef<Font*> font;
        unsigned color = 0;
        int textWidth = 0;
        int offset = 0;  // how far it has run: 0 or less
    };

    bool isAppEntry() const { return !isEmpty(getAttribute(AttrAppId)); }
    void loadIcons();
    RectExt iconSize(const JRef<ImageExt*>& picture, int widthId, int heightId, int rowWidth) const;
    /// Finds the sizes of all parts, and answers the height that they need.
    int getPreferredHeight(int width);
    void placeParts();
    int iconTop(int alignmentId, int height) const;
    void paintCaption(Graphics& graphics, Caption& look, const JRef<String*>& text, RectExt place,
                      unsigned color);
    void paintIcon(Graphics& graphics, Part part, const RectExt& place);
    bool hasLongCaption() const;
    void startOrStopScrolling();
    void scrollCaptions();

    bool openFilePage();
    void openPage(const JRef<String*>& markup, bool isNewPage);
    void pickPhoto();
    void handlePhotoEvent(PickerImageEvent& event);
    void showMenuOfName();
    void openAppInfoView();
    void sendHttpRequest();

    Caption first_;
    Caption second_;
    bool wrapsSecond_;
    std::u16string secondLines_;
    bool isSkimLink_ = false;
    bool hasScriptLink_ = false;
    JRef<ImageExt*> icon_;
    JRef<ImageExt*> rightIcon_;
    JRef<ImageExt*> clickImage_;  // behind the pressed row
    std::shared_ptr<NSTimer> scrollTimer_;
};
