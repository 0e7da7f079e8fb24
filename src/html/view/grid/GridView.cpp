#include "html/view/grid/GridView.h"

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/css/SkinInfo.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/grid/GridCell.h"
#include "markup/HtmlConst.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"

namespace {
constexpr int DefaultColumns = 4;
constexpr int MostColumns = 10;
constexpr int PaddingDp = 4;
constexpr float DefaultOpacity = 0.7F;
constexpr unsigned TextColor = 0xFF333333;
constexpr unsigned MarkedTextColor = 0xFFFF8800;

GridShowType showTypeOf(const JRef<String*>& name) {
    if (name && name->equalsIgnoreCase("img")) return GridShowType::Icon;
    return name && name->equalsIgnoreCase("text") ? GridShowType::Text : GridShowType::Mixed;
}
}  // namespace

GridView::GridView(Element* of) : BlockView(of) {
    parseBaseAttribute();
}

GridView::~GridView() = default;

// ---- Style

void GridView::loadSkinStyle() {
    copySkinStyle(TagGrid);
    const StyleMap ofSkin = skin ? StyleMap(skin->style) : StyleMap();
    int columns = attributes->getAttribute_Int(AttrCol, 0);
    if (columns < 1) columns = Utils::parseToInt(ofSkin.get("col"), 0);
    columns_ = columns < 1 ? DefaultColumns : std::min(columns, MostColumns);
    const JRef<String*> type = getAttribute(AttrShowtype);
    showType_ = showTypeOf(isEmpty(type) ? ofSkin.get("showtype") : type);
}

void GridView::initCssProperties() {
    const auto image = [this](const char* key, const JRef<ImageExt*>& otherwise) {
        JRef<ImageExt*> loaded;
        setImageWithImageName(style.getImageForKey(key), loaded, "");
        return loaded ? loaded : otherwise;
    };
    const CellLook normal{image("icon-top-overlay", nullptr), image("cell-background-image", nullptr),
                          style.getColor("cell-background-color", 0), style.getColor("color", TextColor)};
    const CellLook pressed{image("icon-top-click-overlay", normal.icon),
                           image("cell-background-click-image", normal.background),
                           style.getColor("cell-background-click-color", normal.backgroundColor),
                           style.getColor("click-color", MarkedTextColor)};
    const CellLook current{normal.icon, image("cell-background-current-image", normal.background),
                           style.getColor("cell-background-current-color", normal.backgroundColor),
                           style.getColor("current-color", MarkedTextColor)};
    look_ = {{normal, pressed, current},
             image("icon-bottom-overlay", nullptr),
             ResMng::getFont(0, style.getFontsize(16, false)),
             style.getOpacityForKey("cell-background-opacity", DefaultOpacity),
             Utils::getPixelByData(style.get("cell-background-radius"), false, 0, true)};
}

// ---- Cells

void GridView::setParent(View* newParent) {
    View::setParent(newParent);
    children.clear();
    selectedIndex_ = -1;
    MarkupNotes::addSkipped(*element, {TagCell});
    for (int i = 0; i < element->getElementCount(); ++i) {
        if (element->getElement(i)->tagId != TagCell) continue;
        const JRef<GridCell*> cell = new GridCell(element->getElement(i));
        cell->index = getCellCount();
        cell->isCurrent = cell->isCurrent && selectedIndex_ < 0;
        if (cell->isCurrent) selectedIndex_ = cell->index;
        addChild(cell, false);
    }
}

GridCell* GridView::getGridCellViewByIndex(int index) const {
    return index >= 0 && index < getCellCount() ? static_cast<GridCell*>(children[index].get()) : nullptr;
}

void GridView::setSelectedIndex(int index) {
    selectedIndex_ = index;
    for (int i = 0; i < getCellCount(); ++i) {
        GridCell& cell = *getGridCellViewByIndex(i);
        if (i != index && std::exchange(cell.isCurrent, false)) cell.redrawSelf();
    }
}

void GridView::onCellClicked(GridCell* cell) {
    pressedCell_ = cell;
    redrawSelf();
}

void GridView::setGridCellSize(int width) {
    const RectExt page = getPage() ? getPage()->rect : RectExt();
    const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer();
    const int containerHeight = container ? container->rect.height : 0;
    layout_ = GridLayout::of({
        .type = showType_,
        .width = width,
        .columns = columns_,
        .columnSpacing = std::max(0, style.getColspacing(page.width)),
        .rowSpacing = std::max(0, style.getRowspacing(page.height)),
        .lineHeight = look_.font->getHeight(),
        .padding = Utils::getPixelByDp(PaddingDp),
        .cell = {style.getCellWidth(page.width), style.getStyleHeightByKey("cell-height", containerHeight)},
        .icon = {style.getStyleWidthByKey("iconwidth", width),
                 style.getStyleHeightByKey("iconheight", containerHeight)},
    });
    for (int i = 0; i < getCellCount(); ++i) {
        children[i]->rect = layout_.cellAt(i);
        if (showType_ == GridShowType::Text) getGridCellViewByIndex(i)->setIsShowTip(false);
    }
    childrenHaveMoved();
}

SizeExt GridView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int width = std::max(0, styleWidth > SizeNotSet ? styleWidth : availableWidth);
    setGridCellSize(width);
    rect.width = contentWidth = width;
    contentHeight = layout_.heightFor(getCellCount());
    rect.height = styleHeight > SizeNotSet ? styleHeight : contentHeight;
    return {rect.width, rect.height};
}

// ---- Markup

JRef<String*> GridView::getInnerHtml() const {
    std::string markup;
    for (int i = 0; i < getCellCount(); ++i) markup += getGridCellViewByIndex(i)->markup(i == selectedIndex_);
    return newString(markup);
}

void GridView::insertCells(const std::vector<JRef<Element*>>& elements, int index) {
    int elementIndex = index == 0 ? 0 : element->getElementCount();
    for (const JRef<Element*>& added : elements) {
        added->tagId = TagCell;  // whatever its tag: nobody may take it for another kind of view
        added->name = HtmlConst::tagName(TagCell);
        added->parent = element.get();
        element->children.insert(added, elementIndex++);
        const JRef<View*> cell = new GridCell(added.get());
        children.insert(children.begin() + index++, cell);
        cell->setParent(this);
    }
    element->noteChange();
}

void GridView::cellsHaveChanged() {
    const bool hasSelection = selectedIndex_ >= 0;
    for (int i = 0; i < getCellCount(); ++i) {
        GridCell& cell = *getGridCellViewByIndex(i);
        cell.index = i;
        if (!hasSelection && cell.isCurrent) selectedIndex_ = i;
    }
    childrenHaveMoved();
    onStyleChanged(true);
}

void GridView::setInnerHtml(const JRef<String*>& markup) {
    const MarkupFragment fragment(*this, markup, "grid");
    if (fragment.isEmpty()) return;
    for (const JRef<View*>& cell : std::exchange(children, {})) {
        cell->removeView();
        cell->parent = nullptr;
        cell->element->parent = nullptr;
    }
    element->children.clear();
    selectedIndex_ = -1;
    pressedCell_ = nullptr;
    insertCells(fragment.elements(), 0);
    cellsHaveChanged();
}

bool GridView::appendHtml(const JRef<String*>& markup, bool atHead) {
    const MarkupFragment fragment(*this, markup, "grid");
    if (fragment.isEmpty()) return false;
    if (atHead && selectedIndex_ >= 0) selectedIndex_ += static_cast<int>(fragment.elements().size());
    insertCells(fragment.elements(), atHead ? 0 : getCellCount());
    cellsHaveChanged();
    return true;
}
