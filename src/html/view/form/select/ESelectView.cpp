#include "html/view/form/select/ESelectView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "html/view/menus/PopupMenu.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"

ESelectView::ESelectView(Element* of) : OptionListControl(of) {
    setTarget(getAttribute(AttrTarget));
    for (int i = 0; i < getLength(); ++i) {
        if (optionAt(i)->defaultSelected && !optionAt(i)->disabled) defaultOption_ = optionAt(i);
    }
    if (!defaultOption_) return;
    mark(defaultOption_.get());
    defaultValue = defaultOption_->caption;
    if (isEmpty(value)) FormControl::setValue(defaultValue);
}

// ---- Value

void ESelectView::setValue(const JRef<String*>& text) {
    FormControl::setValue(text);
    editor_.show(value);
}

void ESelectView::setSelectedIndex(int index) {
    if (!optionAt(index)) return;
    mark(optionAt(index));
    setValue(selectedOption()->caption);
}

bool ESelectView::remove(int position) {
    if (!OptionListControl::remove(position)) return false;
    setSelectedIndex(getSelectedIndex());
    return true;
}

void ESelectView::setDefaultValue() {
    const bool isThere = defaultOption_ && defaultOption_->owner.get() == this;
    mark(isThere ? defaultOption_.get() : nullptr);
    setValue(defaultValue);
}

void ESelectView::setCacheValue(const JRef<String*>& cached) {
    if (!cached) return;
    for (int i = 0; i < getLength(); ++i) {
        if (optionAt(i)->caption->equals(cached)) return setSelectedIndex(i);
    }
    setValue(cached);
}

// ---- Look

SizeExt ESelectView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const SizeExt size = takeSize(styleWidth, styleHeight, availableWidth, paddedLineHeight());
    editor_.moveTo(editorFrame());
    return size;
}

void ESelectView::paintContent(Graphics& graphics, const RectExt& area) {
    if (editor_.isOpen()) return;
    const unsigned promptColor =
        attributes->getAttribute_Color(AttrPromptcolor, style.getPromptcolor(Palette::DisabledText));
    graphics.drawSingleLineString(font, isEmpty(value) ? getAttribute(AttrPrompt) : value, area,
                                  shownInk(isEmpty(value) ? promptColor : fontColor), AlignLeft, AlignMiddle);
}

void ESelectView::prepareMenu(PopupMenu& menu, RectExt&) {
    const JRef<SkinInfo*> ofMenus = SkinStyle::find(*this, SkinPopMenu);
    const bool hasColor = ofMenus && ofMenus->style.getCSSBorderColor(0);
    menu.titleBorderColor = hasColor ? ofMenus->style.get("border-color") : newString("rgb(170,170,170)");
    menu.bodyStyle = "background-color:" + menu.titleBorderColor->str() + ";margin:0;padding:0;border-size:0";
}

// ---- Touches and typing

int ESelectView::partAt(PointExt point) {
    if (!isUsable()) return DeadPart;
    const RectExt button = buttonArea();
    const bool isText =
        button.width > 0 ? !button.contains(point.x, point.y) : textArea().contains(point.x, point.y);
    return isText ? TextPart : WholeView;
}

CGRect ESelectView::editorFrame() const {
    return LineEditor::frameAround(textArea(), lineHeight());
}

void ESelectView::onTap(int part) {
    if (part != TextPart) return showMenu();
    if (editor_.isOpen()) return;
    editor_.prepare(*this, editorFrame(), value);
    editor_.begin();
    redrawSelf(false);
}

void ESelectView::setFocus(bool hasFocus) {
    View::setFocus(hasFocus);
    if (!hasFocus) editor_.finish();
}

void ESelectView::removeFromSuperView() {
    if (editor_.isOpen()) leaveEditing();
    View::removeFromSuperView();
}

void ESelectView::leaveEditing() {
    editor_.close();
    View::setFocus(false);
    if (HtmlPage* page = livingPage()) page->moveTo(0, this);
}

int ESelectView::handleOtherEvent(EventObj& event) {
    switch (event.typeId) {
        case EventTextChange:
            if (editor_.isOpen()) FormControl::setValue(static_cast<TextChangeEvent&>(event).text);
            return 1;
        case EventEditorFinish:
            leaveEditing();
            setValue(newString(static_cast<EditorFinishEvent&>(event).text.value_or("")));
            return 1;
        case EventKeyboardShow:
            ensureShow(static_cast<KeyboardShowEvent&>(event).height);
            return 1;
        default:
            return OptionListControl::handleOtherEvent(event);
    }
}
