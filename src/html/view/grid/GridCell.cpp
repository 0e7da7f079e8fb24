#include "html/view/grid/GridCell.h"

#include "html/HtmlPage.h"
#include "html/view/grid/GridCellView.h"
#include "html/view/grid/GridView.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/Encodings.h"
#include "os/utils/Paths.h"
#include "platform/graphics/CGContext.h"

namespace {
constexpr double TapDelay = 0.1;  // seconds for which even the quickest tap is seen
}

GridCell::GridCell(Element* of)
    : View(of),
      isCurrent(attributes->getAttribute_Bool(AttrSelected, false)),
      target_(Utils::getTargetType(static_cast<char>(Utils::getTarget(getAttribute(AttrTarget))))),
      tipText_(getAttribute(AttrTiptext)),
      showsTip_(attributes->getAttribute_Bool(AttrIsshowtip, false)) {
    href = getAttribute(AttrHref);
    setImageWithImageName(getAttribute(AttrIcon), icon_, "");
}

GridCell::~GridCell() = default;

GridView* GridCell::grid() const {
    return dynamic_cast<GridView*>(parent);
}

void GridCell::createSysView() {
    if (!grid()) return;
    if (!sysView) sysView = std::make_shared<GridCellView>(*this);
    View::createSysView();
    drawTip();
}

void GridCell::moveToNewPosition(RectExt to) {
    View::moveToNewPosition(to);
    drawTip();
}

void GridCell::paint(Graphics* graphics, const RectExt& area) {
    const GridView* holder = grid();
    if (!holder) return;
    const GridView::Look& look = holder->look();
    const GridLayout& layout = holder->layout();
    const GridCell* pressed = holder->pressedCell();
    const CellLook& state = look.states.of(pressed == this         ? CellState::Pressed
                                           : isCurrent && !pressed ? CellState::Current
                                                                   : CellState::Normal);
    CGContext& context = *graphics->getContext();
    if (state.backgroundColor) {
        context.setFillColor(toUIColor(state.backgroundColor).colorWithAlphaComponent(look.opacity));
        context.fillPath(CGPath::withRoundedRect(area.GetCGRect(), look.radius));
    }
    const auto draw = [graphics](const JRef<ImageExt*>& image, const RectExt& place) {
        if (image && place.width > 0 && place.height > 0) graphics->drawImage(image, place);
    };
    draw(state.background, area);
    draw(look.belowIcon, layout.background);
    draw(icon_, layout.icon);
    draw(state.icon, layout.background);
    if (layout.text.width <= 0) return;
    context.setFillColor(toUIColor(state.textColor));
    context.drawText(withLineBreaks(getAttribute(AttrText)->str()), layout.text.GetCGRect(),
                     look.font->getSysFont(), UILineBreakModeClip, UITextAlignmentCenter, 1);
}

// ---- Touches

void GridCell::onPressChanged() {
    if (GridView* holder = grid()) holder->onCellClicked(isPressed() ? this : nullptr);
}

void GridCell::onTap(int) {
    if (GridView* holder = grid()) holder->onCellClicked(this);
    RunLoop::main().callAfter(TapDelay, this, [this] { finishTap(); });
}

void GridCell::finishTap() {
    GridView* holder = grid();
    // The link may close the page or replace the cells.
    const JRef<HtmlPage*> keptPage = getPage();
    const JRef<View*> kept = this;
    if (!holder || !keptPage) return;
    // With two fingers the other tile may have opened its page since.
    if (!sysView || !sysView->window()) return holder->onCellClicked(nullptr);
    isCurrent = true;
    holder->onCellClicked(nullptr);
    holder->setSelectedIndex(index);
    openLink(href, target_);
}

// ---- The tip bubble

void GridCell::setIsShowTip(bool shows) {
    showsTip_ = shows;
    drawTip();
}

void GridCell::setTipText(const JRef<String*>& text) {
    tipText_ = text;
    drawTip();
}

void GridCell::drawTip() {
    if (!tip_ && showsTip_ && sysView && grid()) tip_ = new TipView(*sysView, *grid());
    if (!tip_) return;
    tip_->setText(tipText_->str());
    tip_->setHidden(!showsTip_);
    tip_->getUiView();
}

std::string GridCell::markup(bool isSelected) const {
    std::string text = "<cell ";
    const auto add = [&text](const char* attribute, const JRef<String*>& written) {
        if (!isEmpty(written)) text += attribute + ("=\"" + Utils::escapexml(written)->str()) + "\" ";
    };
    add("id", id);
    add("name", getAttribute(AttrName));
    add("text", getAttribute(AttrText));
    add("href", href);
    if (showsTip_) add("isshowtip", newString("true"));
    add("tiptext", tipText_);
    add("icon", getAttribute(AttrIcon));
    add("target", target_);
    if (isSelected) add("selected", newString("true"));
    return text + "/>\r\n";
}
