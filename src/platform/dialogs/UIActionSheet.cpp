#include "platform/dialogs/UIActionSheet.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/dialogs/DialogBox.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/KeyAnswers.h"

namespace {
constexpr double slideTime = 0.3;
constexpr CGFloat buttonHeight = 46, gap = 8, margin = 10;
}  // namespace

/// The dark layer, which keeps the box at the middle of its bottom edge, or below it.
class UIActionSheet::Stage : public UIView {
  public:
    using UIView::UIView;
    void show(bool shows) {
        isShown_ = shows;
        layoutSubviews();
    }
    void layoutSubviews() override {
        const CGSize room = bounds().size;
        const CGFloat width = std::min(room.width, Widest),
                      height = std::min(box->contentSize().height, room.height);
        box->setScrollEnabled(box->contentSize().height > room.height);
        box->setFrame(
            {std::floor((room.width - width) / 2), room.height - (isShown_ ? height : 0), width, height});
    }

    const std::shared_ptr<UIScrollView> box = std::make_shared<UIScrollView>();

  private:
    bool isShown_ = false;
};

UIActionSheet::UIActionSheet(const std::string& title, Clicked clicked, const std::string& cancelButtonTitle,
                             const std::string& destructiveButtonTitle,
                             const std::vector<std::string>& otherButtonTitles)
    : title_(title), clicked_(std::move(clicked)) {
    if (!destructiveButtonTitle.empty()) destructiveIndex_ = addButtonWithTitle(destructiveButtonTitle);
    buttons_.insert(buttons_.end(), otherButtonTitles.begin(), otherButtonTitles.end());
    if (!cancelButtonTitle.empty()) cancelIndex_ = addButtonWithTitle(cancelButtonTitle);
}

UIActionSheet::~UIActionSheet() = default;

int UIActionSheet::addButtonWithTitle(const std::string& title) {
    buttons_.push_back(title);
    return numberOfButtons() - 1;
}

std::shared_ptr<UIButton> UIActionSheet::makeButton(int index) {
    const auto button = std::make_shared<UIButton>(CGRect(), UIButtonType::RoundedRect);
    const DialogLook look;
    button->setFont(index == cancelIndex_ ? UIFont::boldSystemFontOfSize(look.messageSize)
                                          : UIFont::systemFontOfSize(look.messageSize));
    button->setTitleColor(UIColor::colorWithARGB(index == destructiveIndex_ ? look.danger : look.button));
    return button;
}

void UIActionSheet::build(UIView& view) {
    layer_ = std::make_shared<Stage>(view.bounds());
    layer_->setBackgroundColor(UIColor(0, 0, 0, 0.4));
    layer_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    // A finger may still lie on a button when the sheet is answered otherwise, or closes with its page.
    const auto answer = [sheet = weak_from_this()](int index) {
        if (const auto open = sheet.lock()) open->dismissWithClickedButtonIndex(index, true);
    };
    if (cancelIndex_ >= 0) {
        const auto cancel = [answer, index = cancelIndex_] { answer(index); };
        const auto outside = std::make_shared<UIControl>(layer_->bounds());
        outside->setAutoresizingMask(layer_->autoresizingMask());
        outside->addTarget(
            nullptr, [cancel](UIControl&) { cancel(); }, UIControlEventTouchUpInside);
        layer_->addSubview(outside);
        KeyAnswers::set(*layer_, nullptr, cancel);
    }
    UIScrollView& box = *layer_->box;
    box.setBackgroundColor(UIColor::colorWithARGB(0xfff3f5f8));
    const CGFloat width = std::min(layer_->bounds().size.width, Widest);
    box.setFrame({0, 0, width, 0});
    CGFloat y = margin;
    const auto add = [&](const std::shared_ptr<UIView>& row, CGFloat height) {
        row->setFrame({margin, y, width - 2 * margin, height});
        row->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
        box.addSubview(row);
        y += height + gap;
    };
    if (!title_.empty()) {
        const auto label = std::make_shared<UILabel>();
        label->setText(title_);
        label->setFont(UIFont::systemFontOfSize(13));
        label->setTextColor(UIColor::grayColor());
        label->setTextAlignment(UITextAlignmentCenter);
        add(label, 20);
    }
    const auto addButton = [&](int index) {
        const auto button = makeButton(index);
        button->setTitle(buttons_[static_cast<size_t>(index)]);
        button->addTarget(
            nullptr, [answer, index](UIControl&) { answer(index); }, UIControlEventTouchUpInside);
        add(button, buttonHeight);
    };
    for (int i = 0; i < numberOfButtons(); ++i)
        if (i != cancelIndex_) addButton(i);
    if (cancelIndex_ >= 0 && cancelIndex_ < numberOfButtons()) addButton(cancelIndex_);
    box.setContentSize({0, y});
    layer_->addSubview(layer_->box);
    layer_->show(false);
}

void UIActionSheet::showInView(const std::shared_ptr<UIView>& view) {
    if (!view || layer_) return;
    build(*view);
    view->addSubview(layer_);
    kept_ = shared_from_this();
    layer_->setAlpha(0);
    UIView::animateWithDuration(slideTime, [this] {
        layer_->setAlpha(1);
        layer_->show(true);
    });
}

void UIActionSheet::dismissWithClickedButtonIndex(int index, bool animated) {
    if (!layer_) return;
    const auto self = std::exchange(kept_, nullptr);
    const auto layer = std::exchange(layer_, nullptr);
    UIView::animateWithDuration(
        animated ? slideTime : 0,
        [&] {
            layer->setAlpha(0);
            layer->show(false);
        },
        [layer](bool) { layer->removeFromSuperview(); });
    if (clicked_) clicked_(index);
}
