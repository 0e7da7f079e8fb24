#include "Classes/manage/apps/ApplicationSecondCell.h"

#include <algorithm>
#include <cmath>

#include "Classes/common/Look.h"
#include "platform/graphics/CGContext.h"

namespace {

constexpr CGFloat IconSize = 18, IconRoom = IconSize + 5;

/// The word with an icon before it, both in the middle.
class ActionLabel : public TouchLabel {
  public:
    explicit ActionLabel(Icon icon) : TouchLabel(CGRect()), icon_(icon) {
        setFont(Look::font(Look::Text::Strong).fontWithSize(Palette::DetailSize));
        setTextColor(Look::color(icon == Icon::Trash ? Palette::Danger : Palette::Accent));
    }

    void drawRect(const CGRect& dirty, CGContext& context) override {
        const CGSize size = bounds().size;
        const CGFloat left = std::max(0.0, std::floor((size.width - sizeThatFits({}).width - IconRoom) / 2));
        drawIcon(context, icon_, {left, 0, IconSize, size.height}, textColor());
        context.saveGState();
        context.translate(left + IconRoom, 0);
        TouchLabel::drawRect(dirty, context);
        context.restoreGState();
    }

    /// As with a button, a finger that slides off takes the touch back. A double tap counts once.
    void touchesEnded(const UITouchSet& touches, UIEvent& event) override {
        const UITouch& touch = *touches.front();
        if (touch.tapCount() > 1 || !bounds().contains(touch.locationInView(this)))
            return touchesCancelled(touches, event);
        TouchLabel::touchesEnded(touches, event);
    }

  private:
    Icon icon_;
};

}  // namespace

ApplicationSecondCell::ApplicationSecondCell(WeakRef<TouchLabelDelegate> delegate) : delegate_(delegate) {
    setBackgroundColor(Look::color(Palette::AccentTint));
    setSelectionStyle(UITableViewCellSelectionStyle::None);
    setLine(Look::color(Palette::Separator), 0);
}

void ApplicationSecondCell::addAction(const std::string& title, Icon icon, const std::string& href) {
    const auto label = std::make_shared<ActionLabel>(icon);
    label->setText(title);
    label->setHrefWithString(href);
    label->setIsReadOnly(href.empty());
    label->setDelegate(delegate_);
    addSubview(labels_.emplace_back(label));
    setNeedsLayout();
}

void ApplicationSecondCell::layoutSubviews() {
    const CGSize size = bounds().size;
    const CGFloat equal = std::floor(size.width / CGFloat(labels_.size()));
    const auto needOf = [](const auto& label) { return label->sizeThatFits({}).width + 2 * IconRoom; };
    CGFloat all = 0;
    for (const auto& label : labels_) all += needOf(label);
    // Equal parts, unless a word is too long for its own.
    const bool areEqual =
        std::ranges::all_of(labels_, [&](const auto& label) { return needOf(label) <= equal; });
    CGFloat left = 0;
    for (const auto& label : labels_) {
        const CGFloat width = areEqual ? equal : std::floor(size.width * needOf(label) / all);
        label->setFrame({left, 0, width, size.height});
        left += width;
    }
}
