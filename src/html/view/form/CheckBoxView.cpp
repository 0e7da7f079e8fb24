#include "html/view/form/CheckBoxView.h"

#include "event/EventTypeId.h"
#include "html/MarkupNotes.h"
#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"
#include "platform/controls/UIControl.h"

CheckBoxView::CheckBoxView(Element* of) : TickControl(of, "checkbox") {
    if (attributes->containsAttribute(AttrOnchange))
        MarkupNotes::add(*of, "a checkbox runs no \"onchange\": write \"onclick\"");
}

JRef<String*> CheckBoxView::getName() {
    return attributes->getAttribute_Str(AttrName, "checkbox");
}

void CheckBoxView::setChecked(bool isOn) {
    if (isUsable()) showChecked(isOn);
}

void CheckBoxView::doClick() {
    runLink(AttrOnclick);
}

int CheckBoxView::handlePenDownEvent(PenDownEvent& event) {
    if (isUsable()) {
        const bool before = getChecked();
        showChecked(!before);
        touched.begin(before, getPage());
    }
    return View::handlePenDownEvent(event);
}

int CheckBoxView::handlePenUpEvent(PenUpEvent& event) {
    touched.end();  // the edit that ends now may save a draft
    return TickControl::handlePenUpEvent(event);
}

int CheckBoxView::handleEvent(EventObj& event) {
    if (event.typeId == EventTouchCancel && isPressed() && touched.before()) showChecked(*touched.before());
    return View::handleEvent(event);
}

bool CheckBoxView::isSetByTouch(PointExt at) const {
    return CGRect{0, 0, CGFloat(rect.width), CGFloat(rect.height)}
        .inset(-UIControl::Slack, -UIControl::Slack)
        .contains({CGFloat(at.x), CGFloat(at.y)});
}

void CheckBoxView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    std::string key = getAttribute(AttrName)->str(), text = value->str();
    if (disabled || key.empty()) return;
    const bool isPushSwitch = getName()->equalsIgnoreCase("ispush");
    const bool isChannel = getName()->equalsIgnoreCase("push_channel");
    if (isPushSwitch) {
        text = getChecked() ? "true" : "false";
    } else if (!getChecked()) {
        if (!isChannel) return;
        key = "unpush_channel";
    }
    if (text.empty() && getChecked())
        MarkupNotes::add(*element, "a ticked checkbox without a \"value\" sends an empty text");
    FormValues::putTicked(*params, *this, newString(key), newString(text));
}
