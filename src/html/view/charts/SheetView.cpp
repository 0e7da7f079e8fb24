#include "html/view/charts/SheetView.h"

#include "event/CallbackEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/charts/ChartData.h"
#include "html/view/charts/ChartGeometry.h"
#include "html/view/charts/ScrolledPicture.h"
#include "html/view/core/native/ScrollView.h"
#include "html/view/text/WrappedText.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "platform/views/CALayer.h"
#include "platform/views/KeyAnswers.h"

namespace {
constexpr unsigned BackgroundColor = 0xffdaeef3;
constexpr unsigned BorderColor = 0xff1f497d;
constexpr unsigned GridColor = 0xffc0c0c0;
constexpr unsigned Ink = 0xff000000;
constexpr int TextIndent = 2;
constexpr int EditorLines = 3;
constexpr int EditorInset = 8;     // what a text view keeps free around its text
constexpr int LowestEditor = 140;  // below the top of what is seen: the keyboard doesn't cover it there
}  // namespace

SheetView::SheetView(Element* source) : View(source), grid_(newString(textInside(*source))) {
    wndStyle = WndStyleFocusable;
}
SheetView::~SheetView() = default;

SizeExt SheetView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth >= 0 ? styleWidth : std::min(getPreferredSpan(0), availableWidth);
    rect.height = styleHeight >= 0 ? styleHeight : getPreferredSpan(1);
    return {rect.width, rect.height};
}

int SheetView::getPreferredSpan(int axis) {
    const Global& global = *Global::getGlobal();
    return axis == 0 ? global.getScreenWidth() : axis == 1 ? global.getScreenHeight() : 0;
}

void SheetView::createSysView() {
    showScrolledPicture(*this, grid_.size());
    // A double click selects a cell and edits it.
    if (sysView) static_cast<ScrollView&>(*sysView).setTakesDoubleTaps(true);
}

void SheetView::paint(Graphics* graphics, const RectExt&) {
    const auto [width, height] = grid_.size();
    if (width == 0) return;
    const RectExt shown = graphics->getClipBounds();
    const SheetCell first = grid_.cellAt(shown.getLocation());
    const SheetCell last = grid_.cellAt({rightOf(shown), bottomOf(shown)});
    const size_t endRow = std::min(last.row + 1, grid_.rowCount());
    const size_t endColumn = std::min(last.column + 1, grid_.columnCount());

    graphics->fillRectangle(BackgroundColor, {0, 0, width, height});
    for (size_t row = std::max<size_t>(first.row, 1); row < endRow; ++row) {
        const int y = grid_.rectOf({row, 0}).y;
        graphics->drawLine(GridColor, 0, y, width, y, 1, true);
    }
    for (size_t column = std::max<size_t>(first.column, 1); column < endColumn; ++column) {
        const int x = grid_.rectOf({0, column}).x;
        graphics->drawLine(GridColor, x, 0, x, height, 1, true);
    }
    graphics->drawLine(BorderColor, 0, 0, width, 0, 1, true);
    graphics->drawLine(BorderColor, 0, 0, 0, height, 1, true);
    graphics->drawRoundRect(Ink, grid_.rectOf(selected_), 0, 0, Utils::getPixelByDp(1));
    for (size_t row = first.row; row < endRow; ++row) {
        for (size_t column = first.column; column < endColumn; ++column) {
            RectExt cell = grid_.rectOf({row, column});
            cell.x += TextIndent;
            cell.width -= 2 * TextIndent;
            const JRef<String*> text =
                WrappedText::within(*grid_.font(), grid_.textOf({row, column}), cell.width, cell.height);
            graphics->drawString(grid_.font(), text, cell, Ink, AlignLeft | AlignMiddle);
        }
    }
}

int SheetView::handlePenUpEvent(PenUpEvent& event) {
    if (!View::handlePenUpEvent(event) || !sysView) return 0;
    const PointExt point = pointOf(event), scrolled = GetContentOffSet();
    const SheetCell tapped = grid_.cellAt({point.x + scrolled.x, point.y + scrolled.y});
    if (tapped == selected_) {
        if (!grid_.textOf(selected_)) return 0;
        openEditor();
    } else if (grid_.holds(tapped)) {
        closeEditor();
        selected_ = tapped;
        redrawSelf();
    }
    scrollToSelection();
    return 1;
}

int SheetView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventCallback) return 0;
    setSelectedText(static_cast<CallbackEvent&>(event).texts[0]);
    return 1;
}

void SheetView::setSelectedText(const JRef<String*>& text) {
    grid_.setText(selected_, text);
    if (sysView) createSysView();
}

void SheetView::setFocus(bool hasFocus) {
    View::setFocus(hasFocus);
    if (!hasFocus) closeEditor();
}

void SheetView::openEditor() {
    const JRef<View*> kept = this;  // the edit of a field that ends now may run a script
    if (HtmlPage* page = getPage()) page->setFocus(this);
    if (!getPage() || !sysView) return;
    const RectExt cell = grid_.rectOf(selected_);
    RectExt frame(std::max(0, cell.x - EditorInset), cell.y, cell.width + 2 * EditorInset,
                  std::max(cell.height, EditorLines * grid_.font()->getHeight()) + EditorInset);
    // That of the last row would hang out below the sheet, and be cut off there.
    const int foot = std::max(static_cast<int>(grid_.size().height), rect.height);
    frame.y = std::clamp(foot - frame.height, 0, frame.y);
    if (!editor_) {
        editor_ = std::make_shared<UITextView>();
        editor_->setBackgroundColor(UIColor::whiteColor());
        editor_->layer()->setBorderWidth(1);
        editor_->setFont(grid_.font()->getSysFont());
        editor_->setDelegate(WeakRef<UITextViewDelegate>(this));
        KeyAnswers::set(*editor_, nullptr, [this] { closeEditor(false); });
    }
    editor_->setFrame(frame.GetCGRect());
    editor_->setText(grid_.textOf(selected_)->str());
    sysView->addSubview(editor_);
    editor_->becomeFirstResponder();
    const PointExt offset = GetContentOffSet();
    if (frame.y > offset.y + LowestEditor) scrollTo({offset.x, frame.y - LowestEditor});
}

void SheetView::closeEditor(bool keepsText) {
    const std::shared_ptr<UITextView> editor = std::exchange(editor_, nullptr);
    if (!editor) return;
    editor->resignFirstResponder();
    editor->removeFromSuperview();
    if (keepsText) setSelectedText(newString(editor->text()));
}

bool SheetView::textViewHandlesTab(UITextView&, bool forward) {
    closeEditor();
    const SheetCell next{selected_.row, selected_.column + (forward ? 1 : -1)};
    if (!grid_.textOf(next)) return true;
    selected_ = next;
    redrawSelf();
    openEditor();
    scrollToSelection();
    return true;
}

void SheetView::scrollTo(PointExt offset) {
    if (auto* scroller = dynamic_cast<UIScrollView*>(sysView.get()))
        scroller->setContentOffset({CGFloat(offset.x), CGFloat(offset.y)});
}

void SheetView::scrollToSelection() {
    const RectExt cell = grid_.rectOf(selected_);
    const PointExt offset = GetContentOffSet();
    if (cell.x < offset.x)
        scrollTo({cell.x, offset.y});
    else if (rightOf(cell) > offset.x + rect.width)
        scrollTo({rightOf(cell) - rect.width, offset.y});
    else if (cell.y < offset.y)
        scrollTo({offset.x, cell.y});
}
