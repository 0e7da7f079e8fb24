#include "html/view/form/RadioButtonView.h"

#include <limits>

#include "html/HtmlPage.h"
#include "markup/AttributeSet.h"

RadioButtonView::RadioButtonView(Element* of) : TickControl(of, "radio") {
    value = attributes->getAttribute_Str(AttrValue, "on");
    if (getChecked()) checkQuietly();  // of several in the markup the last one stays
}

void RadioButtonView::initCssProperties() {
    TickControl::initCssProperties();
    borderRadius = std::numeric_limits<int>::max();  // a circle at any size
}

std::vector<JRef<RadioButtonView*>> RadioButtonView::othersChecked() const {
    std::vector<JRef<RadioButtonView*>> others;
    const HtmlPage* page = getPage();
    if (!page) return others;
    for (View* view : page->viewsByName.views(getAttribute(AttrName))) {
        auto* radio = dynamic_cast<RadioButtonView*>(view);
        if (radio && radio != this && radio->getChecked()) others.emplace_back(radio);
    }
    return others;
}

void RadioButtonView::checkQuietly() {
    for (const auto& other : othersChecked()) other->showChecked(false);
    showChecked(true);
}

void RadioButtonView::checked(bool isOn) {
    if (!isOn) return showChecked(false);
    const bool hasGroup = !isEmpty(getAttribute(AttrName));
    if (!getChecked() || !hasGroup) takeOverGroup();
}

void RadioButtonView::takeOverGroup() {
    if (isBeingChecked_) return;
    const JRef<RadioButtonView*> kept = this;
    isBeingChecked_ = true;
    for (const auto& other : othersChecked()) {
        other->showChecked(false);
        other->execOnChange();
    }
    execOnChange();
    isBeingChecked_ = false;
    checkQuietly();
}

void RadioButtonView::setChecked(bool isOn) {
    if (isUsable()) checked(isOn);
}

void RadioButtonView::isChecked() {
    if (getChecked()) return;
    showChecked(true);
    takeOverGroup();
}

void RadioButtonView::setCacheValue(const KeptValue& kept) {
    if (kept.text == "true") {
        checkQuietly();
    } else {
        showChecked(false);
    }
}

void RadioButtonView::execOnClick() {
    if (isUsable()) runLink(AttrOnclick);
}

void RadioButtonView::execOnChange() {
    if (isUsable()) runLink(AttrOnchange);
}

void RadioButtonView::onTap(int) {
    setChecked(true);
    execOnClick();
}

int RadioButtonView::handlePenLongTouchEvent(PenLongTouchEvent&) {
    onTap(WholeView);
    return 1;
}

void RadioButtonView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (getChecked()) View::getParagraphPostParams(params);
}
