// One item of a tree: its texts and links, whether it is open and checked, and its children. A tree view
// makes items from its markup; scripts make free ones and add them.
#pragma once

#include <vector>

#include "html/view/core/PartLink.h"
#include "platform/base/WeakRef.h"

class HtmlPage;
class TreeView;

class Tree_Item : public Object {
  public:
    enum BoxKind {
        BoxRefused,      // the markup says so
        BoxOwn,          // likewise
        BoxAbsent,       // follows the tree, which shows none
        BoxOfTree,       // follows the tree, which shows some
        BoxPlaceholder,  // none, but its siblings have one
    };
    /// No tree gets deeper, so that walking one never uses up the stack.
    static constexpr int MostLevels = 256;

    Tree_Item();
    /// With all items below it.
    Tree_Item(Element& from, Tree_Item* parentItem, TreeView& tree);
    ~Tree_Item() override;

    JRef<String*> caption = String::nullString();
    JRef<String*> value = String::nullString();
    JRef<String*> id = String::nullString();
    PartLink textLink;
    PartLink collapseLink;
    PartLink checkboxLink;
    WeakRef<TreeView> treeView;  // none for a free item; a removed one remembers it
    BoxKind checkboxKind = BoxAbsent;
    bool checkBox = false;    // checked, whether or not a box is shown
    bool iscollapse = false;  // can be opened even without children
    bool focus = false;       // the selected item, or a checked one
    int captionWidth = -1;    // pixels, kept by the view; -1: not measured

    // Children.
    Tree_Item* parent() const { return parent_.get(); }
    const std::vector<JRef<Tree_Item*>>& children() const { return childList_; }
    /// Null for an index outside the children.
    Tree_Item* GetChildTreeItem(int index) const;
    /// The item so many places further among the parent's children, or null.
    Tree_Item* sibling(int distance) const;
    bool hasChildren() const { return iscollapse || !childList_.empty(); }
    /// Takes the child from where it was and appends it. False for this item and those above it, for the
    /// root of a tree, and for too many levels.
    bool addTreeItem(const JRef<Tree_Item*>& child);
    void removeTreeItemAt(int index);
    /// Of the children of each item, only the first with that id goes.
    void removeTreeItemById(const JRef<String*>& wanted);
    /// This item and all below it, each before its children, until the visitor answers true for one.
    template <class Visitor>
    Tree_Item* find(const Visitor& isWanted) {
        if (isWanted(*this)) return this;
        for (const JRef<Tree_Item*>& child : childList_) {
            if (Tree_Item* found = child->find(isWanted)) return found;
        }
        return nullptr;
    }
    template <class Visitor>
    void visit(const Visitor& act) {
        act(*this);
        for (const JRef<Tree_Item*>& child : childList_) child->visit(act);
    }

    // Opening.
    bool GetDeploy() const { return deploy_; }
    /// An item without children stays closed.
    void SetDeploy(bool isOpen, bool recursive);
    /// Opens the items above, so that this one shows.
    void deployparent();

    // Check boxes.
    bool showsCheckBox() const { return checkboxKind == BoxOwn || checkboxKind == BoxOfTree; }
    bool GetCheckBox() const { return checkBox && showsCheckBox(); }
    /// Unless told not to, also all items below. Nothing follows for those above.
    void SetCheckBox(bool isChecked, const HtmlPage* page, bool noCascade);
    /// Gives boxes to the items below that follow the tree, or takes them away.
    void setisCheckbox(bool isOn);

    void setHref(const JRef<String*>& link);

  private:
    void markPlaceholders();
    int levels() const;

    JRef<Element*> element_;  // none for an item of a script
    WeakRef<Tree_Item> parent_;
    std::vector<JRef<Tree_Item*>> childList_;
    bool deploy_ = false;
};
