#include "html/view/form/InputTextView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/view/form/TextFieldDelegate.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/views/CALayer.h"

namespace {

constexpr unsigned FieldColour = 0xFFFFFFFF;
constexpr unsigned ValueColour = 0xFF333333;
constexpr unsigned QuietColour = 0xFFAAAAAA;  // of borders and prompts, and of all of a disabled line
constexpr unsigned DisabledColour = 0xFFDDDDDD;
constexpr int TextSizeDp = 20;
constexpr int GapDp = 4;

int limitOf(const JRef<String*>& name) {
    if (name->equalsIgnoreCase("digit")) return InputLimitDigit;
    return name->equalsIgnoreCase("num") ? InputLimitNum : InputLimitNone;
}

}  // namespace

InputTextView::InputTextView(Element* of) : View(of) {
    wndStyle = WndStyleFocusable;
    parseBaseAttribute();
    type_ = getAttribute(AttrType);
    prompt_ = getAttribute(AttrPrompt);
    inputLimit_ = limitOf(getAttribute(AttrInputlimit));
    maxLength_ = Utils::parseToInt(getAttribute(AttrMaxlength), TextFieldDelegate::DefaultMaxLength);
    value = getAttribute(AttrValue);
    defaultValue = value;
}

InputTextView::~InputTextView() {
    endEditing();
}

void InputTextView::loadSkinStyle() {
    copySkinStyle(SkinText);
}

void InputTextView::setParent(View* newParent) {
    View::setParent(newParent);
    onCssChangedNoRedraw();
}

void InputTextView::onCssChangedNoRedraw() {
    getPadding();
    backgroundColor = style.getBackgroundColor(FieldColour);
    fontColor = style.getFontcolor(ValueColour);
    borderRadius = style.getBorderRadius(4, true);
}

SizeExt InputTextView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    font =
        ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(TextSizeDp, false));
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : font->getHeight() + paddingTop + paddingBottom;
    return {rect.width, rect.height};
}

void InputTextView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    const unsigned border = style.getCSSBorderColor(QuietColour);
    sysView->layer()->setBorderWidth(style.getBorderSize(1, false));
    sysView->layer()->setBorderColor(toUIColor(focus ? style.getFocusCSSBorderColor(border) : border));
    sysView->layer()->setCornerRadius(borderRadius);
    sysView->layer()->setMasksToBounds(true);
}

void InputTextView::removeFromSuperView() {
    endEditing();
    View::removeFromSuperView();
}

void InputTextView::setValue(const JRef<String*>& text) {
    value = text ? text : new String();
    if (attributes) attributes->setAttribute(AttrValue, value);
    if (field_) field_->setText(value->str());
    redrawSelf(false);
}

void InputTextView::setDefaultValue() {
    setValue(defaultValue);
}

bool InputTextView::isNeedShowFocus() {
    return getAttribute(AttrFocus)->equals("true");
}

// ---- Painting

RectExt InputTextView::textArea(const RectExt& area) const {
    const int side = Utils::getPixelByDp(GapDp);
    RectExt text = {area.x + paddingLeft + side, area.y + paddingTop,
                    area.width - paddingLeft - paddingRight - 2 * side,
                    area.height - paddingTop - paddingBottom};
    if (text.height < font->getHeight()) {
        // The page made the line lower than its paddings allow.
        text.y = area.y;
        text.height = area.height;
    }
    return text;
}

void InputTextView::paint(Graphics* graphics, const RectExt& area) {
    const bool isQuiet = (disabled || readonly) && !persistNormal;
    graphics->fillRectangle(isQuiet ? DisabledColour : backgroundColor, area);
    if (field_) return;  // which shows the text
    const bool showsPrompt = isEmpty(value);
    std::string text = showsPrompt ? prompt_->str() : value->str();
    if (isPassword() && !showsPrompt) {
        const std::string point = ResMng::getResVal(std::string("common.pointstring"));
        text.clear();
        for (int i = value->NSLength(); i > 0; --i) text += point;
    }
    const unsigned colour = isQuiet || showsPrompt ? style.getPromptcolor(QuietColour) : fontColor;
    graphics->drawSingleLineString(font, newString(text), textArea(area), colour, AlignLeft, AlignMiddle);
}

// ---- Editing

void InputTextView::startEditing() {
    if (field_ || !getVisible() || readonly || disabled || !needSysView()) return;
    field_ = std::make_shared<UITextField>(textArea({0, 0, rect.width, rect.height}).GetCGRect());
    field_->setFont(font->getSysFont());
    field_->setTextColor(toUIColor(fontColor));
    field_->setSecureTextEntry(isPassword());
    field_->setText(value->str());
    const bool wantsNumbers = getAttribute(AttrSiptype)->equalsIgnoreCase("num");
    if (inputLimit_ == InputLimitDigit)
        field_->setKeyboardType(UIKeyboardType::NumberPad);
    else if (wantsNumbers || inputLimit_ == InputLimitNum)
        field_->setKeyboardType(UIKeyboardType::NumbersAndPunctuation);
    delegate_ = std::make_shared<TextFieldDelegate>();
    delegate_->setModuleview(WeakRef<Module>(this));
    delegate_->setTextType(inputLimit_);
    delegate_->setMaxLength(maxLength_);
    field_->setDelegate(WeakRef<UITextFieldDelegate>(delegate_.get()));
    sysView->addSubview(field_);
    field_->becomeFirstResponder();
    focus = true;
    redrawSelf(false);
}

void InputTextView::endEditing() {
    if (delegate_) delegate_->setModuleview(nullptr);
    if (field_) field_->removeFromSuperview();
    field_ = nullptr;
    delegate_ = nullptr;
}

void InputTextView::setFocus(bool hasFocus) {
    View::setFocus(hasFocus);
    if (!hasFocus && field_) field_->resignFirstResponder();
}

int InputTextView::handlePenDownEvent(PenDownEvent&) {
    startEditing();
    return 1;
}

int InputTextView::handleOtherEvent(EventObj& event) {
    switch (event.typeId) {
        case EventTextChange:
            value = static_cast<TextChangeEvent&>(event).text;
            attributes->setAttribute(AttrValue, value);
            return 0;
        case EventEditorFinish: {
            const auto& text = static_cast<EditorFinishEvent&>(event).text;
            endEditing();
            focus = false;
            setValue(newString(text.value_or("")));
            if (HtmlPage* page = getPage()) page->moveTo(0, this);
            return 1;
        }
        case EventKeyboardShow:
            ensureShow(static_cast<KeyboardShowEvent&>(event).height);
            return 0;
        default:
            return 0;
    }
}
