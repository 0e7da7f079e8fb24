// A tree of items that open and close, with check boxes, links and a title if the markup asks for them. Its
// element is the root item. The tree is as high as its open rows and scrolls sideways only; of a long one
// just the rows on the screen are painted.
//
// TreeView.cpp keeps the items and takes taps, TreeViewDrawing.cpp lays out and paints.
#pragma once

#include <set>

#include "html/ViewRoles.h"
#include "html/view/core/TouchedRoles.h"
#include "html/view/form/FormControl.h"
#include "html/view/rows/CheckBoxLook.h"
#include "html/view/tree/Tree_Item.h"

class ScrollView;

class TreeView : public FormControl, public TappedPartRole, public ChangingPartsRole, public AwaitingRole {
  public:
    enum TapKind { TapExpander, TapCheckBox, TapText, TapKindCount };

    explicit TreeView(Element* element);
    ~TreeView() override;

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    int getAlignment(int, int) override { return 0; }
    void createSysView() override;
    void placeNativeParts() override;
    void paint(Graphics* graphics, const RectExt& area) override;
    int handleDrawEvent(DrawEvent& event) override;
    /// Counts TapKindCount for each row.
    int partAt(PointExt point) override;
    void onTap(int part) override;
    const Object* thingIn(int part) const override;
    void onPressChanged() override {}
    /// The row of the selected item.
    RectExt tappedPart() override;
    int handleOtherEvent(EventObj& event) override;
    /// The values of the checked items, joined by ";".
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    void setDefaultValue() override;
    /// The checked items by their names, from the root on.
    std::optional<KeptValue> getCacheValue() override;
    /// Items that aren't there yet are checked when a script adds them.
    void setCacheValue(const KeptValue& kept) override;
    void forgetAwaited() override { awaited_.clear(); }
    void checkKept(Tree_Item& added);

    Tree_Item& root() const { return *root_; }
    /// Whatever the case of its letters; null when there is none.
    Tree_Item* getTreeItemById(const JRef<String*>& itemId) const;
    bool showsCheckBoxes() const { return checkbox_; }
    void setCheckbox(bool isOn);
    /// Checks an item and selects it, or unchecks it. Nothing for an item that can't have a box.
    void setSelected(Tree_Item& item, bool isSelected);
    /// Does what a tap on that part of the item does.
    void click(const JRef<Tree_Item*>& item, TapKind kind);
    /// Writes "iconleaf", "iconopen" or "iconclose"; an empty path changes nothing.
    void setIcon(int attributeId, const JRef<String*>& path);
    /// To be called after items have come, gone, opened or got another text.
    void itemsChanged() { onStyleChanged(true); }

  protected:
    /// The view that opened the tree's page lends it its style.
    void applyPageStyle() override;
    void initCssProperties() override;
    void loadImages() override;

  private:
    /// An item that shows, because all above it are open.
    struct Row {
        JRef<Tree_Item*> item;
        int parentRow;  // -1 for the root
        int depth;
        bool isLast;  // among its siblings
    };
    /// The left edges of what stands in a row.
    struct Columns {
        int indent, first, icon, box, caption;
    };

    void select(Tree_Item& item);
    void toggle(Tree_Item& item);
    std::string getAllValue() const;
    void rememberOpener();

    void addRows(Tree_Item& item, int parentRow, int depth, bool isLast);
    Columns columnsOf(const Row& row) const;
    int titleHeight() const;
    std::optional<TapKind> tapKindAt(const Row& row, int x, int y) const;
    void paintRow(Graphics& graphics, int index);
    void paintConnectors(Graphics& graphics, const Row& row, int top) const;

    bool checkbox_;
    const bool manual_;  // checking an item leaves those below it alone
    const bool checkboxOnRight_;
    JRef<Tree_Item*> root_;
    JRef<Tree_Item*> focusItem_;
    bool isFocusHighlighted_ = false;  // its text was tapped
    std::set<std::string> awaited_;    // of a draft
    WeakRef<View> opener_;             // of the tree's page
    bool isInPopup_ = false;

    std::vector<Row> rows_;
    int rowHeight_ = 0;
    JRef<ImageExt*> titleImage_;
    JRef<ImageExt*> leafIcon_;
    JRef<ImageExt*> openIcon_;
    JRef<ImageExt*> closeIcon_;
    CheckBoxLook boxLook_;
    std::shared_ptr<ScrollView> rowsView_;
};
