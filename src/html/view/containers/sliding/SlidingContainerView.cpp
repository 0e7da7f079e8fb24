#include "html/view/containers/sliding/SlidingContainerView.h"

#include <algorithm>
#include <cmath>

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/view/containers/sliding/SlidingContainerScrollView.h"
#include "html/view/core/InnerMarkup.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/core/PendingLayout.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Encodings.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int MostItems = 10;
constexpr int HeightWithoutItems = 200;  // on a screen 240 wide
constexpr double StepSeconds = 0.5;
constexpr unsigned White = 0xFFFFFFFF;
}  // namespace

SlidingContainerView::SlidingContainerView(Element* of) : BlockView(of) {
    View::parseBaseAttribute();
}

// Items.

void SlidingContainerView::setParent(View* newParent) {
    View::setParent(newParent);
    loadChindView();
}

void SlidingContainerView::loadChindView() {
    const std::vector<JRef<View*>> before = std::exchange(children, {});
    MarkupNotes::addSkipped(*element, {TagSlidingitem});
    for (int i = 0; i < element->getElementCount() && itemCount() < MostItems; ++i) {
        Element* const child = element->getElement(i);
        if (child->tagId != TagSlidingitem) continue;
        // An item that stays keeps its view, and with it what scripts have changed.
        const auto known =
            std::ranges::find_if(before, [&](const auto& item) { return item->getElement() == child; });
        if (known == before.end()) {
            addChild(new SlidingItemView(child), false);
        } else {
            children.push_back(*known);
        }
        itemAt(itemCount() - 1).setIndex(itemCount() - 1);
    }
    selectedIndex_ = children.empty() ? -1 : 0;
}

void SlidingContainerView::refresh() {
    loadChindView();
    if (sysView) scrollView().jumpTo(0);
    onStyleChanged(true);
}

JRef<View*> SlidingContainerView::selectedItem() const {
    return selectedIndex_ >= 0 && selectedIndex_ < itemCount() ? children[selectedIndex_] : nullptr;
}

void SlidingContainerView::endEditUnlessShown(const JRef<View*>& item) {
    // Keys must not go on into what is out of sight now.
    if (item && item != selectedItem()) HtmlPage::endEditIn(*item);
}

SlidingItemView* SlidingContainerView::getSlidingItemById(const JRef<String*>& itemId) const {
    for (int i = 0; i < itemCount(); ++i) {
        if (itemAt(i).getID()->equalsIgnoreCase(itemId)) return &itemAt(i);
    }
    return nullptr;
}

bool SlidingContainerView::addSlidingItem(const JRef<String*>& itemId, const JRef<String*>& markup,
                                          int index) {
    if (itemCount() >= MostItems || !getPage()) return false;
    const std::string idText = isEmpty(itemId) ? "" : "id=\"" + Utils::escapexml(itemId)->str() + "\" ";
    const MarkupFragment fragment(
        *this, newString("<slidingitem " + idText + ">" + cText(markup) + "</slidingitem>"),
        "slidingcontainer");
    if (fragment.isEmpty() || fragment.elements().front()->getElementCount() == 0) return false;

    const JRef<Element*> item = fragment.elements().front();
    item->parent = element.get();
    if (index >= 0 && index < itemCount()) {
        element->children.insert(item, element->children.indexOf(itemAt(index).element));
    } else {
        element->children.addElement(item);
    }
    element->noteChange();
    const JRef<View*> kept = this, shown = selectedItem();
    refresh();
    InnerMarkup::bindToggles(*this);
    endEditUnlessShown(shown);
    return true;
}

bool SlidingContainerView::removeSlidingItemAt(int index) {
    if (index < 0 || index >= itemCount()) return false;
    const JRef<View*> kept = this, shown = selectedItem();
    SlidingItemView& item = itemAt(index);
    item.removeView();
    item.parent = nullptr;
    item.element->parent = nullptr;  // a script may hold it longer
    element->children.remove(item.element);
    element->noteChange();
    refresh();
    endEditUnlessShown(shown);
    return true;
}

// Layout.

SizeExt SlidingContainerView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int width = std::max(0, styleWidth > SizeNotSet ? styleWidth : availableWidth);
    const JRef<String*> given = getAttribute(AttrChildwidth);
    bool isPercent = false;
    const int wanted = isEmpty(given) ? width : CSSTable::parseLength(given, isPercent, width);
    itemWidth_ = wanted < 0 ? width : std::clamp(wanted, width / 3, width);

    int highest = 0;
    for (int i = 0; i < itemCount(); ++i) {
        SlidingItemView& item = itemAt(i);
        if (getIsNeedLayoutSubViews()) item.markForLayout(true);
        highest = std::max(highest, item.layOutWithin(itemWidth_, styleHeight));
        item.clearLayoutMarks();
    }
    rect.width = width;
    rect.height = children.empty() ? Utils::getScreenHeightNum(HeightWithoutItems) : highest;
    if (styleHeight > SizeNotSet) rect.height = styleHeight;
    for (int i = 0; i < itemCount(); ++i) {
        itemAt(i).rect = {(width - itemWidth_) / 2 + i * itemWidth_, 0, itemWidth_, rect.height};
    }
    contentWidth = width + itemWidth_ * std::max(0, itemCount() - 1);
    contentHeight = rect.height;
    clearLayoutMarks();
    return {rect.width, rect.height};
}

// The native view.

SlidingContainerScrollView& SlidingContainerView::scrollView() const {
    return static_cast<SlidingContainerScrollView&>(*sysView);
}

std::shared_ptr<UIView> SlidingContainerView::needSysView() {
    if (sysView) return sysView;
    sysView = std::make_shared<SlidingContainerScrollView>([self = WeakRef<SlidingContainerView>(this)] {
        if (self) self->cameToRest();
    });
    return sysView;
}

void SlidingContainerView::createSysView() {
    if (!isDisplayed() || isHidden()) {
        removeFromSuperView();
        return;
    }
    needSysView();
    backgroundImage = getCSSBGImage();
    scrollView().setPicture(backgroundImage ? backgroundImage->getImage() : nullptr);
    scrollView().setBackgroundColor(toUIColor(style.getBackgroundColor(0)));
    if (const std::shared_ptr<UIView> above = parentSysView()) above->addSubview(sysView);
    for (const JRef<View*>& item : children) item->createSysView();
    placeScrollView();
    if (parent) parent->onChildSysViewCreated(this);
}

void SlidingContainerView::onChildSysViewCreated(View*) {
    scrollView().bringMarksToFront();
}

void SlidingContainerView::moveToNewPosition(RectExt) {
    if (!sysView) return createSysView();
    moveChildsToNewPosition();
    placeScrollView();
}

void SlidingContainerView::placeScrollView() {
    SlidingContainerScrollView& scroll = scrollView();
    const CGSize content{CGFloat(contentWidth), CGFloat(contentHeight)};
    const bool isResized =
        scroll.contentSize().width != content.width || scroll.frame().size.width != rect.width;
    scroll.setFrame(rect.GetCGRect());
    scroll.setContentSize(content);
    scroll.setPagingEnabled(itemWidth_ == rect.width);
    if (isResized) scroll.jumpTo(std::max(0, selectedIndex_) * itemWidth_);
    updatePageNum();
}

void SlidingContainerView::updatePageNum() {
    const auto colorOf = [this](const char* color, const char* opacity, float defaultOpacity) {
        const UIColor given = toUIColor(style.getColor(color, White));
        return given.colorWithAlphaComponent(given.alpha() * style.getOpacityForKey(opacity, defaultOpacity));
    };
    scrollView().setMarks({.count = attributes->getAttribute_Bool(AttrMark, true) ? itemCount() : 0,
                           .selected = selectedIndex_,
                           .areRound = !getAttribute(AttrMarktype)->equals("rect"),
                           .color = colorOf("mark-color", "mark-opacity", 0.4F),
                           .selectedColor = colorOf("mark-current-color", "mark-current-opacity", 1)});
    scrollView().limitFling((selectedIndex_ - 1) * itemWidth_, (selectedIndex_ + 1) * itemWidth_);
}

// Selecting.

void SlidingContainerView::cameToRest() {
    if (children.empty() || itemWidth_ < 1) return;
    // The nearest item, of two the lower one; but never more than one step from the selection.
    const int nearest = int(std::ceil(scrollView().contentOffset().x / itemWidth_ - 0.5));
    const int index =
        std::clamp(nearest, std::max(0, selectedIndex_ - 1), std::min(itemCount() - 1, selectedIndex_ + 1));
    const CGPoint rest{CGFloat(index * itemWidth_), 0};
    if (scrollView().contentOffset() != rest) scrollView().setContentOffset(rest, true);
    if (index != selectedIndex_) select(index);  // a short swipe springs back
}

void SlidingContainerView::setSelectedPageIndex(int index) {
    if (index == selectedIndex_ || index < 0 || index >= itemCount()) return;
    PendingLayout::flush();
    if (sysView) {
        const auto move = [&] { scrollView().jumpTo(index * itemWidth_); };
        std::abs(index - selectedIndex_) == 1 ? UIView::animateWithDuration(StepSeconds, move) : move();
    }
    select(index);
}

void SlidingContainerView::select(int index) {
    const JRef<View*> kept = this;
    if (index != selectedIndex_ && selectedIndex_ >= 0 && selectedIndex_ < itemCount())
        HtmlPage::endEditIn(itemAt(selectedIndex_));
    if (index >= itemCount()) return;  // a script of the edit that has ended has taken it out
    selectedIndex_ = index;
    if (sysView) updatePageNum();
    if (const ScriptObject callback = changeCallback) callback.call();
}
