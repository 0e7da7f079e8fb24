#include "html/view/form/RadioButtonView.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "html/HtmlPage.h"
#include "html/view/core/TouchedRoles.h"
#include "html/view/core/ViewTree.h"
#include "markup/AttributeSet.h"

namespace {
struct Groups {
    /// By name the buttons of a page that are ticked, and maybe some that were. The others of a group are
    /// found among them, as a page may have thousands that aren't.
    std::unordered_map<std::string, std::vector<WeakRef<RadioButtonView>>> ticked;
    int ticks = 0;  // so far
};
}  // namespace

RadioButtonView::RadioButtonView(Element* of) : TickControl(of, "radio") {
    value = attributes->getAttribute_Str(AttrValue, "on");
    joinGroup();  // of several in the markup the last one stays
}

void RadioButtonView::initCssProperties() {
    TickControl::initCssProperties();
    borderRadius = std::numeric_limits<int>::max();  // a circle at any size
}

void RadioButtonView::tick() {
    showChecked(true);
    HtmlPage* page = getPage();
    if (!page) return;
    Groups& groups = page->state<Groups>();
    tickedAt_ = ++groups.ticks;
    auto& ticked = groups.ticked[getAttribute(AttrName)->str()];
    if (std::ranges::find(ticked, this, &WeakRef<RadioButtonView>::get) == ticked.end())
        ticked.emplace_back(this);
}

std::vector<JRef<RadioButtonView*>> RadioButtonView::othersChecked() const {
    std::vector<JRef<RadioButtonView*>> others;
    const JRef<String*> group = getAttribute(AttrName);
    Groups* groups = getPage() ? getPage()->findState<Groups>() : nullptr;
    if (!groups || isEmpty(group)) return others;
    auto& ticked = groups->ticked[group->str()];
    std::erase_if(ticked,
                  [](const auto& button) { return !button || !button->getChecked() || !button->getPage(); });
    const auto* rows = viewAbove<RowsRole>(*this);
    for (const auto& button : ticked) {
        if (button.get() == this || (rows && rows->areNeverTogether(*this, *button.get()))) continue;
        others.emplace_back(button.get());
    }
    return others;
}

void RadioButtonView::checkQuietly() {
    for (const auto& other : othersChecked()) other->showChecked(false);
    tick();
}

void RadioButtonView::joinGroup() {
    if (getChecked() && !isRowUnfinished) checkQuietly();
}

void RadioButtonView::joinLate(int ticksBefore) {
    if (!getChecked()) return;
    const auto isLater = [=](const auto& other) { return other->tickedAt_ > ticksBefore; };
    if (std::ranges::any_of(othersChecked(), isLater)) return showChecked(false);
    checkQuietly();
    tickedAt_ = ticksBefore;
}

int RadioButtonView::ticksOf(const HtmlPage* page) {
    const Groups* groups = page ? page->findState<Groups>() : nullptr;
    return groups ? groups->ticks : 0;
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
    showChecked(kept.text == "true");
    joinGroup();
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
