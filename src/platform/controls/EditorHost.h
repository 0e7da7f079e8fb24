// The real editor that sits over a text field or text area while it holds the keyboard.
#pragma once

#include <memory>
#include <string>

#include "platform/base/CGGeometry.h"
#include "platform/base/WeakRef.h"
#include "platform/controls/TextInput.h"

class CGContext;
class HostedWidget;
class QInputMethodEvent;
class QLineEdit;
class QTextEdit;
class UITextField;
class UITextView;
class UIView;

class EditorHost : public Weakable {
  public:
    explicit EditorHost(UITextField& field);
    explicit EditorHost(UITextView& area);
    ~EditorHost();

    void setText(const std::string& text);
    void setSelectedRange(NSRange range);
    /// For a tap that begins the edit: the caret goes to the letters that were seen at that point of the
    /// view.
    void moveCaretTo(CGPoint point);
    /// Font, colour and kind of the field may have changed.
    void updateLook();
    void draw(CGContext& context);

    /// To the editor that has the keyboard, as if typed on it; false when there is none. Without one the tab
    /// key gives the keyboard to the first field that a finger gets at, or backwards to the last.
    static bool typeText(const std::string& text);
    static bool pressKey(const std::string& name);
    /// An input method shows letters in the editor that aren't part of its text yet.
    static bool isComposing() { return active_ && active_->isComposing_; }

  private:
    class Guard;  // asks before a field changes
    class Line;   // the editor of a field
    class Page;   // that of an area
    /// Offers the tab key to the delegate of the editor that has the keyboard.
    static bool passTab(bool forward);
    static bool enterFirst(bool forward);
    void noteComposing(const QInputMethodEvent& event);
    static bool giveKeyboardTo(const std::shared_ptr<UIView>& view);
    static void selectLine();
    void start();
    void spaceLines();
    /// The user types: the caret comes back into sight, wherever the page has been scrolled or turned to.
    void revealCaret();
    UITextField* field_ = nullptr;
    UITextView* area_ = nullptr;
    QLineEdit* line_ = nullptr;
    QTextEdit* page_ = nullptr;
    std::unique_ptr<HostedWidget> host_;
    bool asking_ = false;  // the delegate is deciding on a change
    bool isComposing_ = false;
    static EditorHost* active_;
};
