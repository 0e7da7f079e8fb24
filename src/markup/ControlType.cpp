#include "markup/ControlType.h"

#include "markup/HtmlIds.h"

JRef<String*> controlTypeOf(int tag, const AttributeSet& attributes) {
    const JRef<String*> type = attributes.getAttribute_Str(AttrType, "")->trim()->toLowerCase();
    return isEmpty(type) && (tag == TagInput || tag == TagObject) ? newString("text") : type;
}
