// The editor of a text area: lines that scroll.
#pragma once

#include "platform/controls/EditorHost.h"

class UITextView;

class AreaEditor : public EditorHost {
  public:
    explicit AreaEditor(UITextView& area);

    void setText(const std::string& text) override;
    void moveCaretTo(CGPoint point, bool beginsEdit) override;
    void updateLook() override;
    /// The area scrolls as the finger says, of which the editor hears nothing, and the editor as the user
    /// types: each follows the other.
    void scrollTo(CGFloat offset);
    void tellLength();

  private:
    class Page;
    void setLineWidth();
    void spaceLines();
    void fill(const QString& text);
    void revealCaret();
    bool delegateHandlesTab(bool forward) override;
    CGRect textArea() const override;
    int caret() const override;
    int selectedFrom() const override;
    void setCaret(int place, int selectedFrom) override;
    QString shownText() const override;

    UITextView& area_;
    Page* page_;
};
