#include "html/view/lists/CustomizeTableViewCell.h"

#include "platform/controls/UIImageView.h"
#include "platform/controls/UILabel.h"

void CustomizeTableViewCell::setIcon(const std::shared_ptr<UIImage>& icon, CGFloat indent) {
    imageView()->setImage(icon);
    indent_ = indent;
    setNeedsLayout();
}

void CustomizeTableViewCell::layoutSubviews() {
    UITableViewCell::layoutSubviews();
    const auto shift = [](const std::shared_ptr<UIView>& view, CGFloat by) {
        const CGRect frame = view->frame();
        view->setFrame({frame.origin.x + by, frame.origin.y, frame.size.width - by, frame.size.height});
    };
    if (indent_ > 0) imageView()->setFrame(imageView()->frame().offset(indent_, 0));
    shift(textLabel(), indent_ + margin_);
    shift(detailTextLabel(), indent_ + margin_);
}
