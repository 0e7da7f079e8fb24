// What the parts of the app switcher share: they paint with a Graphics, take single taps only, and tell their
// parent a command with one argument.
#pragma once

#include "event/Module.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/views/UIView.h"

class Graphics;

class SwitcherWidget : public UIView {
  public:
    explicit SwitcherWidget(const CGRect& frame) : UIView(frame) {}

    /// Gets a CallbackEvent at once. Without one taps do nothing.
    void setParent(WeakRef<Module> module) { parent = module; }

    void drawRect(const CGRect& dirty, CGContext& context) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  protected:
    static constexpr int NoCell = -1;

    virtual void paint(Graphics& graphics, const RectExt& area) = 0;
    /// What a finger would press there.
    virtual int cellAt(PointExt point) const = 0;
    virtual void onTap(int cell) = 0;
    bool isPressed(int cell) const { return pressed_ == cell; }
    void press(int cell);
    void report(const char* command, const std::string& argument);

    WeakRef<Module> parent;

  private:
    int cellOf(const UITouchSet& touches);
    int pressed_ = NoCell;
};
