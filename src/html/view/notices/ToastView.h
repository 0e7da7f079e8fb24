// A short message in a rounded box that floats over the pages and goes by itself. The window module keeps
// one, in a page of its own, and puts its native view on the screen.
#pragma once

#include "html/ViewRoles.h"
#include "platform/loop/RunLoop.h"

class ToastView : public View, public ToastRole {
  public:
    explicit ToastView(Element* element);

    /// What is longer than 100 characters is cut.
    void setText(const JRef<String*>& text);
    /// In milliseconds; only whole seconds count.
    void setDuration(int duration) { duration_ = duration; }
    /// Style properties, and "location:owndefine(x,y)" for a place other than the middle.
    void setStyle(const StyleMap& styles);
    /// These win over the location until the toast gets another style.
    void setIsNeedAlignCenter(bool centred) { alignCenter_ = centred; }
    void setIsNeedVAlignCenter(bool centred) { vAlignCenter_ = centred; }
    bool stayOnTap = true;
    WeakRef<Object> speaker;  // the script's object that it speaks for; none: the client itself

    void prepare(const JRef<String*>& text, int duration, const JRef<String*>& declarations) override;
    void startAnew() override;
    void show() override;
    void stopToastTimer() override;
    bool isShowing() override { return isShown_; }
    void setShowing(bool showing) override { isShown_ = showing; }

    void loadSkinStyle() override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int handlePenDownEvent(PenDownEvent& event) override;

  private:
    static constexpr int UsualDuration = 3000;

    void readLocation(const JRef<String*>& value);
    /// Finds the box and the text's place in it.
    void initRc();
    void refreshIfShown();
    void close();

    JRef<String*> lines_;  // the text as it is drawn
    RectExt backgroundRect_;
    RectExt textRect_;  // within the box
    std::optional<PointExt> customPosition_;
    RunLoop::CallId timer_ = 0;
    int duration_ = UsualDuration;
    bool isShown_ = false;
    bool alignCenter_ = false;
    bool vAlignCenter_ = false;
};
