// The native cell of a tab, a menu or a sub-menu. It turns each touch into at most one choice, which its
// group hears of a moment after the finger has lifted, so that the pressed look is seen.
#pragma once

#include "html/view/bars/cells/BarEntry.h"

class CellGroup;

class BarCell : public StateCell, public TipHost {
  public:
    BarCell(const CGRect& frame, View& bar, const JRef<BarEntry*>& entry);

    BarEntry& entry() const { return *entry_; }
    void setDelegate(CellGroup& group);
    virtual void setState(CellState state);

    /// At the right end of an icon that stands in the middle, else of the caption.
    CGPoint getTipPostion(CGSize bubble) override;
    void touchesBegan(const UITouchSet& touches, UIEvent& event) override;
    void touchesMoved(const UITouchSet& touches, UIEvent& event) override;
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override;
    void touchesCancelled(const UITouchSet& touches, UIEvent& event) override;

  protected:
    UIFont font() const { return UIFont::systemFontOfSize(entry_->fontSize); }
    int getTextWidth() const { return captionWidth(entry_->text->str(), font()); }
    static int iconSide();
    /// In the middle between the cell's sides, no closer to them than the margin. The tip stands beside it.
    void addCentredCaption(CGFloat y, CGFloat height, int margin);
    /// The icon at the top, the caption in the rest of that height.
    void addIconAboveCaption(CGFloat height, int margin);

  private:
    bool mayBeScrolled() const;
    void finishTap();

    JRef<BarEntry*> entry_;
    WeakRef<CellGroup> group_;
    bool isTouched_ = false;  // by a finger that hasn't chosen yet
};
