#include "html/view/form/date/PickerControl.h"

#include "event/PickerEvents.h"
#include "html/js/engine/ScriptErrors.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Dates.h"
#include "os/utils/Sizes.h"
#include "platform/loop/NSDate.h"
#include "view/window/AppActions.h"

namespace {
constexpr int SmallestLetters = 8, SmallestPrompt = 12;  // points

/// In smaller letters where there is little room: without its last digit a date would be another one.
JRef<Font*> fittingFont(const JRef<Font*>& font, const JRef<String*>& text, int room, int smallest) {
    JRef<Font*> fitting = font;
    while (fitting->drawnWidth(utf16(text)) > room) {
        if (fitting->size <= smallest) return font;
        fitting = ResMng::getFont(font->flags, fitting->size - 1);
    }
    return fitting;
}
}  // namespace

PickerControl::PickerControl(Element* of, const char* kind, const char* icon, const JRef<String*>& format)
    : DropDownControl(of, icon), format(format), kind_(kind) {
    FormControl::setValue(Utils::convertDateTimeFormat(value->trim(), format, newString(kind)));
    keptValue = defaultValue = value;
}

PickerControl::~PickerControl() = default;

// ---- Value

JRef<String*> PickerControl::now(const std::string& pattern) {
    return newString(NSDateFormatter(pattern).stringFromDate(NSDate::date()));
}

std::string PickerControl::becomesPresent() const {
    return std::string(kind_) + " becomes the present one: it isn't written as " + format->str();
}

void PickerControl::setValue(const JRef<String*>& text) {
    const JRef<String*> kind = newString(kind_);
    JRef<String*> formatted = Utils::convertDateTimeFormat(text ? text->trim() : nullptr, format, kind);
    if (!isEmpty(formatted) && !isValid(formatted)) {
        noteScriptFault("This " + becomesPresent());
        keptValue = present();
        formatted = Utils::convertDateTimeFormat(keptValue, format, kind);
    }
    FormControl::setValue(formatted);
}

bool PickerControl::isValidateViewSuccess() {
    return !getAttribute(AttrValidate)->equalsIgnoreCase("required") || !isEmpty(getValue());
}

// ---- Look

bool PickerControl::hasClearButton() const {
    return getAttribute(AttrIsshowclear)->equalsIgnoreCase("true");
}

void PickerControl::loadImages() {
    DropDownControl::loadImages();
    if (!hasClearButton()) return;
    clearImage_ = getJImageFromBundle("clearbtn.png");
    pressedClearImage_ = getJImageFromBundle("clearbtn_selected.png");
}

int PickerControl::getPreferredSpan(int axis) {
    const int buttons = Utils::getPixelByDp(ButtonDp + (hasClearButton() ? ClearSignDp + ClearGapDp : 0));
    return axis == 0 ? widthOfText(newString(sampleText())) + buttons + paddingLeft + paddingRight : 0;
}

SizeExt PickerControl::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    return takeSize(styleWidth, styleHeight, std::min(getPreferredSpan(0), availableWidth),
                    std::max(Utils::getPixelByDp(ButtonDp), paddedLineHeight()));
}

RectExt PickerControl::clearButtonArea() const {
    return hasClearButton() && !isEmpty(value) ? clearSignArea() : RectExt();
}

void PickerControl::paintContent(Graphics& graphics, const RectExt& textArea) {
    RectExt text = textArea;
    text.width += 2 * borderSize;  // the field's own width has none to spare for the border
    if (isEmpty(value)) {
        const JRef<String*> prompt = getAttribute(AttrPrompt);
        graphics.drawSingleLineString(fittingFont(font, prompt, text.width, SmallestPrompt), prompt, text,
                                      shownInk(style.getPromptcolor(Palette::DisabledText)), AlignLeft,
                                      AlignMiddle);
        return;
    }
    if (const RectExt clear = clearButtonArea(); clear.width > 0) {
        graphics.drawImage(isPressed(ClearPart) ? pressedClearImage_ : clearImage_, clear);
        text.width = clear.x - text.x;
    }
    graphics.drawSingleLineString(fittingFont(font, value, text.width, SmallestLetters), value, text,
                                  shownInk(fontColor), style.getTextAlign(AlignLeft), AlignMiddle);
}

// ---- Picking

int PickerControl::partAt(PointExt point) {
    if (!isUsable()) return DeadPart;
    if (buttonArea().contains(point.x, point.y)) return WholeView;
    return meansSign(point, clearButtonArea()) ? ClearPart : WholeView;
}

void PickerControl::onTap(int part) {
    if (part == ClearPart) return clearInput();
    hasOtherRecord_ = false;
    if (getPage()) Utils::showTimePanelView(*getPage(), newString(kind_), this, valueForPanel(), format);
}

int PickerControl::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPickerDateFinish) return 0;
    if (!isUsable()) return 1;  // locked since the wheels have opened
    const auto& picked = static_cast<PickerDateFinishEvent&>(event);
    if (hasOtherRecord_ && !picked.isTurned) return 1;  // the wheels show the last one's
    const JRef<String*> shown = value, before = keptValue;
    setValue(picked.value);
    keptValue = value;
    if (!before->equals(value) || !shown->equals(value)) runLink(AttrOnchange);
    return 1;
}
