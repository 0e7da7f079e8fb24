// The real editor that sits over a text field or text area while that holds the keyboard: what both kinds
// have in common. FieldEditor and AreaEditor are the two.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/base/CGGeometry.h"
#include "platform/base/WeakRef.h"
#include "platform/controls/TextInput.h"

class CGContext;
class HostedWidget;
class QFocusEvent;
class QFont;
class QInputMethodEvent;
class QKeyEvent;
class QObject;
class QString;
class QWidget;
class UIColor;
class UIFont;
class UIGestureRecognizer;
class UIView;

class EditorHost : public Weakable {
  public:
    virtual ~EditorHost();
    EditorHost(const EditorHost&) = delete;
    EditorHost& operator=(const EditorHost&) = delete;

    virtual void setText(const std::string& text) = 0;
    /// The caret goes to the letters that were seen at that point of the view, before a tap that begins the
    /// edit as the view draws them itself.
    virtual void moveCaretTo(CGPoint point, bool beginsEdit) = 0;
    /// Font, colour and kind of the field may have changed.
    virtual void updateLook() = 0;
    void draw(CGContext& context);

    /// To the editor that has the keyboard, as if typed on it; false when there is none. Without one the tab
    /// key gives the keyboard to the first field that a finger gets at, or backwards to the last; a page goes
    /// on from what was used there.
    static bool typeText(const std::string& text);
    static bool pressKey(const std::string& name);
    /// The tab key has gone through all of a web page.
    static bool goOnFrom(const std::shared_ptr<UIView>& view, bool forward);
    /// As an input method shows what it will type.
    static void composeText(const std::string& text);
    /// An input method shows letters in the editor that aren't part of its text yet.
    static bool isComposing() { return active_ && !active_->composed_.empty(); }
    /// What is still composed counts as typed once the user turns to something else: a button may read the
    /// text, and after the edit nobody takes it. At a click into the text it would go along to that place.
    static void acceptComposed();
    /// That goes for web pages, too: this has to see first what an input method sends them. False for a word
    /// that has been typed already, or that is begun while something lies over the page.
    static bool noteComposingInPage(QObject& page, const QInputMethodEvent& event);
    /// See UITextInputMode.
    static UITextInputMode::Caret caretNow();
    static void goOnAt(const UITextInputMode::Caret& caret);

    // ---- For those who draw a text as it is edited.
    /// In pixels of the window.
    static QFont scaledFont(const UIFont& font);
    /// Qt would leave out the invisible mark that a text may begin with, and each place in it be one off.
    static QString lettersOf(const std::string& text);

  protected:
    explicit EditorHost(UIView& view);
    /// The editor takes the keyboard, and lies where that function says.
    void start(QWidget* editor, std::function<CGRect()> place);
    bool isActive() const { return active_ == this; }
    /// The user has touched the text: an on-screen keyboard that waits for that comes, also when he has put
    /// it away before.
    static void callKeyboard();
    /// False for a word that the text has already.
    bool noteComposing(const QInputMethodEvent& event);
    /// A click on a web page gives it the keyboard, which ends the edit.
    void noteFocusLost(const QFocusEvent& event);
    void setLook(const UIFont& font, const UIColor& color);
    /// Scrolls until the user sees this part of the view, wherever the page has been turned to.
    void reveal(const CGRect& part);
    /// Where the emoji begins that this key takes away from behind, if it takes one. Qt would leave the first
    /// of its characters, such as half a flag.
    std::optional<int> emojiBefore(const QKeyEvent& key) const;
    /// Offers the tab key to the delegate; true when the key has done its work.
    bool passTab(bool forward);
    static bool giveKeyboardTo(const std::shared_ptr<UIView>& view, bool forward);
    static bool showEntered();
    /// Where the cursor stands when a text takes the place of another one: in front of what was behind it.
    static int cursorAfterChange(const QString& before, int cursor, const QString& now);

    virtual bool delegateHandlesTab(bool forward) = 0;
    /// As on any desktop, what is typed next replaces the text of a line.
    virtual void selectLine() {}
    virtual CGRect textArea() const = 0;
    virtual QString shownText() const = 0;
    /// The letters before it.
    virtual int caret() const = 0;
    /// Those before the other end of what is selected; else the same.
    virtual int selectedFrom() const = 0;
    virtual void setCaret(int place, int selectedFrom) = 0;

    std::unique_ptr<HostedWidget> host_;
    std::string composed_;     // what an input method shows and the text doesn't hold yet
    bool isChanging_ = false;  // by the client, or the delegate is deciding on a change

  private:
    static bool enterFirst(bool forward);
    void openMenu(CGPoint point);

    UIView& view_;
    std::shared_ptr<UIGestureRecognizer> longTouch_;
    static EditorHost* active_;
    static bool isAccepting_;
};
