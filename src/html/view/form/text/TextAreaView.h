// Several lines of text. All areas are edited in one editor, which is lent to one of them at a time; an area
// that can't be edited shows its text in a viewer that scrolls.
#pragma once

#include "html/view/form/text/TextControl.h"
#include "html/view/form/text/TextViewDelegate.h"
#include "platform/controls/AreaText.h"

class TextAreaView : public TextControl {
  public:
    explicit TextAreaView(Element* element);
    ~TextAreaView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void paint(Graphics* graphics, const RectExt& area) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;

    // For the page's scripts.
    int getRows() const { return rows_; }
    void setRows(int rows);
    /// Kept for scripts; neither size nor painting ask for it.
    int getCols() const;
    void setCols(int columns);

  protected:
    bool isEditing() const override { return editor_ != nullptr; }
    bool openEditor() override;
    void finishEditor() override;
    void closeEditor() override;
    void showInEditor(const JRef<String*>& text) override;
    void moveCaretTo(CGPoint point) override;
    void makeRoomForKeyboard(int height) override;

  private:
    RectExt textArea() const;
    /// Such that the text of editor and viewer stands where the painted one does.
    CGRect editorFrame() const;
    void placeEditor();
    void updateViewer();
    /// The lower edge of the page's title and header on the screen.
    CGFloat topBarsBottom() const;
    void stayBelowTopBars();

    int rows_;
    AreaText text_;          // at rest
    int keyboardShift_ = 0;  // pixels by which the area has been shortened, to stay below the top bars
    TextViewDelegate delegate_;
    std::shared_ptr<UITextView> editor_;  // while it is lent to this area
    std::shared_ptr<UITextView> viewer_;
};
