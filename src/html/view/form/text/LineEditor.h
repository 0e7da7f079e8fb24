// The real text field that stands over a control while the user types into it. What is typed, the keyboard
// and the end of the edit reach the control as events.
#pragma once

#include <memory>

#include "html/view/form/text/TextFieldDelegate.h"
#include "os/base/String.h"
#include "os/graphics/Geometry.h"
#include "platform/controls/AreaText.h"

class Font;
class Graphics;
class View;

/// What is typed stands in the open editor alone. Until there is something, the control's prompt is seen
/// through it.
inline bool isShownByEditor(const JRef<String*>& typed) {
    return !isEmpty(typed) || UITextInputMode::isComposing();
}

class LineEditor {
  public:
    LineEditor() = default;
    ~LineEditor() { close(); }
    LineEditor(const LineEditor&) = delete;

    /// At least one line high, around the middle of where the control paints its text.
    static CGRect frameAround(const RectExt& text, int lineHeight);
    /// The text at rest: the letters stay where they are as an edit begins. What is too long is cut.
    void draw(Graphics& graphics, const JRef<Font*>& font, const JRef<String*>& text, const CGRect& frame,
              unsigned color, int vertical);
    /// Puts a field with the text into the control's native view, in the control's font and colour. The
    /// caller sets what else it needs and then calls begin.
    UITextField& prepare(View& control, const CGRect& frame, const JRef<String*>& text);
    /// Takes the keyboard. False, and closed again, when the control isn't on the screen.
    bool begin();
    /// For the keyboard, and what else is to be seen above it. A list around the control scrolls first: the
    /// page moves only as far as the keyboard still covers the control.
    void makeRoom(View& control, int height);
    /// Ends the edit as the user would: the control hears of it.
    void finish();
    /// Takes the field away without a word to the control.
    void close();

    bool isOpen() const { return field_ != nullptr; }
    /// These do nothing while no edit is open.
    void show(const JRef<String*>& text);
    /// The control has been laid out, perhaps because a script has changed its style.
    void follow(const View& control, const CGRect& frame);
    /// To a point of the control.
    void moveCaretTo(CGPoint point);
    /// Limits what can be typed. It lives as long as the control, whose handlers run inside its calls.
    TextFieldDelegate& delegate() { return delegate_; }

  private:
    TextFieldDelegate delegate_;
    std::shared_ptr<UITextField> field_;
    AreaText atRest_{true};
};
