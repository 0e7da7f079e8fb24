// Lets the user type the value of a field with a button: Base is a DropDownControl. The subclass calls
// startTyping when its text is tapped, and asks paintsText before it paints text or prompt.
#pragma once

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/PageUse.h"
#include "html/view/form/FormControl.h"
#include "html/view/form/text/LineEditor.h"
#include "html/view/form/text/TabStop.h"

template <class Base>
class TypedDropDown : public Base, public TabStop {
  public:
    void setValue(const JRef<String*>& text) override {
        FormControl::setValue(text);
        editor_.show(this->value);
    }

    bool takesKeys() const override { return this->isUsable(); }
    void startTyping() override {
        if (isTyping() || !takesKeys() || !isInReach(*this)) return;
        this->takeFocus();
        // A script of the edit that has ended may have opened, removed or locked it.
        if (isTyping() || !this->livingPage() || !takesKeys()) return;
        this->scrollIntoSight();
        editor_.prepare(*this, editorFrame(), this->value);
        editor_.begin();
        this->redrawSelf();
    }

    /// The cursor goes to where the text is tapped: a tap on anything else leaves no edit open.
    int handlePenUpEvent(PenUpEvent& event) override {
        const PointExt point = this->pointOf(event);
        const int isTaken = Base::handlePenUpEvent(event);
        if (isTaken) editor_.moveCaretTo({CGFloat(point.x), CGFloat(point.y)});
        return isTaken;
    }

    /// Losing the focus ends an edit; getting it opens none.
    void setFocus(bool hasFocus) override {
        Base::setFocus(hasFocus);
        if (!hasFocus) finishTyping();
    }

    void removeFromSuperView() override {
        if (isTyping()) closeEditor();
        Base::removeFromSuperView();
    }

    int handleOtherEvent(EventObj& event) override {
        if (!isTyping()) return Base::handleOtherEvent(event);
        switch (event.typeId) {
            case EventTextChange:
                if (HtmlPage* page = this->getPage()) page->state<PageUse>().written = Moment();
                FormControl::setValue(static_cast<TextChangeEvent&>(event).text);
                return 1;
            case EventEditorFinish:
                closeEditor();
                setValue(newString(static_cast<EditorFinishEvent&>(event).text.value_or("")));
                return 1;
            case EventKeyboardShow:
                editor_.makeRoom(*this, static_cast<KeyboardShowEvent&>(event).height);
                return 1;
            default:
                return Base::handleOtherEvent(event);
        }
    }

  protected:
    using Base::Base;

    bool isTyping() const { return editor_.isOpen(); }
    bool paintsText() const { return !isTyping() || !isShownByEditor(this->value); }
    void finishTyping() { editor_.finish(); }
    void drawText(Graphics& graphics, const JRef<String*>& text, const RectExt& area, unsigned color) {
        editor_.draw(graphics, this->font, text, LineEditor::frameAround(area, this->lineHeight()), color,
                     AlignMiddle);
    }
    /// For the end of setSize.
    void placeEditor() { editor_.follow(*this, editorFrame()); }

  private:
    CGRect editorFrame() const { return LineEditor::frameAround(this->textArea(), this->lineHeight()); }

    void closeEditor() {
        editor_.close();
        Base::setFocus(false);
        if (HtmlPage* page = this->livingPage()) page->moveTo(0, this);
    }

    LineEditor editor_;
};
