#include "html/view/table/TableParts.h"

#include <algorithm>

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/ViewFactory.h"
#include "html/view/core/InnerMarkup.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"

void TableParts::createChildren(BlockView& block, std::initializer_list<int> tags) {
    for (const JRef<View*>& old : std::exchange(block.children, {})) {
        old->removeView();
        old->parent = nullptr;
    }
    MarkupNotes::addSkipped(*block.element, tags);
    for (int i = 0; i < block.element->getElementCount(); ++i) {
        Element* element = block.element->getElement(i);
        if (std::ranges::find(tags, element->tagId) == tags.end()) continue;
        block.children.emplace_back(ViewFactory::create(element));
        block.children.back()->setParent(&block);
    }
}

JRef<View*> TableParts::createDetached(HtmlPage* page, const char* tag) {
    const JRef<HtmlDocument*> document = new HtmlDocument(page);
    document->loadXHtml(newString(std::string("<") + tag + "></" + tag + ">"));
    JRef<View*> view = ViewFactory::create(document->getRootElement().get());
    view->setParent(nullptr);
    return view;
}

bool TableParts::mayHold(const BlockView& block, const View& child) {
    for (const View* above = &block; above; above = above->parent) {
        if (above == &child) return false;
    }
    return child.getPage() && child.getPage() == block.getPage();
}

void TableParts::insert(BlockView& block, const JRef<View*>& child, int index) {
    Element& holder = *block.element;
    index = std::clamp(index, 0, holder.getElementCount());
    // Child elements without a view count for the one index, but not for the other.
    size_t position = index;
    if (block.children.size() != static_cast<size_t>(holder.getElementCount())) {
        position = 0;
        for (int i = 0; i < index && position < block.children.size(); ++i) {
            if (block.children[position]->getElement() == holder.getElement(i)) ++position;
        }
    }
    holder.children.insert(child->element, index);
    child->element->parent = &holder;
    holder.noteChange();
    block.children.insert(block.children.begin() + position, child);
    child->parent = &block;
    child->resetAllAttrsAndStyle(true);
    child->markForLayout(true);
    if (const auto* added = dynamic_cast<const BlockView*>(child.get())) InnerMarkup::bindToggles(*added);
}

void TableParts::detach(View& child) {
    auto* block = dynamic_cast<BlockView*>(child.parent);
    if (!block) return;
    child.removeFromSuperView();
    Element& holder = *block->element;
    for (int i = holder.getElementCount(); i-- > 0;) {
        if (holder.getElement(i) == child.getElement()) holder.children.removeAt(i);
    }
    holder.noteChange();
    child.element->parent = nullptr;
    child.parent = nullptr;
    std::erase_if(block->children, [&child](const JRef<View*>& each) { return each.get() == &child; });
}

int TableParts::alignmentOf(const View& view) {
    return view.attributes->getAttribute_Int(Global::getGlobal()->isNewApp() ? AttrTextAlign : AttrAlign, 0);
}

int TableParts::verticalAlignmentOf(const View& view) {
    return view.attributes->getAttribute_Int(Global::getGlobal()->isNewApp() ? AttrTextValign : AttrValign,
                                             0);
}

JRef<ImageExt*> TableParts::backgroundImageOf(View& view) {
    const JRef<String*> styled = view.style.getBackgroundImage();
    return view.getStyleImage(isEmpty(styled) ? view.getAttribute(AttrBackground) : styled);
}

void TableParts::paintBackground(Graphics& graphics, const RectExt& area, unsigned color,
                                 const JRef<ImageExt*>& image) {
    if (color >> 24) graphics.fillRectangle(color, area);
    if (image) graphics.drawImage(image, area);
}
