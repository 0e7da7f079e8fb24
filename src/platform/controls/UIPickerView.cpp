#include "platform/controls/UIPickerView.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/controls/UILabel.h"
#include "platform/graphics/CGContext.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/UIGestureRecognizer.h"

/// One column: rows that scroll under the band in the middle and stop on it.
class UIPickerView::Wheel : public UIScrollView, public UIScrollViewDelegate {
  public:
    Wheel(UIPickerView& owner, int component) : owner_(owner), component_(component) {
        setShowsVerticalScrollIndicator(false);
        setAlwaysBounceVertical(true);
        setDelegate(this);
        addGestureRecognizer(std::make_shared<UITapGestureRecognizer>(
            this, [this](UIGestureRecognizer& tap) { tapped(tap.locationInView(this)); }));
    }

    void reload() {
        removeAllSubviews();
        rows_.clear();
        const int count =
            owner_.dataSource_ ? owner_.dataSource_->numberOfRowsInComponent(owner_, component_) : 0;
        if (owner_.delegate_) height_ = owner_.delegate_->rowHeightForComponent(owner_, component_);
        for (int row = 0; row < count; ++row) {
            const auto label = std::make_shared<UILabel>();
            label->setText(owner_.delegate_ ? owner_.delegate_->titleForRow(owner_, row, component_) : "");
            label->setFont(UIFont::systemFontOfSize(20));
            label->setTextAlignment(UITextAlignmentCenter);
            rows_.push_back(label);
            addSubview(label);
        }
        place();
        if (!isDragging() && !isDecelerating()) told_ = selected();  // there may be fewer rows now
    }

    void layoutSubviews() override {
        place();
        UIScrollView::layoutSubviews();
    }

    /// The one on the band, or where the wheel is rolling to.
    int selected() const {
        const int row = static_cast<int>(std::lround(restingOffset().y / height_));
        return std::clamp(row, 0, std::max(0, static_cast<int>(rows_.size()) - 1));
    }

    void select(int row, bool animated) {
        told_ = std::clamp(row, 0, std::max(0, static_cast<int>(rows_.size()) - 1));
        setDelegate(nullptr);  // what the user has begun ends unheard
        setContentOffset({0, told_ * height_}, animated);
        setDelegate(this);
    }

  private:
    void place() {
        const CGSize size = bounds().size;
        const CGFloat free = std::max(0.0, (size.height - height_) / 2);
        for (size_t i = 0; i < rows_.size(); ++i)
            rows_[i]->setFrame({0, free + static_cast<CGFloat>(i) * height_, size.width, height_});
        setRestingStep(height_);
        setContentSize({size.width, 2 * free + static_cast<CGFloat>(rows_.size()) * height_});
    }
    void scrollViewDidEndDragging(UIScrollView&, bool willDecelerate) override {
        if (!willDecelerate) tellOwner();
    }
    void scrollViewDidEndDecelerating(UIScrollView&) override {
        // A run that a finger has stopped between two rows goes on when that lifts.
        if (std::abs(std::remainder(contentOffset().y, height_)) < 1) tellOwner();
    }
    void scrollViewDidEndScrollingAnimation(UIScrollView&) override { tellOwner(); }
    void tapped(CGPoint point) {
        const auto row =
            std::ranges::find_if(rows_, [&](const auto& one) { return one->frame().contains(point); });
        if (row != rows_.end())
            setContentOffset({0, static_cast<CGFloat>(row - rows_.begin()) * height_}, true);
    }
    void tellOwner() {
        const int row = selected();
        if (std::exchange(told_, row) != row && owner_.delegate_)
            owner_.delegate_->didSelectRow(owner_, row, component_);
    }

    UIPickerView& owner_;
    int component_;
    CGFloat height_ = 44;
    std::vector<std::shared_ptr<UIView>> rows_;
    int told_ = 0;  // the row that the owner knows of
};

UIPickerView::UIPickerView(const CGRect& frame) : UIView(frame) {
    setBackgroundColor(UIColor::colorWithWhite(0.97, 1));
    setClipsToBounds(true);
}
UIPickerView::~UIPickerView() = default;

void UIPickerView::setDataSource(WeakRef<UIPickerViewDataSource> source) {
    dataSource_ = source;
    if (delegate_) reloadAllComponents();  // else rows have no titles yet
}
void UIPickerView::setDelegate(WeakRef<UIPickerViewDelegate> delegate) {
    delegate_ = delegate;
    reloadAllComponents();
}

void UIPickerView::reloadAllComponents() {
    const size_t count =
        dataSource_ ? static_cast<size_t>(std::max(0, dataSource_->numberOfComponentsInPickerView(*this)))
                    : 0;
    while (wheels_.size() > count) {
        wheels_.back()->removeFromSuperview();
        wheels_.pop_back();
    }
    while (wheels_.size() < count) {
        wheels_.push_back(std::make_shared<Wheel>(*this, static_cast<int>(wheels_.size())));
        addSubview(wheels_.back());
    }
    for (const auto& wheel : wheels_) wheel->reload();
    setNeedsLayout();
}

void UIPickerView::reloadComponent(int component) {
    if (component >= 0 && component < numberOfComponents()) wheels_[static_cast<size_t>(component)]->reload();
}

int UIPickerView::selectedRowInComponent(int component) const {
    return component >= 0 && component < numberOfComponents()
               ? wheels_[static_cast<size_t>(component)]->selected()
               : -1;
}

void UIPickerView::selectRow(int row, int component, bool animated) {
    if (component >= 0 && component < numberOfComponents())
        wheels_[static_cast<size_t>(component)]->select(row, animated);
}

void UIPickerView::layoutSubviews() {
    const CGFloat width = bounds().size.width / std::max(1, numberOfComponents());
    CGFloat x = 0;
    for (const auto& wheel : wheels_) {
        wheel->setFrame({x, 0, width, bounds().size.height});
        x += width;
    }
}

/// The band on which the chosen rows stand.
void UIPickerView::drawRect(const CGRect&, CGContext& context) {
    const CGFloat height = delegate_ ? delegate_->rowHeightForComponent(*this, 0) : 44;
    const CGRect band(0, (bounds().size.height - height) / 2, bounds().size.width, height);
    context.setFillColor(UIColor(0.2, 0.5, 0.9, 0.12));
    context.fillRect(band);
}
