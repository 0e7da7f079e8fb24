#include "html/js/controls/tree/JSTreeValues.h"

#include "html/js/controls/form/FormRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/ScriptElements.h"
#include "html/view/tree/TreeView.h"
#include "os/utils/Text.h"

using namespace ElementRows;
using namespace FormRows;

namespace {

ScriptValue objectOf(Tree_Item* item, const ScriptValue& otherwise) {
    return item ? JSTreeItemValue::treeItemClass_.of(item) : otherwise;
}

ScriptValue childNodesOf(Tree_Item& item) {
    return ScriptElements::of(JSTreeItemValue::treeItemClass_, item.children());
}

/// A free item has nobody to tell.
void changed(Tree_Item& item) {
    if (item.treeView) item.treeView->itemsChanged();
}

void setText(Tree_Item& item, ScriptArgument text) {
    item.caption = text.text();
    item.captionWidth = -1;
    changed(item);
}

void removeChildAt(Tree_Item& item, ScriptArgument index, int defaultIndex) {
    item.removeTreeItemAt(Utils::parseToInt(index.text(), defaultIndex));
    changed(item);
}

bool addChild(Tree_Item& item, ScriptArgument child) {
    const JRef<Tree_Item*> added = child.native<Tree_Item>();
    return added && item.addTreeItem(added);
}

/// A method that pages call in loops, and that asks for no size.
ScriptMethod quick(const char* signature, ScriptRow function) {
    return {signature, function, ScriptMethod::NeedsNoLayout};
}

template <bool isOpen, bool recursive>
void deploy(Tree_Item& item) {
    item.SetDeploy(isOpen, recursive);
    changed(item);
}

// ---- Of the tree

template <bool isOpen, bool recursive>
void deployRoot(TreeView& tree) {
    deploy<isOpen, recursive>(tree.root());
}

template <int attributeId>
ScriptProperty icon(const char* name, int number) {
    return {name, number, Enumerable, {}, [](TreeView& tree, ScriptArgument path) {
                tree.setIcon(attributeId, path.text());
            }};
}

ScriptValue checkedItems(TreeView& tree) {
    ScriptValue::List list;
    tree.root().visit([&list](Tree_Item& item) {
        if (item.GetCheckBox()) list.push_back(objectOf(&item, nullptr));
    });
    const bool hasNoneTicked = list.empty() && !tree.root().children().empty();
    return hasNoneTicked ? ScriptValue(nullptr) : ScriptValue(list);
}

void addToTree(TreeView& tree, ScriptArgument child) {
    Tree_Item& root = tree.root();
    if (addChild(root, child) && root.children().size() == 1) root.SetDeploy(true, false);
    tree.itemsChanged();
}

void removeById(TreeView& tree, ScriptCall& call) {
    tree.root().removeTreeItemById(call.text(0, 1));
    tree.itemsChanged();
}

// ---- Of an item

bool isTargetName(const JRef<String*>& text) {
    return text->equals("_self") || text->equals("_parent") || text->equals("_blank") || text->equals("_top");
}

template <PartLink Tree_Item::*link, JRef<String*> PartLink::*field>
ScriptProperty ofLink(const char* name, int number) {
    return {name, number, Enumerable, [](Tree_Item& item) { return item.*link.*field; },
            [](Tree_Item& item, ScriptArgument text) { item.*link.*field = text.text(); }};
}

/// Keeps any text, but reads an unknown one as "_blank".
template <PartLink Tree_Item::*link>
ScriptProperty targetOf(const char* name, int number) {
    ScriptProperty row = ofLink<link, &PartLink::target>(name, number);
    row.read = [](Tree_Item& item) {
        const JRef<String*>& target = (item.*link).target;
        return isTargetName(target->toLowerCase()) ? target : newString("_blank");
    };
    return row;
}

JRef<String*> textTarget(Tree_Item& item) {
    return isEmpty(item.textLink.target) ? newString("_blank") : item.textLink.target;
}

void setTextTarget(Tree_Item& item, ScriptArgument name) {
    if (isTargetName(name.text())) item.textLink.target = name.text();
}

void setSelected(Tree_Item& item, ScriptArgument flag) {
    if (item.treeView) {
        item.treeView->setSelected(item, flag.boolean(true));
    } else {
        item.SetCheckBox(flag.boolean(true), nullptr, false);
    }
}

void setHasCheckBox(Tree_Item& item, ScriptArgument flag) {
    item.checkboxKind = flag.boolean(true) ? Tree_Item::BoxOwn : Tree_Item::BoxRefused;
    item.checkBox &= item.showsCheckBox();
    changed(item);
}

void setIsCollapse(Tree_Item& item, ScriptArgument flag) {
    item.iscollapse = flag.boolean(false);
    changed(item);
}

void addToItem(Tree_Item& item, ScriptArgument child) {
    const bool isRoot = item.treeView && &item.treeView->root() == &item;
    if (addChild(item, child) && isRoot) item.SetDeploy(true, false);
    changed(item);
}

template <TreeView::TapKind kind>
void tap(Tree_Item& item) {
    if (!item.treeView) return;
    item.deployparent();
    item.treeView->click(&item, kind);
}

}  // namespace

const ScriptClass JSTreeValue::treeClass_{
    .name = "tree",
    .base = &JSElementValue::elementClass_,
    .properties = {{"checkbox // whether there are check boxes", 0, Enumerable,
                    [](TreeView& tree) { return tree.showsCheckBoxes(); },
                    [](TreeView& tree, ScriptArgument flag) { tree.setCheckbox(flag.boolean(true)); }},
                   {"text // of the root, the row above the others", 1, Enumerable,
                    [](TreeView& tree) { return tree.root().caption; },
                    [](TreeView& tree, ScriptArgument text) { setText(tree.root(), text); }},
                   {"childNodes -> TreeItem[]", 2, ReadOnly,
                    [](TreeView& tree) { return childNodesOf(tree.root()); }},
                   icon<AttrIconleaf>("iconleaf -> text", 3),
                   icon<AttrIconopen>("iconopen -> text", 4),
                   icon<AttrIconclose>("iconclose -> text", 5),
                   ofScript("disabled", 6),
                   {"form", 7, ReadOnly},
                   id(8),
                   name(9),
                   {"type", 10, ReadOnly},
                   {"value // of the root", 11, Enumerable, [](TreeView& tree) { return tree.root().value; },
                    [](TreeView& tree, ScriptArgument text) { tree.root().value = text.text(); }},
                   className(12),
                   objName(13, "tree")},
    .methods = {blur(),
                {"click() // does nothing", [](TreeView&) {}},
                focus(),
                quick("collapseAll()", deployRoot<false, true>),
                quick("expandAll()", deployRoot<true, true>),
                quick("collapse()", deployRoot<false, false>),
                quick("expand()", deployRoot<true, false>),
                quick("getSelectedItem() -> TreeItem[] or null // those with a tick", checkedItems),
                quick("getTreeItemById(id) -> TreeItem or null",
                      [](TreeView& tree, ScriptArgument itemId) {
                          return objectOf(tree.getTreeItemById(itemId.text()), nullptr);
                      }),
                quick("addTreeItem(treeItem)", addToTree),
                quick("removeTreeItemAt(index)",
                      [](TreeView& tree, ScriptArgument index) { removeChildAt(tree.root(), index, -1); }),
                quick("removeItemById(id)", removeById)},
};

const ScriptClass JSTreeItemValue::treeItemClass_{
    .name = "TreeItem",
    .construct = [](ScriptCall&) { return new Tree_Item; },
    .properties = {{"open // whether its children are shown", 0, ReadOnly,
                    [](Tree_Item& item) { return item.GetDeploy(); }},
                   {"parentNode -> TreeItem or null", 1, ReadOnly,
                    [](Tree_Item& item) { return objectOf(item.parent(), nullptr); }},
                   {"childNodes -> TreeItem[]", 2, ReadOnly, childNodesOf},
                   {Target, 3, Enumerable, textTarget, setTextTarget},
                   {"href", 4, Enumerable, [](Tree_Item& item) { return item.textLink.href; },
                    [](Tree_Item& item, ScriptArgument link) { item.setHref(link.text()); }},
                   {"value", 5, Enumerable, [](Tree_Item& item) { return item.value; },
                    [](Tree_Item& item, ScriptArgument text) { item.value = text.text(); }},
                   {"text", 6, Enumerable, [](Tree_Item& item) { return item.caption; }, setText},
                   {"id", 7, Enumerable, [](Tree_Item& item) { return item.id; },
                    [](Tree_Item& item, ScriptArgument text) { item.id = text.text(); }},
                   ofLink<&Tree_Item::collapseLink, &PartLink::href>(
                       "collapsehref // the link of the sign that opens and closes it", 8),
                   targetOf<&Tree_Item::collapseLink>("collapsetarget", 9),
                   ofLink<&Tree_Item::collapseLink, &PartLink::urltype>("collapseurltype", 10),
                   {"isSelected // whether its box is ticked", 11, Enumerable,
                    [](Tree_Item& item) { return item.GetCheckBox(); }, setSelected},
                   targetOf<&Tree_Item::checkboxLink>("checkboxtarget", 12),
                   ofLink<&Tree_Item::checkboxLink, &PartLink::href>("checkboxhref // the link of its box",
                                                                     13),
                   ofLink<&Tree_Item::checkboxLink, &PartLink::urltype>("checkboxurltype", 14),
                   objName(15, "treeitem"),
                   {"checkbox // whether there are check boxes", 16, Enumerable,
                    [](Tree_Item& item) { return item.showsCheckBox(); }, setHasCheckBox},
                   {"iscollapse // whether it can be opened even without children", 17, Enumerable,
                    [](Tree_Item& item) { return item.iscollapse; }, setIsCollapse}},
    .methods = {{"collapse()", deploy<false, false>},
                {"expand()", deploy<true, false>},
                {"collapseAll()", deploy<false, true>},
                {"expandAll()", deploy<true, true>},
                {"getPreviousSibling() -> TreeItem or undefined",
                 [](Tree_Item& item) { return objectOf(item.sibling(-1), {}); }},
                {"getNextSibling() -> TreeItem or undefined",
                 [](Tree_Item& item) { return objectOf(item.sibling(1), {}); }},
                {"addTreeItem(treeItem)", addToItem},
                {"removeTreeItemAt(index)",
                 [](Tree_Item& item, ScriptArgument index) { removeChildAt(item, index, 0); }},
                {"getTreeItemById(ignored...) -> null // ask the tree", [](Tree_Item&) { return nullptr; }},
                {"checkboxClick()", tap<TreeView::TapCheckBox>},
                {"collapseClick()", tap<TreeView::TapExpander>},
                {"click()", tap<TreeView::TapText>}},
};
