// A list that scripts fill with data. Its markup holds no items, only children with a "data-role": one
// template for all items, a header, a footer and the faces of the strips for pulling to refresh.
//
// Changes to the items are seen after refreshData. Rows are built when they come near the screen or a script
// asks for them, and those that nobody has touched are dropped again when there are many.
//
// ListView.cpp lays out and builds rows, ListViewItems.cpp keeps the items, ListViewDrafts.cpp answers forms
// and drafts.
#pragma once

#include <algorithm>
#include <deque>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "html/view/core/TouchedRoles.h"
#include "html/view/form/Field.h"
#include "html/view/lists/ItemTemplate.h"
#include "html/view/lists/ListItem.h"
#include "html/view/lists/ListRow.h"
#include "html/view/lists/PullStrips.h"
#include "html/view/lists/RowsInDraft.h"

class CheckBoxView;

class ListView : public BlockView, public RowsRole, public Field, public AwaitingRole {
  public:
    explicit ListView(Element* element);
    ~ListView() override;

    void setParent(View* newParent) override;
    void resetParent(View* newParent) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void moveToNewPosition(RectExt to) override;
    void moveChildsToNewPosition() override;
    int handleDrawEvent(DrawEvent&) override { return 1; }
    int handleOtherEvent(EventObj& event) override;
    /// The first check box of every item, also of those that were never seen.
    void getParagraphPostParams(const JRef<LinkerHashMap*>& params) override;
    /// The same boxes.
    void setDefaultValue() override;
    /// These, and what the user has changed in the other fields of the rows. A draft knows them by the ids of
    /// their items; what belongs to items that aren't there yet waits.
    std::optional<KeptValue> getCacheValue() override;
    void setCacheValue(const KeptValue& kept) override;
    void forgetAwaited() override;
    void resetAllAttrsAndStyle(bool force) override;
    void removeView() override;
    void childViewOnStart() override { tellAll(&View::childViewOnStart); }
    void childViewOnStop() override { tellAll(&View::childViewOnStop); }
    void didEnterBackground() override { tellAll(&View::didEnterBackground); }
    void didBecomeActive() override { tellAll(&View::didBecomeActive); }
    bool reloadRow(View* row) override;
    bool describeRow(const View& row, TouchedThing& thing) const override;
    JRef<Object*> recordIn(const View& row) const override;
    void enterRow(const Object* record) override;
    void leaveRow() override { chosen_.pop_back(); }
    bool areNeverTogether(const View& one, const View& other) const override;

    /// Whether there is a child that all rows are made from.
    bool hasTemplate() const { return bool(templateRow_); }
    /// Its fields are nobody's.
    bool isTemplate(const View& child) const { return &child == static_cast<View*>(templateRow_.get()); }

    // Items, as JSON texts. An index may be the count; nothing is added when anything is refused.
    bool addItem(const JRef<String*>& text, int index);
    bool addItems(const JRef<String*>& arrayText, int index);
    bool appendItem(const JRef<String*>& text) { return addItem(text, getCount()); }
    bool appendItems(const JRef<String*>& arrayText) { return addItems(arrayText, getCount()); }
    /// Replaces an item that is there.
    bool setItem(const JRef<String*>& text, int index);
    bool removeItem(int index);
    bool removeItemById(const JRef<String*>& itemId) { return removeItem(indexOfId(itemId)); }
    void clear();
    int getCount() const { return static_cast<int>(items_.size()); }
    /// Shows the items as they are now, and ends a pull. Under a finger, and while a script runs for a row,
    /// it waits: what is left of the tap would be lost with the views of the row that it began on.
    void refreshData();
    /// An attribute of an element of the item's row; empty when anything is missing.
    JRef<String*> getAttrValue(int index, const JRef<String*>& key, const JRef<String*>& attribute);
    /// Changes a value that the item has already; false without one.
    bool setAttrValue(int index, const JRef<String*>& key, const JRef<String*>& attribute,
                      const JRef<String*>& text);
    /// The outermost view of the item's row; none without such an item.
    JRef<View*> getItemById(const JRef<String*>& itemId) { return viewForScript(indexOfId(itemId)); }

    // The selected item: the one that a script runs for, or else that was touched last, or else the first
    // that says it is checked.
    /// -1 for none.
    int getClickIndex();
    /// Takes a row of the table, which counts header and top strip too.
    void setClickIndex(int row);
    JRef<View*> getSelectedItem() { return viewForScript(getClickIndex()); }
    JRef<String*> getSelectedId();

    void setHeaderShow(bool isShown) { showPart(header_, isShown); }
    void setFooterShow(bool isShown) { showPart(footer_, isShown); }
    /// A list that isn't displayed keeps its place, but shows nothing there.
    void setDisplay(bool isShown);
    /// How long a pull may stay refreshing.
    void setTimeout(double milliseconds);
    PullStrips& pullStrips() { return strips_; }
    /// Null without one.
    static CheckBoxView* firstCheckBoxOf(View& row);
    /// Header, items and footer in their order, as far as they are built.
    std::vector<View*> rowsInOrder() const;
    /// Scrolls until the row after this one, or before it, is shown.
    void showNeighbourOf(const ListRow& row, bool after);

    // For the table.
    /// Header and footer are null while they are hidden.
    ListRow* getHeader() const { return shownOrNull(header_); }
    ListRow* getFooter() const { return shownOrNull(footer_); }
    int expectedRowHeight() const { return expectedRowHeight_; }
    /// The item's row, laid out and with its native view. Null without a template.
    ListRow* ensureViewIsReady(ListItem& item);
    /// Null: a row that is no item.
    void itemWasTouched(ListItem* item);
    void wheelHasStopped();

  private:
    void placeTable();
    void adopt(Element& child);
    bool insert(const std::vector<JRef<ListItem*>>& added, int index);
    ListItem* itemAt(int index) const;
    int indexOfId(const JRef<String*>& itemId) const;
    /// Where an item stands now that the table still shows as it was; -1 for one that has gone.
    int placeOf(const ListItem& shown) const;
    /// The item's row, built from the template when it is missing. Null without a template.
    ListRow* parserJsonToView(ListItem& item);
    JRef<View*> viewForScript(int index);
    /// What a draft calls the box of an item: it keeps the first one, which may be another in the next
    /// version.
    static std::string nameOf(const ListItem& item, CheckBoxView& box);
    void tickKept(ListItem& item);
    /// At once, whether the row is built or not: what scripts and the user do later is newer than the draft.
    void fillKept(ListItem& item);
    /// Null for an item whose row nobody can have seen yet.
    ListRow* enteredRowOf(ListItem& item);
    /// Null also for one without a box.
    CheckBoxView* enteredBoxOf(ListItem& item);
    void dropDistantRows();
    void itemsChanged(int from);
    bool isScriptOfRowRunning() const { return chosen_.size() > 1; }
    void forgetChoice() { std::ranges::fill(chosen_, -1); }
    void showItems();
    void showItemsWhenFree();
    /// A finger is on an item that is still there, which is the selected one.
    bool awaitsTap();
    /// Among the fields of each row; -1 for a key of the items that means no field.
    int placeOfField(const std::string& key) const;
    /// What the user has entered into the row that is still shown goes into the one that takes its place.
    void takeLateEntries(ListItem& item);
    /// A radio button that a script has ticked clears the others of its group at once, whoever has ticked
    /// them.
    void tickGiven(ListItem& item, const std::string& key);
    /// The controls of the row that the user is at go on in the one that takes its place: he may be typing
    /// into one of them, or choosing something for it.
    void keepControlsInUse(ListItem& item, const ListItem& former);
    std::vector<JRef<ListRow*>> builtRows() const;
    /// The parts and the rows.
    void tellAll(void (View::*event)());
    static ListRow* shownOrNull(const JRef<ListRow*>& part);
    static void showPart(const JRef<ListRow*>& part, bool isShown);

    std::shared_ptr<ListTableViewDelegate> controller_;
    PullStrips strips_;
    ItemTemplate template_;
    JRef<ListRow*> templateRow_;  // never shown, only measured
    JRef<ListRow*> header_;
    JRef<ListRow*> footer_;
    std::deque<JRef<ListItem*>> items_;
    int sameUpTo_ = 0;                                     // the items that are shown as they are
    mutable std::unordered_map<std::string, int> places_;  // by id; empty until many are looked for
    mutable int lookups_ = 0;                              // since the items have changed
    std::deque<WeakRef<ListItem>> droppable_;              // items with a row, the oldest first
    std::multimap<std::string, std::string> awaited_;      // boxes of a draft, until their rows are built
    RowsInDraft awaitedRows_;                              // all its fields, until their items come
    int expectedRowHeight_ = 0;
    static constexpr int Gone = -2;   // what a script runs for: no checked one takes its place
    std::vector<int> chosen_ = {-1};  // touched last, and then those that scripts run for
    WeakRef<ListItem> inUse_;         // whose row was touched last
    RunLoop::CallId refreshCall_ = 0;
    bool endsPull_ = false;  // the call does
    bool isListDisplayed_;
    bool hasControls_ = false;  // the template has; what they hold would be lost with a row
};
