#include "html/view/lists/ListView.h"

#include <algorithm>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/css/StyleCodes.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/RadioButtonView.h"
#include "html/view/lists/ListTableViewDelegate.h"
#include "os/graphics/Palette.h"
#include "os/utils/Sizes.h"

namespace {
constexpr size_t MostDroppableRows = 200;  // several screens of the lowest rows on a tablet

bool isSet(int size) {
    return size > SizeNotSet;
}
}  // namespace

ListView::ListView(Element* of)
    : BlockView(of),
      controller_(std::make_shared<ListTableViewDelegate>(*this)),
      strips_(*this, *controller_),
      isListDisplayed_(!getAttribute(AttrDisplay)->equals("none")) {
    strips_.top.script = getAttribute(AttrOnscrolltop);
    strips_.bottom.script = getAttribute(AttrOnscrollbottom);
}

ListView::~ListView() {
    // The table may outlive the list for the rest of a touch.
    for (const JRef<ListItem*>& item : controller_->items()) item->dropRow();
}

// ---- The parts

void ListView::setParent(View* newParent) {
    View::setParent(newParent);
    if (!children.empty()) return;
    for (int i = 0; i < element->getElementCount(); ++i) adopt(*element->getElement(i));
}

void ListView::resetParent(View* newParent) {
    View::setParent(newParent);
}

void ListView::adopt(Element& child) {
    if (!child.attributes->containsAttribute(AttrDataRole)) return;
    const std::string role = child.getAttribute(AttrDataRole)->str();
    ItemTemplate::turnItemsIntoDivs(child);
    const bool isTemplate = role == ListItem::RootKey && !templateRow_;
    const JRef<ListRow*> part =
        ListRow::create(*this, child, isTemplate ? ListRow::IgnoresMargins : ListRow::KeepsSideMargins);
    if (!part) return;
    children.push_back(part);

    const bool isBlock = child.tagId == TagDiv || child.tagId == TagEdiv;
    JRef<ListRow*>* end = role == "listheader" ? &header_ : role == "listfooter" ? &footer_ : nullptr;
    if (isTemplate) {
        templateRow_ = part;
        template_ = ItemTemplate(child.toXml(), getPage());
        const CSSTable& style = part->content().style;
        if (style.getMarginTop(rect.width) != 0 || style.getMarginLeft(rect.width) != 0)
            MarkupNotes::add(child,
                             "the margin of a list's template doesn't count: give it to a block inside");
        visitViews(*part,
                   [this](View& view) { hasControls_ |= (view.getWndStyle() & WndStyleFocusable) != 0; });
    } else if (end && !*end && isBlock) {
        *end = part;
        if (part->content().getAttribute(AttrDisplay)->equals("none")) {
            part->content().scriptStyles.put("display", "none");
            part->content().style.put("display", "none");
        }
    } else if (JRef<ListRow*>* face = strips_.faceFor(role)) {
        *face = part;
    }
}

ListRow* ListView::shownOrNull(const JRef<ListRow*>& part) {
    return part && part->content().isDisplayed() ? part.get() : nullptr;
}

void ListView::showPart(const JRef<ListRow*>& part, bool isShown) {
    if (!part) return;
    part->content().setCssStyleFromJS(newString("display"), newString(isShown ? "block" : "none"),
                                      StyleCodeDisplay);
}

void ListView::setDisplay(bool isShown) {
    isListDisplayed_ = isShown;
    scriptStyles.put("display", "block");
    style.put("display", "block");
    onStyleChanged(true);
}

void ListView::setTimeout(double milliseconds) {
    strips_.timeout = milliseconds < 0 ? PullStrips::DefaultTimeout : milliseconds / 1000;
}

// ---- Layout and native views

SizeExt ListView::setSize(int availableWidth, int availableHeight, int, int styleHeight) {
    rect.width = std::max(0, availableWidth);
    // The type of a block around may have changed.
    if (getIsNeedLayoutSubViews()) {
        for (const JRef<View*>& part : children) static_cast<ListRow&>(*part).content().markForLayout(true);
        for (const JRef<ListRow*>& row : builtRows()) row->content().markForLayout(true);
    }
    int heightOfParts = 0;
    for (const JRef<View*>& part : children) heightOfParts += static_cast<ListRow&>(*part).fit(rect.width);
    if (templateRow_) {
        // A template of empty texts has no height, and a row of no height would never come into sight.
        const int measured = templateRow_->rect.height;
        expectedRowHeight_ = measured > 0 ? measured : Utils::getPixelByDp(Palette::TouchHeight);
    }

    if (const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer()) {
        rect.height = container->rect.height;
    } else {
        rect.height = isSet(styleHeight)       ? styleHeight
                      : isSet(availableHeight) ? availableHeight
                                               : heightOfParts;
    }
    contentWidth = rect.width;
    contentHeight = rect.height;
    return {rect.width, rect.height};
}

void ListView::createSysView() {
    if (!isListDisplayed_ || !isDisplayed() || isHidden()) {
        if (sysView) sysView->removeFromSuperview();
        return;
    }
    BlockView::createSysView(false);
    const auto table = controller_->tableView();
    if (table->superview() != sysView.get()) sysView->addSubview(table);
    placeTable();
    // What a script has written into them while the list was hidden has none yet.
    for (const JRef<View*>& part : children) static_cast<ListRow&>(*part).needNativeViews();
    for (const JRef<ListRow*>& row : builtRows()) row->needNativeViews();
    showItemsWhenFree();
    controller_->reload();
}

void ListView::moveToNewPosition(RectExt to) {
    if (!sysView) return createSysView();
    sysView->setFrame(to.GetCGRect());
    updateContentSize();
    moveChildsToNewPosition();
}

void ListView::moveChildsToNewPosition() {
    if (!sysView) return;
    placeTable();
    controller_->followLayout();
}

void ListView::placeTable() {
    int top = 0, bottom = rect.height, y = 0;
    // A dialog stands on the screen, whatever block it is written in.
    for (const View* view = this; view->parent && view->getTagType() != TagDialog; view = view->parent) {
        const View& around = *view->parent;
        const auto* block = dynamic_cast<const BlockView*>(&around);
        y += view->rect.y;
        if (block && block->canScroll() && block->contentHeight > block->rect.height) break;
        if (!around.sysView && around.parent) continue;
        // Rows beyond its edges would never come into sight.
        top = std::max(top, -y);
        bottom = std::min(bottom, around.rect.height - y);
    }
    controller_->tableView()->setFrame(CGRect(0, top, rect.width, std::max(0, bottom - top)));
}

bool ListView::reloadRow(View* row) {
    row->setIsNeedLayout(true);
    moveChildsToNewPosition();
    return true;
}

bool ListView::describeRow(const View& row, TouchedThing& thing) const {
    const std::deque<JRef<ListItem*>>& items = controller_->items();
    const auto own =
        std::ranges::find_if(items, [&](const JRef<ListItem*>& item) { return item->row.get() == &row; });
    if (own == items.end()) return false;
    thing.before = static_cast<int>(own - items.begin());
    thing.behind = static_cast<int>(items.end() - own) - 1;
    thing.words = (*own)->text();
    if (thing.before > 0) thing.wordsBefore = own[-1]->text();
    if (thing.behind > 0) thing.wordsBehind = own[1]->text();
    return true;
}

void ListView::resetAllAttrsAndStyle(bool force) {
    View::resetAllAttrsAndStyle(force);
    for (const JRef<View*>& part : children) part->resetAllAttrsAndStyle(true);
    for (const JRef<ListRow*>& row : builtRows()) row->resetAllAttrsAndStyle(true);
    markForLayout(false);
}

void ListView::removeView() {
    for (const JRef<ListRow*>& row : builtRows()) row->removeView();
    BlockView::removeView();
}

int ListView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventScroll) return BlockView::handleOtherEvent(event);
    return strips_.follow(static_cast<ScrollEvent&>(event));
}

void ListView::wheelHasStopped() {
    // The script may close the page.
    const JRef<HtmlPage*> keptPage = getPage();
    const JRef<View*> kept = this;
    strips_.wheelHasStopped();
}

// ---- Rows

ListRow* ListView::parserJsonToView(ListItem& item) {
    if (item.row || !getPage()) return item.row.get();
    dropDistantRows();
    const bool wasUnfinished = std::exchange(RadioButtonView::isRowUnfinished, true);
    if (const JRef<HtmlDocument*> copy = template_.fill(item.record(), getPage()))
        item.row = ListRow::create(*this, *copy->getRootElement(), ListRow::IgnoresMargins);
    if (item.row) droppable_.emplace_back(&item);
    if (!awaited_.empty()) tickKept(item);
    if (!item.entered().empty() && item.row) {
        const std::vector<Field*> fields = item.row->fields();
        const ListItem::Entries entries = item.entered();
        item.setEntered({});
        for (const auto& [place, entry] : entries)
            if (place < std::ssize(fields) && fields[place]) fields[place]->setCacheValue(entry);
        item.isKept = true;
    }
    RadioButtonView::isRowUnfinished = wasUnfinished;
    if (item.row)
        for (RadioButtonView* button : viewsBelow<RadioButtonView>(*item.row))
            button->joinLate(item.ticksBefore);
    return item.row.get();
}

ListRow* ListView::ensureViewIsReady(ListItem& item) {
    ListRow* row = parserJsonToView(item);
    if (row) row->prepare(rect.width);
    item.isKept |= hasControls_;
    return row;
}

void ListView::dropDistantRows() {
    for (size_t left = droppable_.size(); left > 0 && droppable_.size() >= MostDroppableRows; --left) {
        ListItem* oldest = droppable_.front().get();
        droppable_.pop_front();
        if (!oldest || !oldest->row || oldest->isKept || oldest->row->isKnownToScripts) continue;
        if (oldest->row->isInTable()) {
            droppable_.emplace_back(oldest);
        } else {
            oldest->dropRow();
        }
    }
}

std::vector<JRef<ListRow*>> ListView::builtRows() const {
    std::vector<JRef<ListRow*>> rows;
    for (const auto* items : {&items_, &controller_->items()}) {
        for (const JRef<ListItem*>& item : *items) {
            if (item->row) rows.push_back(item->row);
        }
    }
    // Most are in both.
    const auto address = [](const JRef<ListRow*>& row) { return row.get(); };
    std::ranges::sort(rows, {}, address);
    rows.erase(std::ranges::unique(rows, {}, address).begin(), rows.end());
    return rows;
}

void ListView::tellAll(void (View::*event)()) {
    for (const JRef<View*>& part : std::vector(children))
        if (!isTemplate(*part)) (*part.*event)();
    for (const JRef<ListRow*>& row : builtRows()) (static_cast<View&>(*row).*event)();
}

std::vector<View*> ListView::rowsInOrder() const {
    std::vector<View*> rows = {getHeader()};
    for (const JRef<ListItem*>& item : controller_->items()) rows.push_back(item->row.get());
    rows.push_back(getFooter());
    std::erase(rows, nullptr);
    return rows;
}

void ListView::showNeighbourOf(const ListRow& row, bool after) {
    controller_->showNeighbourOf(row, after);
}

CheckBoxView* ListView::firstCheckBoxOf(View& row) {
    const std::vector<CheckBoxView*> boxes = viewsBelow<CheckBoxView>(row);
    return boxes.empty() ? nullptr : boxes.front();
}

void ListView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (!templateRow_ || !firstCheckBoxOf(*templateRow_)) return;
    for (const JRef<ListItem*>& item : items_) {
        takeLateEntries(*item);
        ListRow* row = parserJsonToView(*item);
        if (CheckBoxView* box = row ? firstCheckBoxOf(*row) : nullptr) box->getParagraphPostParams(params);
    }
}
