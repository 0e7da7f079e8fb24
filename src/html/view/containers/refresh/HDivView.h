// An "hdiv": a panel that the body keeps just out of sight above or below its content. Pulling the content
// beyond it and letting go runs its action.
#pragma once

#include "html/view/core/ChildRoles.h"
#include "html/view/core/DivView.h"
#include "markup/HtmlIds.h"

class HDivView : public DivView, public PanelRole {
  public:
    explicit HDivView(Element* element) : DivView(element), onScroll_(getAttribute(AttrOnscroll)) {}

    void initCssProperties() override;
    void createSysView() override;

    int getType() const override;
    void onSrcoll() override;
    const JRef<String*>& getOnScroll() const { return onScroll_; }
    void setOnScroll(const JRef<String*>& action) { onScroll_ = action; }

  private:
    JRef<String*> onScroll_;
};
