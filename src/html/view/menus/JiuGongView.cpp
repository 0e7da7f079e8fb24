#include "html/view/menus/JiuGongView.h"

#include "event/ViewEvents.h"
#include "html/MarkupNotes.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/native/ScrollView.h"
#include "html/view/core/native/canvas.h"
#include "html/view/menus/MenuItem.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "platform/graphics/CGContext.h"

namespace {

constexpr int Columns = 3;
// In pixels.
constexpr int Gap = 2;
constexpr int ButtonSide = 50;
constexpr int Radius = 8;
constexpr int Slack = 4;  // what scrolls is at least so much larger than its view, so that it always yields

constexpr unsigned White = MAKE_RGB(255, 255, 255, 255);
constexpr unsigned HighlightColor = MAKE_RGB(255, 157, 27, 255);
constexpr unsigned HighlightBorder = MAKE_RGB(179, 179, 179, 255);

/// The largest square in the middle of a box that keeps a margin.
RectExt squareIn(int width, int height, int margin) {
    const int side = std::max(0, std::min(width, height) - 2 * margin);
    return {(width - side) / 2, (height - side) / 2, side, side};
}

RectExt movedTo(const RectExt& inner, const RectExt& place) {
    return {place.x + inner.x, place.y + inner.y, inner.width, inner.height};
}

RectExt buttonRect(size_t index) {
    return {(ButtonSide + Gap) * static_cast<int>(index) + Gap, 0, ButtonSide, ButtonSide};
}

}  // namespace

JiuGongView::JiuGongView(Element* of) : View(of) {
    for (const Element* pageElement : MenuItem::entriesOf(*of)) {
        MarkupNotes::addEmpty(*pageElement);
        JiuGongPage page{
            .button = {pageElement->getAttribute(AttrImg), pageElement->getAttribute(AttrButtontext)}};
        for (const Element* cell : MenuItem::entriesOf(*pageElement)) {
            page.cells.push_back({cell->getAttribute(AttrImg), cell->getAttribute(AttrText),
                                  cell->getAttribute(AttrHref), cell->getAttribute(AttrTarget)});
        }
        pageList_.push_back(std::move(page));
    }
    cellForm_.font = ResMng::getFont(FontBold, 14);
    cellForm_.textColor = attributes->getAttribute_Color(AttrCelltextcolor, White);
    cellForm_.wraps = true;
    buttonForm_.font = ResMng::getFont(FontBold, 12);
    buttonForm_.textColor = attributes->getAttribute_Color(AttrPagetextcolor, White);
}

JiuGongView::~JiuGongView() = default;

// ---- Layout

SizeExt JiuGongView::setSize(int availableWidth, int, int, int) {
    if (!isDisplayed()) return {};
    rect.width = availableWidth;
    rect.height = BlockView::heightAround(*this);
    const int barHeight = pageList_.empty() ? 0 : ButtonSide;
    gridRect_.set(0, 0, rect.width, std::max(0, rect.height - barHeight));
    pageBarRect_.set(0, gridRect_.height, rect.width, barHeight);
    cellSide_ = std::max(0, (rect.width - (Columns + 1) * Gap) / Columns);

    const int cellLine = cellForm_.font->getHeight(), buttonLine = buttonForm_.font->getHeight();
    cellForm_.icon = squareIn(cellSide_, cellSide_ - cellLine, 15);
    cellForm_.text.set(0, cellSide_ - cellLine, cellSide_, cellLine);
    buttonForm_.icon = squareIn(ButtonSide, ButtonSide - Gap - buttonLine, 5);
    buttonForm_.text.set(0, ButtonSide - Gap - buttonLine, ButtonSide, buttonLine);
    return {rect.width, rect.height};
}

RectExt JiuGongView::cellRect(int index) const {
    const int step = cellSide_ + Gap;
    return {index % Columns * step + Gap, index / Columns * step + Gap, cellSide_, cellSide_};
}

int JiuGongView::GetContentHeight() const {
    const int count = pageList_.empty() ? 0 : static_cast<int>(pageList_[currentPage_].cells.size());
    const int rows = (count + Columns - 1) / Columns;
    return std::max((cellSide_ + Gap) * rows + Gap, gridRect_.height + Slack);
}

void JiuGongView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    if (!gridScrollView_) {
        gridScrollView_ = std::make_shared<ScrollView>(CGRect());
        gridScrollView_->setWnd(WeakRef<Module>(this));
    }
    sysView->addSubview(gridScrollView_);
    placeNativeParts();
    pageChange(0);
}

void JiuGongView::placeNativeParts() {
    if (!gridScrollView_) return;
    gridScrollView_->setFrame(gridRect_.GetCGRect());
    gridScrollView_->setContentSize({CGFloat(gridRect_.width), CGFloat(GetContentHeight())});
    if (!pageList_.empty()) createPageBar();
    sysView->setNeedsDisplay();
}

void JiuGongView::createPageBar() {
    if (!pageBarScrollView_) {
        pageBarScrollView_ = std::make_shared<ScrollView>(CGRect());
        pageBarCanvas_ = std::make_shared<canvas>(CGRect());
        pageBarCanvas_->setWnd(WeakRef<Module>(this));
        pageBarScrollView_->addSubview(pageBarCanvas_);
    }
    const int buttons = buttonRect(pageList_.size()).x;
    const int content = std::max(buttons, pageBarRect_.width + Slack);
    pageBarScrollView_->setFrame(pageBarRect_.GetCGRect());
    pageBarScrollView_->setContentSize({CGFloat(content), CGFloat(ButtonSide)});
    pageBarCanvas_->setFrame(CGRect((content - buttons) / 2, 0, buttons, ButtonSide));
    sysView->addSubview(pageBarScrollView_);
}

void JiuGongView::pageChange(int page) {
    currentPage_ = static_cast<size_t>(page);
    gridScrollView_->setContentSize({CGFloat(gridRect_.width), CGFloat(GetContentHeight())});
    gridScrollView_->setContentOffset({0, 0});
    sysView->setNeedsDisplay();
}

// ---- Drawing

int JiuGongView::handleDrawEvent(DrawEvent& event) {
    if (!sysView) return 0;
    if (event.sender == sysView.get()) {
        paintBG(*event.graphics);
    } else if (event.sender == pageBarCanvas_.get()) {
        paintPageBar(*event.graphics);
    } else if (event.sender == gridScrollView_.get() && !pageList_.empty()) {
        paintCells(*event.graphics, event.clipRect());
    }
    return 0;
}

void JiuGongView::paintBG(Graphics& graphics) {
    if (!backgroundImage) backgroundImage = getCSSBGImage();
    if (!backgroundImage) backgroundImage = getJImage(getAttribute(AttrBackground)->c_str(), false);
    graphics.drawImage(backgroundImage, {0, 0, gridRect_.width, gridRect_.height + ButtonSide});
    if (pageList_.empty()) return;
    if (!buttonImage_) buttonImage_ = getJImage(getAttribute(AttrButtonimg)->c_str(), false);
    graphics.drawImage(buttonImage_, pageBarRect_);
}

void JiuGongView::paintCells(Graphics& graphics, const RectExt& clip) {
    JiuGongPage& page = pageList_[currentPage_];
    const int step = cellSide_ + Gap;
    const int first = std::max(0, clip.y / step) * Columns;
    const int end =
        std::min(((clip.y + clip.height) / step + 1) * Columns, static_cast<int>(page.cells.size()));
    for (int i = first; i < end; ++i)
        drawCell(page.cells[size_t(i)], graphics, cellForm_, cellRect(i), i == page.selectedCell);
}

void JiuGongView::paintPageBar(Graphics& graphics) {
    for (size_t i = 0; i < pageList_.size(); ++i)
        drawCell(pageList_[i].button, graphics, buttonForm_, buttonRect(i), i == currentPage_);
}

void JiuGongView::drawCell(JiuGongCell& cell, Graphics& graphics, const TileForm& form, const RectExt& place,
                           bool isHighlighted) {
    if (isHighlighted) graphics.drawRoundRect(HighlightBorder, place, Radius, HighlightColor, 1);
    if (!cell.image) cell.image = getJImage(cell.imagePath->c_str(), false);
    RectExt icon = movedTo(form.icon, place), text = movedTo(form.text, place);
    const UIFont& font = form.font->getSysFont();
    const bool isLong = form.wraps && font.widthOfText(cText(cell.text)) > text.width;
    if (isLong) {
        // The second line stands in the margin below the picture, which moves into the one above.
        icon.y -= text.height / 4;
        text.y -= text.height;
        text.height *= 2;
    }
    graphics.drawImage(cell.image, icon);
    CGContext& context = *graphics.getContext();
    context.setFillColor(toUIColor(form.textColor));
    context.drawText(cText(cell.text), text.GetCGRect(), font,
                     isLong ? UILineBreakModeTailTruncation : UILineBreakModeClip, UITextAlignmentCenter,
                     isLong ? 2 : 1);
}

// ---- Touches

int JiuGongView::partAt(PointExt point) {
    if (pageList_.empty() || !gridScrollView_ || point.y >= gridRect_.height) return DeadPart;
    const int y = point.y + static_cast<int>(gridScrollView_->contentOffset().y), step = cellSide_ + Gap;
    const int index = y / step * Columns + point.x / step;
    const bool isCell = index >= 0 && index < std::ssize(pageList_[currentPage_].cells);
    return isCell && cellRect(index).contains(point.x, y) ? index : DeadPart;
}

int JiuGongView::handlePenDownEvent(PenDownEvent& event) {
    if (pageBarCanvas_ && event.source == pageBarCanvas_.get()) {
        penDownPageBar(event);
        return 1;
    }
    if (const int cell = partAt(pointOf(event)); cell >= 0) pageList_[currentPage_].selectedCell = cell;
    return View::handlePenDownEvent(event);
}

void JiuGongView::penDownPageBar(const PenDownEvent& event) {
    for (size_t i = 0; i < pageList_.size(); ++i) {
        if (!buttonRect(i).contains(event.x, event.y)) continue;
        if (i != currentPage_) pageChange(static_cast<int>(i));
        return;
    }
}

void JiuGongView::onTap(int cell) {
    const JiuGongCell& tapped = pageList_[currentPage_].cells[size_t(cell)];
    openLink(tapped.href, tapped.target);
}
