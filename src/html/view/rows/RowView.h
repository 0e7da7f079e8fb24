// What the rows of "item" and "listitem" elements share: an icon at either end, each with a link of its own,
// a check box whose value goes with the form, and two captions. A row has no native view where the block
// around it can paint it, so that long lists stay light.
#pragma once

#include "html/ViewRoles.h"
#include "html/view/form/FormControl.h"
#include "html/view/form/TouchedTick.h"
#include "html/view/rows/CheckBoxLook.h"

class PreviewDataInfo;

class RowView : public FormControl, public TappedPartRole, public BoxRole {
  public:
    enum Part { Row = WholeView, Icon, RightIcon, Box };

    explicit RowView(Element* element);
    ~RowView() override;

    void createSysView() override;
    int partAt(PointExt point) override;
    /// The check box changes as the finger goes down.
    int handlePenDownEvent(PenDownEvent& event) override;
    int handlePenUpEvent(PenUpEvent& event) override;
    /// And changes back when that finger goes on to scroll.
    int handleTouchCancelEvent(EventObj& event) override;
    bool isSetByTouch(PointExt /*at*/) const override { return isPressed(Box); }
    bool knowsLongTouch() const override { return !isPressed(Box); }
    void onTap(int part) override;
    RectExt tappedPart() override;
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void setDefaultValue() override { bringBack(defaultChecked); }
    /// None for a row without a check box.
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override { bringBack(kept.text == "true"); }
    bool isTicked() const override { return isHasCheckBox() && checked; }

    JRef<String*> getCaption() const { return caption; }
    JRef<String*> getSndCaption() const { return sndCaption; }
    void setCaption(const JRef<String*>& text);
    void setSndCaption(const JRef<String*>& text);
    bool isHasCheckBox() const { return boxSide != NoBox; }
    /// Has the row measured and drawn anew.
    void refresh() { onStyleChanged(true); }

  protected:
    enum BoxSide { NoBox, BoxLeft, BoxRight };
    /// Within the row. What isn't there has no width.
    struct Places {
        RectExt icon, rightIcon, box, caption, sndCaption;
    };

    /// Whether a finger on the icon presses the icon rather than the row.
    virtual bool isOwnPart(Part icon) const;
    /// What a tap does that no icon's link and no check box takes.
    virtual void execAction() = 0;
    bool isPreviewRow() const;
    /// For the first page of the row's document; the caller says which that is.
    JRef<PreviewDataInfo*> newPreviewRequest();
    void sendPreviewRequest(const JRef<PreviewDataInfo*>& request);
    JRef<ImageExt*> imageOf(int attributeId);
    static RectExt placedIn(const RectExt& area, const RectExt& place);
    void storeTick(bool isOn);
    /// Does nothing to a row without a check box.
    void tick(bool isOn);

    JRef<String*> caption;
    JRef<String*> sndCaption;
    BoxSide boxSide = NoBox;
    bool checked = false;
    bool defaultChecked = false;  // as the markup says
    Places places;
    CheckBoxLook boxLook;

  private:
    void bringBack(bool isOn) {
        if (!isPressed(Box) || !touched_.takes(isOn, getPage())) tick(isOn);
    }
    JRef<String*> linkOf(int part) const;
    Part tapped_ = Row;
    TouchedTick touched_;
};
