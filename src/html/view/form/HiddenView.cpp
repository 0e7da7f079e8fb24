#include "html/view/form/HiddenView.h"

#include "event/SubmitFormEvent.h"
#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"

HiddenView::HiddenView(Element* of) : View(of) {
    parseBaseAttribute();
    defaultValue = value;
}

void HiddenView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    const auto path = SubmitFormEvent::fileOf(value);
    const bool isFile = path && (path->empty() || FormValues::mayBeNamedByPage(*path, getAppId()));
    if (!isFile) return View::getParagraphPostParams(params);
    if (!disabled) FormValues::putFile(*params, getAttribute(AttrName), *path);
}

std::optional<KeptValue> HiddenView::getCacheValue() {
    return FormValues::kept(value, getAppId());
}

void HiddenView::setCacheValue(const KeptValue& kept) {
    setValue(FormValues::valueOf(kept));
}

JRef<String*> HiddenView::getName() {
    return attributes->getAttribute_Str(AttrName, "hidden");
}

void HiddenView::setValue(const JRef<String*>& text) {
    value = text ? text : String::nullString();
    attributes->setAttribute(AttrValue, value);
}
