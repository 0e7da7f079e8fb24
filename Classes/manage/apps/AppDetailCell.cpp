#include "Classes/manage/apps/AppDetailCell.h"

#include "Classes/common/Column.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppDetails.h"
#include "Classes/manage/apps/AppList.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat Margin = Palette::Margin;

class Banner : public UIImageView {
  public:
    using UIImageView::UIImageView;
    CGSize sizeThatFits(CGSize available) const override { return {available.width, 120}; }
};

}  // namespace

AppDetailCell::AppDetailCell(const AppDataInfo& app)
    : UITableViewCell(UITableViewCellStyle::Default, ""),
      card_(std::make_shared<Column>(12, UIEdgeInsets{Margin, Margin, Margin, Margin})) {
    setSelectionStyle(UITableViewCellSelectionStyle::None);
    card_->setBackgroundColor(Look::color(Palette::Surface));
    card_->layer()->setCornerRadius(Palette::CardRadius);
    const auto picture = AppList::picture(app.mainIcon);
    card_->make<Banner>(picture ? picture : AppList::logo(app))
        ->setContentMode(UIViewContentMode::ScaleAspectFit);
    card_->make<AppHeading>(app);
    for (const auto& [caption, value] : AppDetails::facts(app))
        card_->add(Look::label(Look::Text::Detail, caption + ": " + value));
    if (!isEmpty(app.description)) card_->add(Look::label(Look::Text::Body, app.description->str(), 2));
    AppDetails::addButtons(*card_, app, this, [this](const std::string& command) {
        if (delegateForDetail) delegateForDetail->buttonDownWithHref(command);
    });
    addSubview(card_);
}

CGFloat AppDetailCell::getHeight(CGFloat width) const {
    return Look::heightOf(*card_, width - 2 * Margin);
}

void AppDetailCell::layoutSubviews() {
    card_->setFrame(bounds().inset(Margin, 0));
}
