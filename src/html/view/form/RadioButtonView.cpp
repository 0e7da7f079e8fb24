#include "html/view/form/RadioButtonView.h"

#include <algorithm>
#include <limits>

#include "html/HtmlPage.h"
#include "markup/AttributeSet.h"

namespace {
/// The buttons of a page that are ticked, and maybe some that were. The others of a group are found among
/// them, as a page may have thousands that aren't.
struct Ticked {
    std::vector<WeakRef<RadioButtonView>> buttons;
};
}  // namespace

RadioButtonView::RadioButtonView(Element* of) : TickControl(of, "radio") {
    value = attributes->getAttribute_Str(AttrValue, "on");
    if (getChecked()) checkQuietly();  // of several in the markup the last one stays
}

void RadioButtonView::initCssProperties() {
    TickControl::initCssProperties();
    borderRadius = std::numeric_limits<int>::max();  // a circle at any size
}

void RadioButtonView::tick() {
    showChecked(true);
    HtmlPage* page = getPage();
    if (!page) return;
    auto& buttons = page->state<Ticked>().buttons;
    if (std::ranges::find(buttons, this, &WeakRef<RadioButtonView>::get) == buttons.end())
        buttons.emplace_back(this);
}

std::vector<JRef<RadioButtonView*>> RadioButtonView::othersChecked() const {
    std::vector<JRef<RadioButtonView*>> others;
    const JRef<String*> group = getAttribute(AttrName);
    Ticked* ticked = getPage() ? getPage()->findState<Ticked>() : nullptr;
    if (!ticked || isEmpty(group)) return others;
    std::erase_if(ticked->buttons,
                  [](const auto& button) { return !button || !button->getChecked() || !button->getPage(); });
    for (const auto& button : ticked->buttons)
        if (button.get() != this && button->getName()->equals(group)) others.emplace_back(button.get());
    return others;
}

void RadioButtonView::checkQuietly() {
    for (const auto& other : othersChecked()) other->showChecked(false);
    tick();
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
    tick();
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

void RadioButtonView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (getChecked()) View::getParagraphPostParams(params);
}
