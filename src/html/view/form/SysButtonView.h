// A button in the looks of the system: a picture as its face, whatever colours the page has.
#pragma once

#include "html/view/form/ButtonView.h"

class SysButtonView : public ButtonView {
  public:
    explicit SysButtonView(Element* element) : ButtonView(element) {}
    void createSysView() override { View::createSysView(); }

  protected:
    void initCssProperties() override;
    void paint(Graphics* graphics, const RectExt& area) override;
};
