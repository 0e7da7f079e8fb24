#include "html/view/form/RadioButtonView.h"

#include <algorithm>
#include <limits>

#include "html/HtmlPage.h"
#include "html/view/core/TouchedRoles.h"
#include "html/view/core/ViewTree.h"
#include "markup/AttributeSet.h"

namespace {
struct Groups {
    /// The buttons of a page that are ticked, and maybe some that were. The others of a group are found among
    /// them, as a page may have thousands that aren't.
    std::vector<WeakRef<RadioButtonView>> ticked;
    int ticks = 0;  // so far
    RadioButtonView::Latecomers* latecomers = nullptr;
};
}  // namespace

RadioButtonView::RadioButtonView(Element* of) : TickControl(of, "radio") {
    value = attributes->getAttribute_Str(AttrValue, "on");
    if (getChecked()) joinGroup();  // of several in the markup the last one stays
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
    if (std::ranges::find(groups.ticked, this, &WeakRef<RadioButtonView>::get) == groups.ticked.end())
        groups.ticked.emplace_back(this);
}

std::vector<JRef<RadioButtonView*>> RadioButtonView::othersChecked() const {
    std::vector<JRef<RadioButtonView*>> others;
    const JRef<String*> group = getAttribute(AttrName);
    Groups* groups = getPage() ? getPage()->findState<Groups>() : nullptr;
    if (!groups || isEmpty(group)) return others;
    std::erase_if(groups->ticked,
                  [](const auto& button) { return !button || !button->getChecked() || !button->getPage(); });
    const auto* rows = viewAbove<RowsRole>(*this);
    for (const auto& button : groups->ticked) {
        if (button.get() == this || !button->getName()->equals(group)) continue;
        if (!rows || !rows->areNeverTogether(*this, *button.get())) others.emplace_back(button.get());
    }
    return others;
}

void RadioButtonView::checkQuietly() {
    for (const auto& other : othersChecked()) other->showChecked(false);
    tick();
}

void RadioButtonView::joinGroup() {
    Groups* groups = getPage() ? getPage()->findState<Groups>() : nullptr;
    if (!groups || !groups->latecomers) return checkQuietly();
    groups->latecomers->buttons_.emplace_back(this);
}

int RadioButtonView::ticksOf(const HtmlPage* page) {
    const Groups* groups = page ? page->findState<Groups>() : nullptr;
    return groups ? groups->ticks : 0;
}

RadioButtonView::Latecomers::Latecomers(HtmlPage& page, int ticksBefore)
    : page_(page), ticksBefore_(ticksBefore) {
    page.state<Groups>().latecomers = this;
}

RadioButtonView::Latecomers::~Latecomers() {
    page_.state<Groups>().latecomers = nullptr;
    for (const auto& button : buttons_) {
        if (!button || !button->getChecked()) continue;
        const auto isLater = [this](const auto& other) { return other->tickedAt_ > ticksBefore_; };
        if (std::ranges::any_of(button->othersChecked(), isLater)) {
            button->showChecked(false);
        } else {
            button->checkQuietly();
            button->tickedAt_ = ticksBefore_;
        }
    }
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
    if (getChecked()) joinGroup();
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
