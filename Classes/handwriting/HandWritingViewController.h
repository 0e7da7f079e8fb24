// The screen of a <handwriting> field. The user writes one character at a time over the whole area, and each
// takes the next cell of a ruled sheet; or draws freely. Nothing of the field changes before "OK" but its
// pen.
#pragma once

#include "Classes/common/ClientViewController.h"
#include "html/view/pens/HandWritingScreen.h"

class PaletteView;
class RuledSheet;

class HandWritingViewController : public ClientViewController, public HandWritingScreen {
  public:
    void setSourceCtrl(HandWritingView& field) override;
    void viewDidLoad() override;
    void leftBarButtonItemDown() override;
    void rightBarButtonItemDown() override { doSave(); }

    // It stays as it was opened.
    unsigned supportedInterfaceOrientations() override { return 1u << orientation_; }
    UIInterfaceOrientation preferredInterfaceOrientationForPresentation() override { return orientation_; }

  private:
    void addModeSwitch();
    void addToolBar();
    void askToSwitchMode();
    void switchMode();
    void applyPen();
    void showPenSize();
    void showPenColor();
    void showPopup(const std::shared_ptr<UIView>& popup);
    void closeAllPopView();
    void deleteCharacter();
    void doSave();

    const UIInterfaceOrientation orientation_ =
        static_cast<UIInterfaceOrientation>(UIApplication::sharedApplication().statusBarOrientation());
    WeakRef<HandWritingView> sourceCtrl_;
    HandWritingView::Pen pen_;
    std::string folder_;  // the field's as it was opened
    bool isNeedSave_ = false;
    bool hasWritten_ = false;  // characters, since it was opened
    std::shared_ptr<UISegmentedControl> segment_;
    std::shared_ptr<UIView> body_, popup_;
    std::shared_ptr<RuledSheet> contentView_;
    std::shared_ptr<PaletteView> paleView_;
};
