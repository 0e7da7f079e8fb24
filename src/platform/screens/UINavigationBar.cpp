#include "platform/screens/UINavigationBar.h"

#include <cmath>

#include "platform/controls/ControlColors.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr CGFloat edge = 4;
constexpr CGFloat wordMargin = 8;
constexpr CGFloat titleSize = 20;  // as in the title bars of pages
constexpr CGFloat smallestTitleSize = 14;
}  // namespace

UIBarButtonItem::UIBarButtonItem(const std::string& title, const Weakable* target,
                                 std::function<void()> action) {
    const auto button = std::make_shared<UIButton>();
    const UIFont font = UIFont::systemFontOfSize(16);
    button->setTitle(title);
    button->setFont(font);
    button->setTitleColor(UIColor::whiteColor());
    button->setTitleColor(UIColor::colorWithWhite(1, 0.5), UIControlStateHighlighted);
    button->setFrame({0, 0, std::ceil(font.widthOfText(title)) + 2 * wordMargin, UINavigationBar::Height});
    button->addTarget(
        target, [action = std::move(action)](UIControl&) { action(); }, UIControlEventTouchUpInside);
    view_ = button;
}

// ---- The item

void UINavigationItem::setTitle(const std::string& title) {
    title_ = title;
    changed();
}

void UINavigationItem::setLeftBarButtonItem(const Item& item) {
    left_ = item;
    changed();
}

void UINavigationItem::setRightBarButtonItem(const Item& item) {
    right_ = item;
    changed();
}

void UINavigationItem::changed() {
    if (bar_) bar_->showItem();
}

// ---- The bar

UINavigationBar::UINavigationBar(const CGRect& frame)
    : UIView(frame),
      title_(std::make_shared<UILabel>()),
      clientPicture_(UIImage::imageNamed("navTitlebar.png")) {
    title_->setTextAlignment(UITextAlignmentCenter);
    title_->setTextColor(UIColor::whiteColor());
    addSubview(title_);
    setTopItem(nullptr);
}

void UINavigationBar::setTopItem(const std::shared_ptr<UINavigationItem>& item) {
    item_ = item ? item : std::make_shared<UINavigationItem>();
    item_->bar_ = this;
    showItem();
}

void UINavigationBar::setBackItem(const UINavigationItem::Item& item) {
    back_ = item;
    showItem();
}

void UINavigationBar::showItem() {
    const auto put = [this](std::shared_ptr<UIView>& place, const UINavigationItem::Item& item) {
        const auto view = item ? item->customView() : nullptr;
        if (place && place != view) place->removeFromSuperview();
        place = view;
        if (view) addSubview(view);
    };
    put(left_, item_->left_ ? item_->left_ : back_);
    put(right_, item_->right_);
    title_->setText(item_->title_);
    setNeedsLayout();
}

void UINavigationBar::setBarStyle(UIBarStyle style) {
    style_ = style;
    setNeedsDisplay();
}

std::shared_ptr<UIImage> UINavigationBar::barBackground() const {
    const bool hasSystemLook = UIScreen::mainScreen().coveredByStatusBar() > 0 && tag() < PictureTag;
    return hasSystemLook ? nullptr : clientPicture_;
}

void UINavigationBar::setBackground(const UIColor& color, const std::shared_ptr<UIImage>& picture) {
    ownColor_ = color;
    ownPicture_ = picture;
    setNeedsDisplay();
}

void UINavigationBar::layoutSubviews() {
    const CGSize size = bounds().size;
    const auto widthOf = [](const auto& view) { return view ? view->frame().size.width + edge : edge; };
    const auto place = [&](const std::shared_ptr<UIView>& view, CGFloat x) {
        if (view) view->setFrame({{x, (size.height - view->frame().size.height) / 2}, view->frame().size});
    };
    const CGFloat from = widthOf(left_), to = size.width - widthOf(right_);
    place(left_, edge);
    place(right_, to);

    // The title leaves the middle, and then shrinks, before it is cut.
    UIFont font = UIFont::systemFontOfSize(titleSize);
    while (font.widthOfText(title_->text()) > to - from && font.pointSize() > smallestTitleSize)
        font = font.fontWithSize(font.pointSize() - 1);
    const CGFloat width = std::max(0.0, std::min(std::ceil(font.widthOfText(title_->text())) + 2, to - from));
    const CGFloat left = std::max(from, std::min(std::floor((size.width - width) / 2), to - width));
    title_->setFont(font);
    title_->setFrame({left, 0, width, size.height});
}

void UINavigationBar::drawRect(const CGRect&, CGContext& context) {
    const bool hasOwn = ownPicture_ || !ownColor_.isClear();
    const auto picture = hasOwn ? ownPicture_ : barBackground();
    const UIColor system = style_ == UIBarStyle::Default
                               ? ControlColors::tint()
                               : UIColor(0, 0, 0, style_ == UIBarStyle::BlackTranslucent ? 0.6 : 1);
    context.setFillColor(ownColor_.isClear() ? system : ownColor_);
    context.fillRect(bounds());
    if (picture) context.drawImage(*picture, bounds());
}
