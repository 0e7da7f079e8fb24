#include "html/view/form/text/InputTextView.h"

#include "event/ViewEvents.h"
#include "markup/AttributeSet.h"
#include "markup/ControlType.h"
#include "os/base/Integer.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"

namespace {

constexpr int IconDp = 32;
constexpr int IconGapDp = 4;
constexpr int WidthForClearButton = 100;  // pixels of text; a narrower line has no room for one

UIReturnKeyType returnKeyOf(const String& name) {
    if (name == "go") return UIReturnKeyType::Go;
    if (name == "search") return UIReturnKeyType::Search;
    if (name == "next") return UIReturnKeyType::Next;
    return name == "send" ? UIReturnKeyType::Send : UIReturnKeyType::Done;
}

}  // namespace

InputTextView::InputTextView(Element* of)
    : TextControl(of),
      maxLength_(Utils::parseToInt(getAttribute(AttrMaxlength), TextFieldDelegate::DefaultMaxLength)),
      leftIcon_(getJImage(getAttribute(AttrLicon)->c_str(), false)),
      rightIcon_(getJImage(getAttribute(AttrRicon)->c_str(), false)) {
    cutToMaxLength();
}

InputTextView::~InputTextView() = default;

// ---- Attributes

JRef<String*> InputTextView::getCtrlName() {
    return getAttribute(AttrType);
}

bool InputTextView::isPassword() const {
    return controlTypeOf(getTagType(), *attributes)->equals("password");
}

int InputTextView::getSize() const {
    const int letter = std::max(1, ResMng::getFont(0, 14)->measureTextWidth(u"A", 0, 1));
    const int screen = static_cast<int>(Global::getGlobal()->getCurrentScreenSize().width);
    return attributes->getAttribute_Int(AttrSize, screen / letter);
}

void InputTextView::setSize(const JRef<String*>& characters) {
    if (Utils::IsNumber(characters, true)) attributes->setAttribute(AttrSize, characters);
}

void InputTextView::setMaxLength(const JRef<String*>& characters) {
    maxLength_ = Integer::parseInt(*characters);
    editor_.delegate().setMaxLength(maxLength_);
    cutToMaxLength();
}

void InputTextView::cutToMaxLength() {
    if (maxLength_ > 0 && TextFieldDelegate::characterCount(value->str()) > maxLength_)
        setValue(newString(TextFieldDelegate::cutTo(value->str(), maxLength_)));
}

bool InputTextView::asksForNumberKeys() const {
    return getAttribute(AttrSiptype)->equalsIgnoreCase("num");
}

JRef<String*> InputTextView::getSiptype() const {
    return newString(asksForNumberKeys() ? "数字键盘！" : "默认键盘！");
}

InputLimit InputTextView::inputLimit() const {
    const JRef<String*> limit = getAttribute(AttrInputlimit);
    if (limit->equalsIgnoreCase("digit")) return InputLimitDigit;
    return limit->equalsIgnoreCase("num") ? InputLimitNum : InputLimitNone;
}

JRef<String*> InputTextView::getInputlimit() const {
    return inputLimit() == InputLimitNone ? String::nullString()
                                          : getAttribute(AttrInputlimit)->toLowerCase();
}

// ---- Size and painting

SizeExt InputTextView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const SizeExt size =
        takeSize(styleWidth, styleHeight, availableWidth, lineHeight() + paddingTop + paddingBottom);
    editor_.follow(*this, editorFrame());
    return size;
}

InputTextView::Places InputTextView::places() const {
    const int icon = Utils::getPixelByDp(IconDp), gap = Utils::getPixelByDp(IconGapDp);
    const int left = leftIcon_ ? icon : 0, right = rightIcon_ ? icon : 0, top = (rect.height - icon) / 2;
    RectExt text = innerArea({0, 0, rect.width, rect.height});
    const int before = left ? left + gap : 0, behind = right ? right + gap : 0;
    text.x += before;
    text.width = std::max(0, text.width - before - behind);
    return {{paddingLeft, top, left, icon}, text, {rect.width - paddingRight - right, top, right, icon}};
}

JRef<String*> InputTextView::shownText() const {
    if (showsPrompt()) return getPrompt();
    if (!isPassword()) return value;
    const std::string point = ResMng::getResVal(std::string("common.pointstring"));
    std::string masked;
    for (int i = TextFieldDelegate::characterCount(value->str()); i > 0; --i) masked += point;
    return newString(masked);
}

void InputTextView::paint(Graphics* graphics, const RectExt& area) {
    const Places at = places();
    beginBackground(*graphics, area);
    if (paintsText()) {
        editor_.draw(*graphics, font, shownText(), editorFrame(), shownTextColor(),
                     style.getVerticalAlign(AlignMiddle));
    }
    if (leftIcon_) graphics->drawImage(leftIcon_, at.leftIcon);
    if (rightIcon_) graphics->drawImage(rightIcon_, at.rightIcon);
    finishBackground(*graphics, area);
}

// ---- Touches

int InputTextView::partAt(PointExt point) {
    const Places at = places();
    if (point.x < at.leftIcon.x + at.leftIcon.width && leftIcon_)
        return point.x > at.leftIcon.x ? LeftIcon : DeadPart;
    if (point.x < at.rightIcon.x || !rightIcon_) return Text;
    return point.x < at.rightIcon.x + at.rightIcon.width ? RightIcon : DeadPart;
}

void InputTextView::onTap(int part) {
    const JRef<View*> kept = this;  // that script may remove the field, or set its links
    if (part == LeftIcon || part == RightIcon) tellChange();
    if (part == LeftIcon) openLink(getAttribute(AttrLiconhref), getAttribute(AttrLicontarget));
    if (part == RightIcon) openLink(getAttribute(AttrRiconhref), getAttribute(AttrRicontarget));
}

// ---- Editing

CGRect InputTextView::editorFrame() const {
    return LineEditor::frameAround(places().text, lineHeight());
}

UIKeyboardType InputTextView::keyboardType() const {
    if (inputLimit() == InputLimitDigit) return UIKeyboardType::NumberPad;
    const bool wantsNumbers =
        asksForNumberKeys() || inputLimit() == InputLimitNum || validation.asksForNumbers();
    return wantsNumbers ? UIKeyboardType::NumbersAndPunctuation : UIKeyboardType::Default;
}

bool InputTextView::openEditor() {
    const CGRect frame = editorFrame();
    UITextField& field = editor_.prepare(*this, frame, value);
    field.setSecureTextEntry(isPassword());
    field.setKeyboardType(keyboardType());
    field.setReturnKeyType(returnKeyOf(*getAttribute(AttrReturnkeytype)));
    if (frame.size.width > WidthForClearButton) field.setClearButtonMode(UITextFieldViewMode::WhileEditing);
    editor_.delegate().setTextType(inputLimit());
    limitEditor();
    return editor_.begin();
}

void InputTextView::showInEditor(const JRef<String*>& text) {
    editor_.show(text);
    limitEditor();
}

/// A script may have put more there: who only looks into the field takes nothing off.
void InputTextView::limitEditor() {
    const int length = TextFieldDelegate::characterCount(value->str());
    editor_.delegate().setMaxLength(maxLength_ > 0 ? std::max(maxLength_, length) : maxLength_);
}

void InputTextView::onTyped() {
    limitEditor();  // what has been taken off doesn't come back
    realValue_ = value;
    runLink(AttrOntextchanged);
}

void InputTextView::makeRoomForKeyboard(int height) {
    editor_.makeRoom(*this, height);
}

int InputTextView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventKeyBoardReturn) return TextControl::handleOtherEvent(event);
    openLink(getAttribute(AttrReturnkeyhref), getAttribute(AttrReturnkeytarget),
             getAttribute(AttrReturnkeyurltype));
    return 1;
}
