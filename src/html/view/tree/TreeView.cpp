#include "html/view/tree/TreeView.h"

#include <unordered_map>

#include "html/HtmlPage.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/tree/PopTreeFinishEvent.h"
#include "markup/Element.h"

namespace {

std::string ownNameOf(const Tree_Item& item) {
    for (const JRef<String*>& own : {item.id, item.value, item.caption})
        if (!isEmpty(own)) return own->str();
    return "";
}

/// Of several children alike the second and those after it are numbered.
std::string childName(const std::string& above, const std::string& own, int number) {
    return above + "/" + own + (number > 1 ? "\n" + std::to_string(number) : "");
}

/// In a draft: the way from the root on.
std::string nameOf(const Tree_Item& item) {
    const std::string own = ownNameOf(item);
    if (!item.parent()) return childName("", own, 1);
    int number = 1;
    for (const JRef<Tree_Item*>& sibling : item.parent()->children()) {
        if (sibling.get() == &item) break;
        number += ownNameOf(*sibling) == own;
    }
    return childName(nameOf(*item.parent()), own, number);
}

/// The item and all below it, each with its name.
template <class Visitor>
void visitNamed(Tree_Item& item, const std::string& name, const Visitor& act) {
    act(item, name);
    std::unordered_map<std::string, int> alike;
    for (const JRef<Tree_Item*>& child : item.children()) {
        const std::string own = ownNameOf(*child);
        visitNamed(*child, childName(name, own, ++alike[own]), act);
    }
}

}  // namespace

TreeView::TreeView(Element* of)
    : FormControl(of),
      checkbox_(attributes->getAttribute_Bool(AttrCheckbox, false)),
      manual_(attributes->getAttribute_Bool(AttrManual, false)),
      checkboxOnRight_(!getAttribute(AttrCheckboxLocation)->equals("left")),
      root_(new Tree_Item(*of, nullptr, *this)),
      focusItem_(root_),
      titleImage_(getJImage(getAttribute(AttrTitleimage)->c_str(), false)) {
    root_->SetDeploy(!root_->children().empty(), false);
}

TreeView::~TreeView() {
    if (!isInPopup_ || !opener_) return;
    PopTreeFinishEvent event(element.get());
    event.checked = root_->checkBox;
    event.value = newString(getAllValue());
    opener_->handleEvent(event);
}

// ---- The view that opened the page

void TreeView::rememberOpener() {
    // The page has gone by the time that the tree reports.
    const HtmlPage* page = getPage();
    if (!page) return;
    opener_ = page->openerView;
    isInPopup_ = page->isPopup;
}

void TreeView::applyPageStyle() {
    FormControl::applyPageStyle();
    rememberOpener();
    if (!opener_) return;
    style.addCSSTab(opener_->style);
    style.remove(std::string_view("width"));
}

int TreeView::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventClosePage && opener_) {
        PopTreeFinishEvent finish(element.get());
        opener_->handleEvent(finish);
    }
    return 0;
}

// ---- Items

Tree_Item* TreeView::getTreeItemById(const JRef<String*>& itemId) const {
    return root_->find([&itemId](Tree_Item& item) { return item.id->equalsIgnoreCase(itemId); });
}

void TreeView::setCheckbox(bool isOn) {
    checkbox_ = isOn;
    root_->checkboxKind = isOn ? Tree_Item::BoxOfTree : Tree_Item::BoxAbsent;
    root_->setisCheckbox(isOn);
    itemsChanged();
}

void TreeView::setIcon(int attributeId, const JRef<String*>& path) {
    if (isEmpty(path)) return;
    attributes->setAttribute(attributeId, path);
    loadImages();
    itemsChanged();
}

void TreeView::select(Tree_Item& item) {
    if (focusItem_.get() != &item) isFocusHighlighted_ = false;
    focusItem_->focus = false;
    focusItem_ = &item;
    item.focus = true;
}

void TreeView::setSelected(Tree_Item& item, bool isSelected) {
    if (!checkbox_ && item.checkboxKind != Tree_Item::BoxOwn) return;
    if (focusItem_.get() == &item && item.focus == isSelected && item.checkBox == isSelected) return;
    if (isSelected) select(item);
    item.focus = isSelected;
    if (isUsable()) item.SetCheckBox(isSelected, getPage(), manual_);
    itemsChanged();
}

void TreeView::toggle(Tree_Item& item) {
    item.SetDeploy(!item.GetDeploy(), false);
    if (!item.parent()) return;
    // One branch of a level is open at a time. Items are told apart by their captions.
    for (const JRef<Tree_Item*>& sibling : item.parent()->children()) {
        if (sibling->GetDeploy() && !sibling->caption->equals(item.caption)) sibling->SetDeploy(false, false);
    }
}

void TreeView::click(const JRef<Tree_Item*>& item, TapKind kind) {
    const JRef<View*> kept = this;
    select(*item);
    isFocusHighlighted_ = kind == TapText;
    if (kind == TapCheckBox && !readonly) item->SetCheckBox(!item->GetCheckBox(), getPage(), manual_);
    if (kind == TapExpander) {
        // First the link: its script may give the item the children that it is to show.
        item->collapseLink.open(*this);
        toggle(*item);
    }
    itemsChanged();
    if (kind == TapCheckBox) item->checkboxLink.open(*this);
    if (kind == TapText && !readonly) item->textLink.open(*this);
}

const Object* TreeView::thingIn(int part) const {
    return rows_[size_t(part / TapKindCount)].item.get();
}

void TreeView::onTap(int part) {
    const JRef<Tree_Item*> item = rows_[size_t(part / TapKindCount)].item;
    const auto kind = static_cast<TapKind>(part % TapKindCount);
    const bool wasOpen = item->GetDeploy();
    click(item, kind);
    if (kind != TapExpander && item->GetDeploy() == wasOpen) return;  // the link may open it, too
    // The branch that has closed may have stood above it.
    PendingLayout::flush();
    bringIntoSight(tappedPart().GetCGRect());
}

// ---- In a form

std::string TreeView::getAllValue() const {
    std::string values;
    root_->visit([&values](Tree_Item& item) {
        if (item.GetCheckBox() && !isEmpty(item.value)) values += ";" + item.value->str();
    });
    return values;
}

void TreeView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (disabled) return;
    value = newString(getAllValue().erase(0, 1));
    if (!isEmpty(name)) params->put(name, value);
}

void TreeView::setDefaultValue() {
    value = String::nullString();
    forgetAwaited();
    // Also below a root that checks only itself.
    root_->SetCheckBox(false, getPage(), false);
    itemsChanged();
}

std::optional<KeptValue> TreeView::getCacheValue() {
    KeptValue kept{.details = {awaited_.begin(), awaited_.end()}};
    visitNamed(*root_, nameOf(*root_), [&kept](const Tree_Item& item, const std::string& name) {
        if (item.GetCheckBox()) kept.details.push_back(name);
    });
    return kept;
}

void TreeView::setCacheValue(const KeptValue& kept) {
    root_->SetCheckBox(false, getPage(), false);
    awaited_ = {kept.details.begin(), kept.details.end()};
    checkKept(*root_);
    itemsChanged();
}

void TreeView::checkKept(Tree_Item& added) {
    if (awaited_.empty()) return;
    visitNamed(added, nameOf(added), [this](Tree_Item& item, const std::string& name) {
        if (awaited_.erase(name)) item.SetCheckBox(true, getPage(), true);
    });
}
