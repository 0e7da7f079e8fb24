#include "html/view/form/text/TextControl.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/PageUse.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "platform/loop/RunLoop.h"
#include "view/window/WinManagerModule.h"

TextControl::TextControl(Element* of)
    : FormControl(of),
      validation(getAttribute(AttrValidate), of),
      promptColor_(attributes->getAttribute_Color(AttrPromptcolor, Palette::DisabledText)) {}

// ---- Value and attributes

void TextControl::setValue(const JRef<String*>& text) {
    const bool isTold = isEditing() && value->equals(valueBeforeEdit_);
    FormControl::setValue(text);
    if (isTold) valueBeforeEdit_ = value;  // what a script writes is no change of the user's
    if (isEditing()) showInEditor(value);
}

void TextControl::setDefaultValue(const JRef<String*>& text) {
    defaultValue = text;
    setDefaultValue();
}

void TextControl::onValueRefused() {
    setShowFocus();
    FormControl::onValueRefused();
}

JRef<String*> TextControl::getPrompt() const {
    return getAttribute(AttrPrompt);
}

void TextControl::setPrompt(const JRef<String*>& prompt) {
    attributes->setAttribute(AttrPrompt, prompt);
    redrawSelf();
}

JRef<String*> TextControl::getPromptColor() const {
    return getAttribute(AttrPromptcolor);
}

void TextControl::setPromptColor(const JRef<String*>& color) {
    const unsigned parsed = Utils::parseColorStr(color, MAKE_RGB(0, 0, 0, 255));
    if (!parsed) return;
    promptColor_ = parsed;
    attributes->setAttribute(AttrPromptcolor, color);
    redrawSelf();
}

bool TextControl::isHideborder() const {
    return attributes->getAttribute_Bool(AttrHideborder, false);
}

void TextControl::setHideborder(bool isHidden) {
    setFlagAttribute(AttrHideborder, isHidden);
    redrawSelf();
}

// ---- Painting

void TextControl::loadImages() {
    backgroundImage = getCSSBGImage();
}

void TextControl::beginBackground(Graphics& graphics, const RectExt& area) {
    beginFace(graphics, area, shownFill(backgroundColor));
    if (backgroundImage) graphics.drawImage(backgroundImage, area);
}

void TextControl::finishBackground(Graphics& graphics, const RectExt& area) {
    finishFace(graphics, area, isHideborder() ? 0 : shownBorder());
}

RectExt TextControl::innerArea(const RectExt& area) const {
    RectExt inner = padded(area);
    inner.zoom(-borderSize);
    return inner;
}

unsigned TextControl::shownTextColor() const {
    if (!showsPrompt()) return shownInk(fontColor);
    return shownInk(style.getPromptcolor(promptColor_));
}

// ---- Editing

bool TextControl::isNeedShowFocus() {
    return getAttribute(AttrFocus)->equals("true");
}

void TextControl::setShowFocus() {
    if (isEditing() || !isUsable() || !isInReach(*this) || !livingPage()) return;
    const JRef<View*> kept = this;
    takeFocus();
    // A script of the edit that has ended may have opened, removed or locked it.
    if (isEditing() || !getPage() || !isUsable() || !needSysView()) return;
    valueBeforeEdit_ = value;
    if (!isPressed()) scrollIntoSight();  // under a finger nothing moves
    opensWhenShown_ = !openEditor();
    redrawSelf();
    WinManagerModule* const windows = WinManagerModule::instance();
    if (isEditing() && windows && windows->isAlertShown()) windows->interruptTyping();
}

void TextControl::tellChange() {
    if (!isEditing() || value->equals(valueBeforeEdit_)) return;
    const JRef<View*> kept = this;
    valueBeforeEdit_ = value;
    runLink(AttrOnchange);
}

int TextControl::handlePenUpEvent(PenUpEvent& event) {
    const JRef<View*> kept = this;
    if (isPressed(WholeView)) openAt(event);
    return View::handlePenUpEvent(event);
}

void TextControl::openAt(const PenEvent& touch) {
    const PointExt point = pointOf(touch);
    // An open text area hears of taps itself, and has only a narrow rim.
    if (partAt(point) != WholeView || (isEditing() && getTagType() == TagTextarea)) return;
    if (!isEditing()) setShowFocus();
    if (isEditing()) moveCaretTo({CGFloat(point.x), CGFloat(point.y)});
}

int TextControl::handleDrawEvent(DrawEvent& event) {
    if (std::exchange(opensWhenShown_, false) && focus) {
        RunLoop::main().callAfter(0, this, [this] {
            const JRef<View*> kept = this;
            setShowFocus();
            opensWhenShown_ = false;
        });
    }
    return FormControl::handleDrawEvent(event);
}

void TextControl::setFocus(bool hasFocus) {
    View::setFocus(hasFocus);
    if (!hasFocus && isEditing()) finishEditor();
}

void TextControl::removeFromSuperView() {
    if (isEditing()) {
        leaveEditing();
        // Not now: the page is being laid out.
        if (!value->equals(valueBeforeEdit_))
            RunLoop::main().callAfter(0, this, [this] { runLink(AttrOnchange); });
    }
    View::removeFromSuperView();
}

void TextControl::leaveEditing() {
    closeEditor();
    View::setFocus(false);
    if (HtmlPage* page = livingPage()) page->moveTo(0, this);
}

/// It goes with what is around it: a script that ran now might remove what is just being laid out.
bool TextControl::isLeavingWindow() const {
    return sysView && !sysView->window();
}

void TextControl::handleEditorFinishEvent(EditorFinishEvent& event) {
    const JRef<View*> kept = this;
    const JRef<String*> text = newString(event.text.value_or(""));
    const bool hasChanged = !text->equals(valueBeforeEdit_);
    const bool isTold = text->equals(value);  // not what an input method still showed
    const bool isLeaving = isLeavingWindow();
    leaveEditing();
    setValue(text);
    const auto tell = [this, isTold, hasChanged] {
        const JRef<View*> kept = this;
        if (!isTold) onTyped();
        if (hasChanged) runLink(AttrOnchange);
    };
    isLeaving ? void(RunLoop::main().callAfter(0, this, tell)) : tell();
}

int TextControl::keyboardOffset() const {
    const JRef<AttributeLength*> offset = attributes->getAttribute_Length(AttrSipup);
    if (!offset) return 0;
    if (!offset->percent) return offset->value;
    const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer();
    return container ? container->rect.height * offset->value / 100 : 0;
}

int TextControl::handleOtherEvent(EventObj& event) {
    if (!isEditing()) return 0;
    switch (event.typeId) {
        case EventTextChange:
            if (isLeavingWindow()) return 0;  // the end of the edit, which follows at once, tells it later
            value = static_cast<TextChangeEvent&>(event).text;
            if (HtmlPage* page = getPage()) page->state<PageUse>().written = Moment();
            attributes->setAttribute(AttrValue, value);
            redrawSelf();  // the prompt comes or goes
            onTyped();
            return 1;
        case EventEditorFinish:
            handleEditorFinishEvent(static_cast<EditorFinishEvent&>(event));
            return 1;
        case EventKeyboardShow:
            makeRoomForKeyboard(static_cast<KeyboardShowEvent&>(event).height + keyboardOffset());
            return 1;
        default:
            return 0;
    }
}
