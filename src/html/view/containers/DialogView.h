// A box that a page shows above itself on command, with an optional title row and OK and cancel buttons.
#pragma once

#include "html/view/core/DivView.h"

class AttributeLink;
class UIButton;

class DialogView : public DivView {
  public:
    explicit DialogView(Element* element);
    ~DialogView() override;

    bool showTitle = true;
    bool showFooter = true;
    JRef<String*> title;
    JRef<String*> icon;
    JRef<String*> okText;  // without one there is no OK button
    JRef<String*> okHref;
    JRef<String*> okTarget;
    JRef<String*> cancelText;  // a text, or the key of one
    JRef<String*> cancelHref;
    JRef<String*> cancelTarget;

    void show();
    /// With true a picture of the dialog fades away; else it is gone at once.
    void hide(bool animated);
    bool isShowing() const { return isShowing_; }
    /// The control outside that the user had used last when the dialog came.
    View* usedBefore() const { return usedBefore_.get(); }
    void onGrayBgClick() override { hide(true); }
    /// Takes the links of the two buttons, "script:ok" and "script:cancel"; false for others.
    bool handleLinkOpen(const JRef<AttributeLink*>& link);

    // Each stores the value and writes it back into the element.
    void setShowTitle(bool isShown);
    void setShowFooter(bool isShown);
    void setTitle(const JRef<String*>& text);
    void setIcon(const JRef<String*>& path);
    void setOkText(const JRef<String*>& text);
    void setOkTarget(const JRef<String*>& newTarget);
    void setCancenText(const JRef<String*>& text);
    void setCancelHref(const JRef<String*>& link);
    void setCancelTarget(const JRef<String*>& newTarget);

    /// It takes no room in its page and places itself.
    SizeExt setSize(int, int, int, int) override { return {0, 0}; }
    void layoutAgain() override;
    void moveToNewPosition(RectExt) override {}
    using DivView::moveToNewPosition;
    void createSysView() override;
    void removeView() override;
    /// The host screen's view: a dialog lies over its page, not in it.
    std::shared_ptr<UIView> parentSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int handleOtherEvent(EventObj& event) override;
    UIEdgeInsets coveredEdges() const override;
    void onChildSysViewCreated(View*) override { pinRows(); }

  protected:
    EdgeSizes insets() const override;
    bool alwaysNeedsSysView() const override { return true; }

  private:
    class Row;

    void place();
    /// Keeps title row and buttons at the edges, in front of content that scrolls.
    void pinRows();
    void placeButtons();
    /// Dialogs may open each other in turn: who goes back from one to the next comes to the page at last.
    void noteUsedBefore(View* last);
    /// From a field that the dialog covers.
    void takeKeyboard();
    /// Presses a button; false leaves the key to others.
    bool takeKey(const std::string& key);
    std::shared_ptr<UIButton> makeButton(const std::string& command);
    void store(JRef<String*>& field, int attributeId, const JRef<String*>& text);
    void storeFlag(bool& field, int attributeId, bool isSet);
    bool isShowing_ = false;
    WeakRef<View> usedBefore_;
    JRef<ImageExt*> iconImage_;
    std::shared_ptr<Row> titleRow_;
    std::shared_ptr<Row> buttonRow_;
    std::shared_ptr<UIButton> okButton_;
    std::shared_ptr<UIButton> cancelButton_;
};
