// A box that a page shows above itself on command, with an optional title row and OK and cancel buttons.
#pragma once

#include "html/view/DivView.h"

class AttributeLink;

class DialogView : public DivView {
  public:
    explicit DialogView(Element* element);
    ~DialogView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void onGrayBgClick() override { hide(true); }

    void show();
    /// With true a picture of the dialog fades away; else it is gone at once.
    void hide(bool animated);
    bool isShowing() const { return isShowing_; }
    /// Takes the links of the two buttons, "script:ok" and "script:cancel".
    bool handleLinkOpen(const JRef<AttributeLink*>& link);

    // Each stores the value and writes it back into the element.
    void setShowTitle(bool isShown);
    void setShowFooter(bool isShown);
    void setTitle(const JRef<String*>& text);
    void setIcon(const JRef<String*>& path);
    void setOkText(const JRef<String*>& text);
    void setOkHref(const JRef<String*>& link);
    void setOkTarget(const JRef<String*>& newTarget);
    void setCancenText(const JRef<String*>& text);
    void setCancelHref(const JRef<String*>& link);
    void setCancelTarget(const JRef<String*>& newTarget);

    bool showTitle = true;
    bool showFooter = true;
    JRef<String*> title;
    JRef<String*> icon;
    JRef<String*> okText;
    JRef<String*> okHref;
    JRef<String*> okTarget;
    JRef<String*> cancelText;
    JRef<String*> cancelHref;
    JRef<String*> cancelTarget;

  private:
    bool isShowing_ = false;
};
