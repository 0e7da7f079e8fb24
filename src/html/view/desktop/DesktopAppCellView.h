// The launcher's card of one app: its picture, name, version, date and description, and the button that opens
// it.
#pragma once

#include "html/view/desktop/DesktopPictures.h"
#include "platform/views/UIView.h"

class DesktopView;

class DesktopAppCellView : public UIView {
  public:
    DesktopAppCellView(const JRef<ServiceInfo*>& app, WeakRef<DesktopView> desktop);

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    /// A press that began on the button opens the app, wherever the finger lifts.
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  private:
    struct Places {
        CGRect card, picture, facts, description, button;
    };
    Places places() const;

    JRef<ServiceInfo*> serviceInfo_;
    WeakRef<DesktopView> desktopView_;
    std::shared_ptr<UIImage> topImg_;  // read when it is first seen
    bool isEntryBtnClick_ = false;
};
