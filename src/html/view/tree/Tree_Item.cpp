#include "html/view/tree/Tree_Item.h"

#include "html/HtmlPage.h"
#include "html/view/menus/MenuItem.h"
#include "html/view/tree/TreeView.h"
#include "markup/Element.h"
#include "os/base/Integer.h"

Tree_Item::Tree_Item() = default;
Tree_Item::~Tree_Item() = default;

Tree_Item::Tree_Item(Element& from, Tree_Item* parentItem, TreeView& tree)
    : textLink(PartLink::of(from)),
      collapseLink(PartLink::of(from, AttrCollapsehref, AttrCollapsetarget, AttrCollapseurltype,
                                AttrCollapsefilename)),
      checkboxLink(PartLink::of(from, AttrCheckboxhref, AttrCheckboxtarget, AttrCheckboxurltype,
                                AttrCheckboxfilename)),
      treeView(&tree),
      element_(&from),
      parent_(parentItem) {
    const AttributeSet& written = *from.getAttributes();
    caption = written.getAttribute_Str(AttrCaption, "");
    value = written.getAttribute_Str(AttrValue, "");
    id = written.getAttribute_Str(AttrId, "");
    iscollapse = written.getAttribute_Str(AttrIscollapse, "")->equals("true");
    checkBox = written.getAttribute_Bool(AttrChecked, parentItem && parentItem->checkBox);
    if (written.containsAttribute(AttrCheckbox)) {
        checkboxKind = written.getAttribute_Bool(AttrCheckbox, false) ? BoxOwn : BoxRefused;
    } else if (tree.showsCheckBoxes()) {
        checkboxKind = BoxOfTree;
    }
    for (Element* child : MenuItem::entriesOf(from)) childList_.push_back(new Tree_Item(*child, this, tree));
    markPlaceholders();
}

// ---- Children

Tree_Item* Tree_Item::GetChildTreeItem(int index) const {
    return index >= 0 && index < std::ssize(childList_) ? childList_[size_t(index)].get() : nullptr;
}

Tree_Item* Tree_Item::sibling(int distance) const {
    if (!parent_) return nullptr;
    const auto& all = parent_->childList_;
    const auto own = std::ranges::find(all, this, &JRef<Tree_Item*>::get);
    return parent_->GetChildTreeItem(static_cast<int>(own - all.begin()) + distance);
}

int Tree_Item::levels() const {
    int below = 0;
    for (const JRef<Tree_Item*>& child : childList_) below = std::max(below, child->levels());
    return below + 1;
}

bool Tree_Item::addTreeItem(const JRef<Tree_Item*>& child) {
    int depth = child->levels();
    for (const Tree_Item* above = this; above; above = above->parent(), ++depth) {
        if (above == child.get()) return false;
    }
    TreeView* former = child->treeView.get();
    if (depth > MostLevels || (former && &former->root() == child.get())) return false;

    childList_.push_back(child);
    if (Tree_Item* old = child->parent()) {
        old->childList_.erase(std::ranges::find(old->childList_, child.get(), &JRef<Tree_Item*>::get));
        if (former) former->itemsChanged();
    }
    child->parent_ = this;
    child->visit([this](Tree_Item& item) {
        item.treeView = treeView;
        item.captionWidth = -1;
        if (treeView && treeView->showsCheckBoxes() && item.checkboxKind == BoxAbsent)
            item.checkboxKind = BoxOfTree;
    });
    if (treeView) treeView->checkKept(*child);
    const auto isChosen = [](Tree_Item& item) { return item.focus && item.checkboxKind == BoxOwn; };
    if (Tree_Item* chosen = treeView ? child->find(isChosen) : nullptr) treeView->setSelected(*chosen, true);
    return true;
}

void Tree_Item::removeTreeItemAt(int index) {
    Tree_Item* child = GetChildTreeItem(index);
    if (!child) return;
    child->parent_ = nullptr;
    childList_.erase(childList_.begin() + index);
}

void Tree_Item::removeTreeItemById(const JRef<String*>& wanted) {
    for (int i = 0; Tree_Item* child = GetChildTreeItem(i); ++i) {
        if (child->id->equalsIgnoreCase(wanted)) return removeTreeItemAt(i);
        child->removeTreeItemById(wanted);
    }
}

// ---- Opening

void Tree_Item::SetDeploy(bool isOpen, bool recursive) {
    deploy_ = isOpen && hasChildren();
    if (!recursive) return;
    for (const JRef<Tree_Item*>& child : childList_) child->SetDeploy(isOpen, true);
}

void Tree_Item::deployparent() {
    for (Tree_Item* above = parent(); above; above = above->parent()) above->SetDeploy(true, false);
}

// ---- Check boxes and links

void Tree_Item::SetCheckBox(bool isChecked, const HtmlPage* page, bool noCascade) {
    checkBox = focus = isChecked;
    if (page && page->isPopup && element_)
        element_->getAttributes()->setAttribute(AttrSelectitem, new Integer(isChecked ? 1 : 0));
    if (noCascade) return;
    for (const JRef<Tree_Item*>& child : childList_) child->SetCheckBox(isChecked, page, false);
}

void Tree_Item::setisCheckbox(bool isOn) {
    for (const JRef<Tree_Item*>& child : childList_) {
        if (child->checkboxKind == BoxAbsent || child->checkboxKind == BoxOfTree) {
            child->checkboxKind = isOn ? BoxOfTree : BoxAbsent;
            if (!isOn) child->checkBox = false;
        }
        child->setisCheckbox(isOn);
    }
    markPlaceholders();
}

void Tree_Item::markPlaceholders() {
    if (std::ranges::none_of(childList_, [](const auto& child) { return child->showsCheckBox(); })) return;
    for (const JRef<Tree_Item*>& child : childList_) {
        if (!child->showsCheckBox()) child->checkboxKind = BoxPlaceholder;
    }
}

void Tree_Item::setHref(const JRef<String*>& link) {
    textLink.href = link;
    if (element_) element_->getAttributes()->setAttribute(AttrHref, link);
}
