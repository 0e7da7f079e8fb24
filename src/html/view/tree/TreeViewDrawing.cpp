// Where the rows of a tree stand, what a point in them means, and how they are painted.
#include "event/ViewEvents.h"
#include "html/css/SkinManager.h"
#include "html/css/SkinStyle.h"
#include "html/view/core/native/ScrollView.h"
#include "html/view/rows/IconFit.h"
#include "html/view/tree/TreeView.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"

namespace {

constexpr int RowDp = 48;
constexpr int IconDp = 32;  // also the indentation of a level
constexpr int GapDp = 8;
constexpr int TitleDp = 26;
constexpr int TitleBandDp = 40;  // what a title adds to the height
constexpr unsigned TextColor = MAKE_RGB(51, 51, 51, 255);
constexpr unsigned LineColor = MAKE_RGB(100, 100, 100, 255);

int iconSide() {
    return Utils::getPixelByDp(IconDp);
}

void drawDashes(Graphics& graphics, PointExt from, PointExt to) {
    graphics.drawLine(LineColor, from.x, from.y, to.x, to.y, 1, false);
}

}  // namespace

// ---- Style

void TreeView::initCssProperties() {
    readPaddings();
    const int flags = style.getFontWeight(0) ? FontBold : style.getFontStyle(0);
    const int size = style.getFontsize(20, false);
    if (!font || font->flags != flags || font->size != size) {
        font = ResMng::getFont(flags, size);
        root_->visit([](Tree_Item& item) { item.captionWidth = -1; });
    }
    fontColor = style.getFontcolor(TextColor);
    backgroundColor = style.getBackgroundColor(0);
    rowHeight_ = std::max(Utils::getPixelByDp(RowDp), lineHeight());
}

void TreeView::loadImages() {
    const auto load = [this](JRef<ImageExt*>& icon, int attributeId, const char* key,
                             const char* bundleName) {
        setImageWithImageNameAndDefaultImage(getAttribute(attributeId), icon, styleImage(key, bundleName));
    };
    load(leafIcon_, AttrIconleaf, "iconleaf", "");
    load(openIcon_, AttrIconopen, "iconopen", "deploy_tree.png");
    load(closeIcon_, AttrIconclose, "iconclose", "undeploy_tree.png");
    backgroundImage = getCSSBGImage();
    boxLook_ = {};
    if (const JRef<SkinInfo*> boxSkin = SkinStyle::find(*this, SkinCheckBox)) boxLook_.take(boxSkin->style);
    boxLook_.take(style, "checkbox-");
    boxLook_.radius = style.getBorderRadius(boxLook_.radius, true);
}

// ---- Layout

int TreeView::titleHeight() const {
    return titleImage_ || !isEmpty(getAttribute(AttrTitle)) ? Utils::getPixelByDp(TitleDp) : 0;
}

void TreeView::addRows(Tree_Item& item, int parentRow, int depth, bool isLast) {
    const int index = static_cast<int>(rows_.size());
    rows_.push_back({&item, parentRow, depth, isLast});
    if (item.captionWidth < 0) item.captionWidth = widthOfText(item.caption);
    contentWidth = std::max(contentWidth,
                            columnsOf(rows_.back()).caption + item.captionWidth + Utils::getPixelByDp(GapDp));
    if (!item.GetDeploy()) return;
    for (const JRef<Tree_Item*>& child : item.children())
        addRows(*child, index, depth + 1, &child == &item.children().back());
}

TreeView::Columns TreeView::columnsOf(const Row& row) const {
    const Tree_Item& item = *row.item;
    const int step = iconSide() + Utils::getPixelByDp(GapDp), indent = row.depth * iconSide();
    if (item.showsCheckBox()) {
        const int second = indent + step;
        return {indent, indent, checkboxOnRight_ ? indent : second, checkboxOnRight_ ? second : indent,
                second + step};
    }
    // A leaf among items with boxes keeps its caption in line with theirs.
    const bool skipsBox = item.checkboxKind == Tree_Item::BoxPlaceholder && !item.hasChildren() && !checkbox_;
    const int first = indent + (skipsBox ? step : 0);
    return {indent, first, first, first, first + step};
}

SizeExt TreeView::setSize(int availableWidth, int, int styleWidth, int) {
    rows_.clear();
    contentWidth = 0;
    addRows(*root_, -1, 0, true);
    contentHeight = static_cast<int>(rows_.size()) * rowHeight_;
    const bool hasBand = titleHeight() > 0 || attributes->containsAttribute(AttrDistitle);
    const int band = hasBand ? Utils::getPixelByDp(TitleBandDp) : 0;
    return takeSize(styleWidth, SizeNotSet, availableWidth, contentHeight + band);
}

void TreeView::createSysView() {
    FormControl::createSysView();
    rememberOpener();
    if (!sysView) return;
    if (!rowsView_) {
        rowsView_ = std::make_shared<ScrollView>(CGRect());
        rowsView_->setWnd(WeakRef<Module>(this));
    }
    placeNativeParts();
    if (rowsView_->superview() != sysView.get()) sysView->addSubview(rowsView_);
}

void TreeView::placeNativeParts() {
    if (!rowsView_) return;
    const int top = titleHeight(), over = std::max(0, contentWidth - rect.width);
    rowsView_->setFrame(CGRect(0, top, rect.width, rect.height - top));
    rowsView_->setContentSize({CGFloat(rect.width + over), CGFloat(rect.height - top)});
    rowsView_->setScrollEnabled(over > 0);
    rowsView_->setNeedsDisplay();
}

// ---- Touches

int TreeView::partAt(PointExt point) {
    const int y = point.y - titleHeight();
    if (disabled || !rowsView_ || y < 0 || y >= contentHeight) return DeadPart;
    const int index = y / rowHeight_, x = point.x + static_cast<int>(rowsView_->contentOffset().x);
    const std::optional<TapKind> kind = tapKindAt(rows_[size_t(index)], x, y % rowHeight_);
    return kind ? index * TapKindCount + *kind : DeadPart;
}

std::optional<TreeView::TapKind> TreeView::tapKindAt(const Row& row, int x, int y) const {
    const Tree_Item& item = *row.item;
    const Columns at = columnsOf(row);
    const int side = iconSide(), gap = Utils::getPixelByDp(GapDp);
    const bool isBoxFirst = item.showsCheckBox() && !checkboxOnRight_;
    const bool isOnIcon = isBoxFirst ? x >= at.first + side : x > at.first && x <= at.first + side;
    if (isOnIcon && item.hasChildren()) return TapExpander;
    if (!item.showsCheckBox()) return isOnIcon ? std::nullopt : std::optional(TapText);
    if (RectExt(at.box, (rowHeight_ - side) / 2, side, side).contains(x, y)) return TapCheckBox;
    if (x > at.box + side + gap + (isBoxFirst ? side : 0)) return TapText;
    return std::nullopt;
}

RectExt TreeView::tappedPart() {
    const auto row =
        std::ranges::find(rows_, focusItem_.get(), [](const Row& each) { return each.item.get(); });
    const int index = row == rows_.end() ? 0 : static_cast<int>(row - rows_.begin());
    return {0, titleHeight() + index * rowHeight_, rect.width, rowHeight_};
}

// ---- Painting

int TreeView::handleDrawEvent(DrawEvent& event) {
    // The own native view, which lies below the rows, is always painted first.
    if (event.sender != rowsView_.get()) return FormControl::handleDrawEvent(event);
    const int first = std::max(0, event.clipY / rowHeight_);
    const int end =
        std::min((event.clipY + event.clipHeight) / rowHeight_ + 1, static_cast<int>(rows_.size()));
    for (int i = first; i < end; ++i) paintRow(*event.graphics, i);
    return 1;
}

void TreeView::paint(Graphics* graphics, const RectExt& area) {
    graphics->fillRectangle(backgroundColor, area);
    graphics->drawImage(backgroundImage, area);
    const int height = titleHeight();
    if (height == 0) return;
    const RectExt picture = titleImage_ ? IconFit::sized(*titleImage_, 0, height) : RectExt();
    graphics->drawImage(titleImage_, picture);
    const int left = titleImage_ ? std::max(height, picture.width) : 0;
    graphics->drawSingleLineString(ResMng::getFont(style.getFontWeight(0), style.getFontsize(22, true)),
                                   getAttribute(AttrTitle), {left, 0, area.width - left, height}, fontColor,
                                   AlignLeft, AlignMiddle);
}

void TreeView::paintRow(Graphics& graphics, int index) {
    const Row& row = rows_[size_t(index)];
    const Tree_Item& item = *row.item;
    const Columns at = columnsOf(row);
    const int side = iconSide(), top = index * rowHeight_, middle = top + rowHeight_ / 2;
    const auto slot = [&](int x) { return RectExt(x, middle - side / 2, side, side); };

    paintConnectors(graphics, row, top);
    if (at.first > at.indent) drawDashes(graphics, {at.indent, middle}, {at.first, middle});
    if (item.hasChildren()) {
        graphics.drawImage(item.GetDeploy() ? openIcon_ : closeIcon_, slot(at.icon));
    } else if (leafIcon_) {
        graphics.drawImage(leafIcon_, slot(at.icon));
    } else {
        drawDashes(graphics, {at.icon, middle}, {at.icon + side, middle});
    }
    if (item.showsCheckBox()) boxLook_.paint(*this, graphics, slot(at.box), item.checkBox, !isUsable());

    const bool isHighlighted = isFocusHighlighted_ && &item == focusItem_.get();
    const unsigned color = isHighlighted ? style.getFontFoucsColor(fontColor) : fontColor;
    graphics.drawSingleLineString(font, item.caption,
                                  {at.caption, top, contentWidth - at.caption, rowHeight_ - 1},
                                  isUsable() ? color : QuietColor, AlignLeft, AlignMiddle);
}

void TreeView::paintConnectors(Graphics& graphics, const Row& row, int top) const {
    if (row.depth == 0) return;
    const auto stemOf = [](const Row& child) { return child.depth * iconSide() - iconSide() / 2; };
    const int middle = top + rowHeight_ / 2, bottom = top + rowHeight_;
    drawDashes(graphics, {stemOf(row), middle}, {row.depth * iconSide(), middle});
    drawDashes(graphics, {stemOf(row), top}, {stemOf(row), row.isLast ? middle : bottom});
    // The lines that pass this row on their way to later siblings of the items above.
    for (const Row* above = &rows_[size_t(row.parentRow)]; above->depth > 0;
         above = &rows_[size_t(above->parentRow)]) {
        if (!above->isLast) drawDashes(graphics, {stemOf(*above), top}, {stemOf(*above), bottom});
    }
}
