#include "Classes/common/RowListView.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"

RowListView::RowListView(WeakRef<UITableViewDataSource> source, WeakRef<UITableViewDelegate> delegate)
    : table_(std::make_shared<UITableView>()), state_(std::make_shared<StateView>()) {
    table_->setBackgroundColor(Look::color(Palette::Background));
    table_->setSeparatorStyle(UITableViewCellSeparatorStyle::None);
    table_->setDataSource(source);
    table_->setDelegate(delegate);
    addSubview(table_);
    addSubview(state_);
}

void RowListView::layoutSubviews() {
    table_->setFrame(bounds());
    state_->setFrame(bounds());
}

ListCell::ListCell(const std::string& reuseIdentifier)
    : UITableViewCell(UITableViewCellStyle::Default, reuseIdentifier),
      lineColor_(Look::color(Palette::Separator)),
      lineInset_(Palette::Margin) {
    setBackgroundColor(Look::color(Palette::Surface));
    setHighlightColor(Look::color(Palette::AccentTint));
}

void ListCell::setLine(const UIColor& color, CGFloat inset) {
    lineColor_ = color;
    lineInset_ = inset;
    setNeedsDisplay();
}

void ListCell::placeTexts(UIView& first, UIView& second, CGFloat left, CGFloat width) const {
    constexpr CGFloat Gap = 4;
    const CGFloat upper = Look::heightOf(first, width), lower = Look::heightOf(second, width);
    const CGFloat top = std::floor((bounds().size.height - upper - (lower > 0 ? Gap + lower : 0)) / 2);
    first.setFrame({left, top, width, upper});
    second.setFrame({left, top + upper + Gap, width, lower});
}

void ListCell::drawRect(const CGRect& dirty, CGContext& context) {
    UITableViewCell::drawRect(dirty, context);
    context.setFillColor(lineColor_);
    context.fillRect({lineInset_, bounds().bottom() - 1, bounds().size.width - lineInset_, 1});
}
