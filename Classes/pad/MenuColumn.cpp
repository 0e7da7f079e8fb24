#include "Classes/pad/MenuColumn.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "Classes/common/TapControl.h"
#include "platform/views/CALayer.h"

namespace {
constexpr CGFloat WideFrom = 160;
constexpr double SlideTime = 0.25;
}  // namespace

class MenuColumn::Entry : public TapControl {
  public:
    Entry(const std::string& title, Icon icon)
        : icon_(std::make_shared<IconView>(icon, UIColor())), label_(Look::label(Look::Text::Body, title)) {
        layer()->setCornerRadius(Palette::CardRadius);
        addSubview(icon_);
        addSubview(label_);
        stateChanged();
    }
    void layoutSubviews() override {
        const auto [width, height] = bounds().size;
        const bool isWide = width >= WideFrom;
        const CGFloat top = std::floor((height - 44) / 2);
        label_->setFont(UIFont::systemFontOfSize(isWide ? Palette::BodySize : Palette::CaptionSize + 1));
        label_->setTextAlignment(isWide ? UITextAlignmentLeft : UITextAlignmentCenter);
        icon_->setFrame(isWide ? CGRect(Palette::Margin, 0, IconView::Size, height)
                               : CGRect(0, top, width, IconView::Size));
        label_->setFrame(isWide ? CGRect(54, 0, width - 54, height) : CGRect(0, top + 27, width, 18));
    }

  private:
    void stateChanged() override {
        icon_->setColor(Look::color(isSelected() ? Palette::Accent : Palette::SecondaryText));
        label_->setTextColor(Look::color(isSelected() ? Palette::Accent : Palette::Text));
        setBackgroundColor(Look::color(isHighlighted() && !isSelected() ? Palette::Background : 0));
    }

    std::shared_ptr<IconView> icon_;
    std::shared_ptr<UILabel> label_;
};

MenuColumn::MenuColumn(CGFloat step, std::function<void(int)> tapped)
    : step_(step), tapped_(std::move(tapped)), mark_(std::make_shared<UIView>()) {
    mark_->setBackgroundColor(Look::color(Palette::AccentTint));
    mark_->layer()->setCornerRadius(Palette::CardRadius);
    mark_->setHidden(true);
    addSubview(mark_);
}

void MenuColumn::add(const char* titleKey, Icon icon) {
    const auto entry = std::make_shared<Entry>(NSLocalizedString(titleKey), icon);
    entry->onTap(this, [this, index = static_cast<int>(entries_.size())] { tapped_(index); });
    entries_.push_back(entry);
    addSubview(entry);
    setNeedsLayout();
}

void MenuColumn::mark(int index) {
    const bool slides = std::exchange(marked_, index) != None;
    for (int i = 0; const auto& entry : entries_) entry->setSelected(i++ == index);
    mark_->setHidden(index == None);
    if (index != None) animateWithDuration(slides ? SlideTime : 0, [&] { mark_->setFrame(placeOf(index)); });
}

CGRect MenuColumn::placeOf(int index) const {
    const CGFloat width = bounds().size.width;
    return CGRect(0, index * step_, width, step_).inset(width >= WideFrom ? 12 : 5, 2);
}

void MenuColumn::layoutSubviews() {
    for (int i = 0; const auto& entry : entries_) entry->setFrame(placeOf(i++));
    if (marked_ != None) mark_->setFrame(placeOf(marked_));
}
