// The editor of a text field: one line.
#pragma once

#include "platform/controls/EditorHost.h"

class QLineEdit;
class UITextField;

class FieldEditor : public EditorHost {
  public:
    explicit FieldEditor(UITextField& field);

    void setText(const std::string& text) override;
    void moveCaretTo(CGPoint point, bool beginsEdit) override;
    void updateLook() override;

  private:
    class Guard;  // asks before the field changes
    class Line;
    std::shared_ptr<void> keepLine();
    void redraw();
    void fill(const QString& text);
    void repeatChange(const QString& before);
    CGRect place() const;
    void enterNext(bool forward);
    bool delegateHandlesTab(bool forward) override;
    void selectLine() override;
    CGRect textArea() const override;
    QString shownText() const override;
    int caret() const override;
    int selectedFrom() const override;
    void setCaret(int place, int selectedFrom) override;

    UITextField& field_;
    QLineEdit* line_;
    Guard* guard_;
};
