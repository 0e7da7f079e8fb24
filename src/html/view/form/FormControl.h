// What the controls of a form share: a value that follows the element's attribute, the grey look of a control
// that can't be used, and a face with border and corners. Without a theme the face comes from the palette.
#pragma once

#include "html/view/core/View.h"
#include "html/view/form/Field.h"

class FormControl : public View, public Field {
  public:
    explicit FormControl(Element* element);
    ~FormControl() override;

    void loadSkinStyle() override;
    /// Takes font, paddings and the face's fields from the style; subclasses go on from there. Those without
    /// such a face only call readPaddings.
    void initCssProperties() override;
    /// What the user has entered outlives a turn of the device.
    void resetAllAttrsAndStyle(bool force) override;
    void createSysView() override;
    int handleDrawEvent(DrawEvent& event) override;
    /// A tapped control takes the focus, which ends the editing of another one.
    int handlePenUpEvent(PenUpEvent& event) override;
    /// What it sets or calls up comes as the finger lifts, however long it has rested.
    bool knowsLongTouch() const override { return !isUsable(); }
    int partAt(PointExt) override { return isUsable() ? WholeView : DeadPart; }
    void onValueRefused() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override = 0;
    void setDefaultValue() override = 0;
    /// Shows "validatemsg".
    void showToast() override;

    bool getReadonly() const { return readonly; }
    /// A control that can't be used any more loses the focus, which ends its edit.
    void setReadonly(bool isReadonly);
    void setDisabled(bool isDisabled) override;
    /// Stores the value and writes it into the element.
    virtual void setValue(const JRef<String*>& text);
    /// Where the control's links open; "_blank" unless the element says otherwise.
    JRef<String*> getTarget() const;
    /// Unknown names become "_blank".
    void setTarget(const JRef<String*>& target);

  protected:
    static constexpr unsigned QuietColor = 0xFFAAAAAA;  // of outline and text
    static constexpr unsigned QuietFillColor = 0xFFDDDDDD;

    /// Also has the pictures loaded again.
    void readPaddings();
    /// Runs before the first paint after a change of style: a long form loads only the pictures that are
    /// seen.
    virtual void loadImages() {}
    /// The picture that the style names under the key, else the skin's, else the bundle's. None for "none".
    JRef<ImageExt*> styleImage(const char* key, const char* bundleName);
    JRef<ImageExt*> firstImage(const JRef<String*>& name, const JRef<String*>& skinName,
                               const char* bundleName);

    /// Grey, because it can't be used.
    bool isQuiet() const { return !isUsable() && !persistNormal; }
    unsigned shownFill(unsigned normal) const { return isQuiet() ? QuietFillColor : normal; }
    unsigned shownInk(unsigned normal) const { return isQuiet() ? QuietColor : normal; }
    unsigned shownBorder() const { return shownInk(focus ? focusBorderColor : borderColor); }
    /// Fills the area and leaves its rounded shape as the clip for what is painted on it.
    void beginFace(Graphics& graphics, const RectExt& area, unsigned fill) const;
    /// Ends the clip and paints the border along the inside of the area.
    void finishFace(Graphics& graphics, const RectExt& area, unsigned border) const;
    /// The area without the paddings.
    RectExt padded(const RectExt& area) const;
    int lineHeight() const;
    int widthOfText(const JRef<String*>& text) const;
    /// Stores the size that the style gives, else the wanted one, and answers it.
    SizeExt takeSize(int styleWidth, int styleHeight, int wantedWidth, int wantedHeight);

    void setFlagAttribute(int attributeId, bool isSet);
    /// Opens the link of an attribute such as "onclick" in the control's target; true when there was one.
    bool runLink(int attributeId);
    /// The page, unless it is being destroyed: its native views end their edits then.
    HtmlPage* livingPage() const;
    void takeFocus();
    /// Scrolls the blocks around the control until it can be seen.
    void scrollIntoSight();

    unsigned borderColor = 0;
    unsigned focusBorderColor = 0;
    int borderSize = 0;

  private:
    int radiusIn(const RectExt& area) const;
    bool hasImages_ = false;
};
