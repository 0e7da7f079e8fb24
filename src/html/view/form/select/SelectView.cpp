#include "html/view/form/select/SelectView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/menus/PopupMenu.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"

namespace {

/// A page may give a select without options a value text: items of "VALUE.@%#*CAPTION", joined by ";".
JRef<String*> valuesOf(const JRef<String*>& valueText) {
    std::string values;
    const JRef<ArrayList*> items = Utils::splitString(valueText, ";");
    for (int i = 0; i < items->length(); ++i) {
        const std::string& item = items->at<String*>(i)->str();
        values += (i > 0 ? ";" : "") + item.substr(0, item.find(".@%#*"));
    }
    return newString(values);
}

}  // namespace

SelectView::SelectView(Element* of) : OptionListControl(of) {
    if (getLength() > 0) {
        SelectView::setDefaultValue();
    } else {
        value = valuesOf(value);
    }
}

JRef<String*> SelectView::getName() {
    return attributes->getAttribute_Str(AttrName, "select");
}

// ---- Value

void SelectView::ResetValue() {
    if (Option* kept = awaited_ ? optionOf(*awaited_) : nullptr) {
        mark(kept);
        awaited_.reset();
    }
    if (!selectedOption()) {
        // What only stands there until the draft's choice comes may be no choice itself.
        Option* first = optionAt(0);
        const bool awaitsChoice = awaited_ && !awaited_->text.empty();
        mark(awaitsChoice && first && !isEmpty(first->value) ? nullptr : first);
        standIn_ = selectedOption();
    }
    FormControl::setValue(selectedOption() ? selectedOption()->value : nullptr);
}

void SelectView::setValue(const JRef<String*>& text) {
    int alike = -1;
    for (int i = 0; i < getLength(); ++i) {
        const JRef<String*>& ofOption = optionAt(i)->value;
        if (ofOption->equals(text)) return setSelectedIndex(i);  // "Mg" isn't "mg" where there are both
        if (alike < 0 && ofOption->equalsIgnoreCase(text)) alike = i;
    }
    if (alike >= 0) return setSelectedIndex(alike);
    noteScriptFault("This select has no option with that value: the one before stays chosen");
}

void SelectView::forgetAwaited() {
    const bool hadDraft = std::exchange(awaited_, std::nullopt).has_value();
    if (hadDraft && !selectedOption()) ResetValue();
}

void SelectView::setSelectedIndex(int index) {
    forgetAwaited();
    OptionListControl::setSelectedIndex(index);
}

void SelectView::setDefaultValue() {
    int index = getLength() - 1;
    while (index > 0 && !optionAt(index)->defaultSelected) --index;
    setSelectedIndex(index);
}

void SelectView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (!disabled) params->put(getAttribute(AttrName), value);
}

std::optional<KeptValue> SelectView::getCacheValue() {
    // Its option may still be on its way, unless the page has chosen another one since, or would send one.
    if (awaited_ && selectedOption() == standIn_.get() && isEmpty(value)) return awaited_;
    if (!selectedOption() && isEmpty(value)) return KeptValue{};  // there is nothing to choose yet
    return KeptValue{.text = value->str(),
                     .details = {selectedOption() ? selectedOption()->caption->str() : ""}};
}

void SelectView::setCacheValue(const KeptValue& kept) {
    // Drafts of earlier releases know the place instead.
    if (kept.details.empty()) return setSelectedIndex(Utils::parseToInt(newString(kept.text), -1));
    awaited_ = kept;
    if (!kept.text.empty() && !optionOf(kept)) mark(nullptr);
    ResetValue();
    standIn_ = selectedOption();
}

Option* SelectView::optionOf(const KeptValue& kept) const {
    Option* ofValue = nullptr;
    for (int i = 0; i < getLength(); ++i) {
        Option* option = optionAt(i);
        if (option->value->str() != kept.text) continue;
        if (option->caption->str() == kept.details.front()) return option;
        if (!ofValue && !kept.text.empty()) ofValue = option;
    }
    return ofValue;
}

// ---- Markup

std::vector<JRef<Option*>> SelectView::optionsOf(const JRef<String*>& markup) const {
    std::vector<JRef<Option*>> options;
    const MarkupFragment fragment(*this, markup, "select");
    for (const JRef<Element*>& each : fragment.elements()) {
        if (each->tagId == TagOption) options.push_back(toOption(*each));
    }
    return options;
}

void SelectView::setInnerHtml(const JRef<String*>& markup) {
    const std::vector<JRef<Option*>> options = optionsOf(markup);
    if (options.empty()) return;
    removeAll();
    insert(options, 0);
    for (const JRef<Option*>& option : options) {
        if (option->defaultSelected && !option->disabled) mark(option.get());
    }
    ResetValue();
}

bool SelectView::appendHtml(const JRef<String*>& markup, int where) {
    const std::vector<JRef<Option*>> options = optionsOf(markup);
    if (options.empty()) return false;
    insert(options, where == 1 ? 0 : getLength());
    listChanged();
    return true;
}

// ---- Look

SizeExt SelectView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    return takeSize(styleWidth, styleHeight, availableWidth,
                    std::max(Utils::getPixelByDp(ButtonDp), paddedLineHeight()));
}

void SelectView::paintContent(Graphics& graphics, const RectExt& area) {
    if (const Option* option = selectedOption())
        graphics.drawSingleLineString(font, option->caption, area, shownInk(fontColor), AlignLeft,
                                      AlignMiddle);
}

// ---- Choosing

void SelectView::prepareMenu(PopupMenu& menu, RectExt& place) {
    menu.multiple = attributes->getAttribute_Bool(AttrMultiple, false);
    const JRef<SkinInfo*> rows = SkinStyle::find(*this, SkinPopMenu);
    if (!menu.multiple || !rows) return;
    const JRef<Font*> rowFont =
        ResMng::getFont(rows->style.getFontStyle(0), rows->style.getFontsize(Palette::BodySize, true));
    for (int i = 0; i < std::min(showNumber(), getLength()); ++i)
        place.height += PopupMenu::extraRowHeight(*rowFont, optionAt(i)->caption, place.width);
}

void SelectView::onChosen(int index, PopupFinishEvent& event) {
    const bool isOther = index != getSelectedIndex();
    setFocus(true);
    setSelectedIndex(index);
    const JRef<String*> link = getPath(getAttribute(AttrOnchange), nullptr);
    // Through the pop-up, which closes before what the link opens comes up.
    HtmlPage* page = event.page ? event.page.get() : getPage();
    if (isOther && page && !isEmpty(link))
        page->handleLinkOpen(Utils::getAttributeLink(link, getTarget(), getAppId()), this, false);
}
