// The sheet element: a small grid of texts that scrolls. One cell is selected; a tap on that one edits it in
// place, and a tap on another one keeps what was typed and selects that. So does the tab key, which edits on
// beside it; Escape drops what was typed.
#pragma once

#include "html/view/charts/SheetGrid.h"
#include "html/view/core/View.h"
#include "platform/controls/UITextView.h"

class SheetView : public View, public UITextViewDelegate {
  public:
    explicit SheetView(Element* source);
    ~SheetView() override;

    const SheetGrid& grid() const { return grid_; }
    SheetCell selected() const { return selected_; }

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getPreferredSpan(int axis) override;
    void createSysView() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    /// Acts when the finger lifts, so that scrolling selects nothing.
    int handlePenUpEvent(PenUpEvent& event) override;
    int partAt(PointExt) override { return WholeView; }
    void onPressChanged() override {}
    /// Whatever else is used then, or a tab that takes this one's place, ends the edit.
    void setFocus(bool hasFocus) override;
    /// The text of a CallbackEvent goes into the selected cell.
    int handleOtherEvent(EventObj& event) override;

  private:
    void setSelectedText(const JRef<String*>& text);
    void openEditor();
    void closeEditor(bool keepsText = true);
    bool textViewHandlesTab(UITextView& editor, bool forward) override;
    void scrollTo(PointExt offset);
    void scrollToSelection();

    SheetGrid grid_;
    SheetCell selected_;
    std::shared_ptr<UITextView> editor_;  // while a cell is edited
};
