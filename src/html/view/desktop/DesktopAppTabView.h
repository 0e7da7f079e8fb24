// The logo of an app in the strip above the launcher's cards; the selected one is that of the page in view.
#pragma once

#include "html/view/desktop/DesktopPictures.h"
#include "platform/controls/UIControl.h"

class DesktopAppTabView : public UIControl {
  public:
    static constexpr CGFloat Height = 60;
    explicit DesktopAppTabView(const JRef<ServiceInfo*>& app) : serviceInfo_(app) {}

    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    void stateChanged() override { setNeedsDisplay(); }

    JRef<ServiceInfo*> serviceInfo_;
    std::shared_ptr<UIImage> logoImg_, logoSelectedImg_;  // read when they are first seen
};
