// The editor of a text area: lines that scroll.
#pragma once

#include "platform/controls/EditorHost.h"

class QTextEdit;
class UITextView;

class AreaEditor : public EditorHost {
  public:
    explicit AreaEditor(UITextView& area);

    void setText(const std::string& text) override;
    void moveCaretTo(CGPoint point, bool beginsEdit) override;
    void updateLook() override;

  private:
    class Page;
    void spaceLines();
    void fill(const QString& text);
    void revealCaret();
    bool delegateHandlesTab(bool forward) override;
    CGRect textArea() const override;
    QString shownText() const override;

    UITextView& area_;
    QTextEdit* page_;
};
