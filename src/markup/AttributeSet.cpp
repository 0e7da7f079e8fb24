#include "markup/AttributeSet.h"

#include <algorithm>
#include <array>

#include "os/base/Integer.h"
#include "os/base/Texts.h"
#include "os/global/ResMng.h"
#include "os/graphics/Geometry.h"
#include "os/utils/Colours.h"
#include "os/utils/Text.h"

namespace {
enum Kind : unsigned char {
    Text,
    Width,
    Height,
    PercentOrNumber,
    Number,
    Repeats,
    Color,
    Align,
    VAlign,
    FalseUnlessWritten,
    TrueUnlessWritten,
    AlwaysMinusOne,
    AlwaysOne
};

// clang-format off
constexpr int Heights[] = {AttrHeight, AttrMaxheight, 376};
constexpr int Widths[] = {AttrWidth, 377};
constexpr int Numbers[] = {
    AttrSize, AttrColspan, AttrRowspan, AttrBorder, AttrCellpadding, AttrCellspacing, AttrFixedrow, AttrFixedcol,
    AttrCols, AttrRows, AttrDuration, AttrMenutype, AttrIndex, 293, AttrLefttype, AttrRighttype, AttrTotalpage,
    AttrCurpage, AttrLine, AttrDirectory, AttrState, AttrScrolldelay, AttrRapid, AttrMaxLength, AttrHspace,
    AttrVspace, AttrPensize, AttrHandsignimagewidth, AttrHandsignimageheight};
constexpr int Colors[] = {
    AttrColor, AttrBordercolor, AttrBgcolor, AttrRbgcolor, AttrCapcolor, AttrSndcapcolor, AttrSplitcolor,
    AttrSelcolor, AttrStartcolor, AttrEndcolor, AttrCelltextcolor, AttrPagetextcolor, AttrPencolor};
constexpr int Aligns[] = {AttrAlign, AttrCaptionalign, AttrTextAlign};
constexpr int VAligns[] = {AttrValign, AttrTextValign};
constexpr int FalseWhenMissing[] = {
    AttrChecked, AttrIslogin, AttrMultiple, AttrOn, AttrPagebar, AttrLocal, AttrPdfedit, AttrPdfeditreadonly,
    AttrIsregisterreq, AttrNoleft, AttrNoright, AttrIsalbum, AttrSavealbum, AttrPreread, AttrPopcap,
    AttrSelectitem, AttrIslink, AttrExpand, AttrSysbutton, AttrIspreview, AttrIsneededit, AttrHideborder,
    AttrHidetitle, AttrHideicon, AttrHidericon, AttrIsrefresh, AttrAdapter, AttrIsshowtip, AttrIspersistnormal};
constexpr int TrueWhenMissing[] = {
    AttrReadonly, AttrDisabled, AttrSelected, AttrIsup, AttrCached, AttrCheckbox, AttrShowsplit, AttrManual,
    AttrShowpagecontrol, AttrShadow, AttrMark, AttrIsanimation, AttrPagedrag, AttrIsshowtitle, AttrIsshowfooter,
    AttrIsshowtoast};
// clang-format on

constexpr auto kindTable() {
    std::array<Kind, AttrLast - AttrFirst + 1> kinds{};
    const auto set = [&](const auto& ids, Kind kind) {
        for (const int id : ids) kinds[id - AttrFirst] = kind;
    };
    set(Widths, Width);
    set(Heights, Height);
    set(Numbers, Number);
    set(Colors, Color);
    set(Aligns, Align);
    set(VAligns, VAlign);
    set(FalseWhenMissing, FalseUnlessWritten);
    set(TrueWhenMissing, TrueUnlessWritten);
    kinds[AttrSipup - AttrFirst] = PercentOrNumber;
    kinds[AttrLoop - AttrFirst] = Repeats;
    kinds[AttrTabindex - AttrFirst] = AlwaysMinusOne;
    kinds[AttrPushpage - AttrFirst] = AlwaysOne;
    return kinds;
}
constexpr auto Kinds = kindTable();

/// The number at the start of a length: "0.5" is 0, what is none is 0 too.
int lengthNumber(const String& text) {
    return static_cast<int>(std::strtol(text.c_str(), nullptr, 10));
}

JRef<Object*> parseLength(const JRef<String*>& text, Kind kind) {
    if (!text) return kind == Width ? new AttributeLength(100, true) : new AttributeLength(0, false);
    if (text->endsWith("%")) return new AttributeLength(lengthNumber(*text), true);
    const JRef<String*> number = text->endsWith("px") ? text->substring(0, text->length() - 2) : text;
    if (!isEmpty(number) && Utils::isNumber(number)) return new AttributeLength(lengthNumber(*number), false);
    if (kind == Height) return new AttributeLength(0, false);
    return new AttributeLength(text->equalsIgnoreCase("fill_parent") ? SizeFillRest : -1, false);
}

JRef<Object*> parseBool(const JRef<String*>& text, bool whenMissing) {
    return new Integer(text ? !text->equalsIgnoreCase("false") : whenMissing);
}

bool isInteger(const Object* value) {
    return value && value->getClass() == ClassIdInteger;
}
}  // namespace

JRef<Object*>* AttributeSet::placeOf(int id) {
    for (int i = 0; i < Near; ++i) {
        if (nearIds_[i] == id && nearValues_[i]) return &nearValues_[i];
    }
    for (auto& [key, value] : others_) {
        if (key == id) return &value;
    }
    return nullptr;
}

Object* AttributeSet::find(int id) const {
    const JRef<Object*>* place = const_cast<AttributeSet*>(this)->placeOf(id);
    return place ? place->get() : nullptr;
}

void AttributeSet::setAttribute(int id, const JRef<Object*>& value) {
    if (!value) return;
    if (JRef<Object*>* place = placeOf(id)) {
        *place = value;
        return;
    }
    for (int i = 0; i < Near; ++i) {
        if (nearValues_[i]) continue;
        nearIds_[i] = static_cast<int16_t>(id);
        nearValues_[i] = value;
        return;
    }
    others_.emplace_front(id, value);
}

void AttributeSet::removeAttribute(int id) {
    if (JRef<Object*>* place = placeOf(id)) *place = nullptr;
    others_.remove_if([](const auto& entry) { return !entry.second; });
}

JRef<Object*> AttributeSet::parseAttribute(int id, const JRef<String*>& text) {
    const Kind kind = id >= AttrFirst && id <= AttrLast ? Kinds[id - AttrFirst] : Text;
    switch (kind) {
        case Text:
            return text;
        case Width:
        case Height:
            return parseLength(text, kind);
        case PercentOrNumber:
            return new AttributeLength(text ? lengthNumber(*text) : 0, text && text->endsWith("%"));
        case Number:
            return new Integer(text ? Integer::parseInt(*text) : NoInteger);
        case Repeats:
            return new Integer(!isEmpty(text) && Utils::isNumber(text) ? Integer::parseInt(*text) : -1);
        case Color:
            return new Integer(static_cast<int>(Utils::parseColorStr(text, 0)));
        case Align:
            return new Integer(parseAlign(text));
        case VAlign:
            return new Integer(parseVAlign(text));
        case FalseUnlessWritten:
            return parseBool(text, false);
        case TrueUnlessWritten:
            return parseBool(text, true);
        case AlwaysMinusOne:
            return new Integer(-1);
        case AlwaysOne:
            return new Integer(1);
    }
    return text;
}

int AttributeSet::parseAlign(const JRef<String*>& text) {
    if (!text) return 0;
    return text->equalsIgnoreCase("left")     ? AlignLeft
           : text->equalsIgnoreCase("center") ? AlignCenter
           : text->equalsIgnoreCase("right")  ? AlignRight
                                              : 0;
}

int AttributeSet::parseVAlign(const JRef<String*>& text) {
    if (!text) return AlignMiddle;
    return text->equalsIgnoreCase("top")      ? AlignTop
           : text->equalsIgnoreCase("bottom") ? AlignBottom
                                              : AlignMiddle;
}

// Texts stand under ids of numbers, too: the parser keeps a run's size and colour as written, and scripts
// store texts. They are read as the markup would be.
int AttributeSet::getAttribute_Int(int id, int defaultValue) const {
    const Object* value = find(id);
    if (!value) return defaultValue;
    const int number =
        isInteger(value) ? static_cast<const Integer*>(value)->intValue() : Integer::parseInt(textOf(value));
    return number == NoInteger ? defaultValue : number;
}

unsigned AttributeSet::getAttribute_Color(int id, unsigned defaultValue) const {
    const Object* value = find(id);
    if (!value) return defaultValue;
    const unsigned color = isInteger(value)
                               ? static_cast<unsigned>(static_cast<const Integer*>(value)->intValue())
                               : Utils::parseColorStr(textOf(value).c_str());
    return color == 0 ? defaultValue : color;
}

bool AttributeSet::getAttribute_Bool(int id, bool defaultValue) const {
    const Object* value = find(id);
    if (!value) return defaultValue;
    return isInteger(value) ? static_cast<const Integer*>(value)->intValue() != 0
                            : !String(textOf(value)).equalsIgnoreCase("false");
}

JRef<String*> AttributeSet::getAttribute_Str(int id, const char* defaultValue) const {
    Object* value = find(id);
    const bool isText = value && value->getClass() == ClassIdString;
    if (!value || (isText && static_cast<String*>(value)->length() == 0)) {
        return defaultValue && *defaultValue ? new String(defaultValue) : String::nullString();
    }
    if (!isText) return new String(textOf(value));
    return ResMng::inUserLanguage(static_cast<String*>(value));
}

JRef<AttributeLength*> AttributeSet::getAttribute_Length(int id) const {
    Object* value = find(id);
    if (!value) return nullptr;
    if (auto* length = dynamic_cast<AttributeLength*>(value)) return length;
    return isInteger(value) ? new AttributeLength(static_cast<Integer*>(value)->intValue(), false)
                            : jrefCast<AttributeLength*>(parseLength(newString(textOf(value)), Width));
}

JRef<AttributeFont*> AttributeSet::getAttribute_Font() const {
    return knownCast<AttributeFont*>(find(AttrFontState));
}
