#include "Classes/phone/AppInfoCell.h"

#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppCard.h"
#include "Classes/manage/apps/AppList.h"
#include "platform/controls/UIImageView.h"

namespace {

constexpr CGFloat Margin = Palette::Margin;
constexpr CGFloat LogoSize = 56;
constexpr CGFloat TextLeft = Margin + LogoSize + 14;

}  // namespace

AppInfoCell::AppInfoCell()
    : ListCell(Identifier),
      logo_(AppList::logoView()),
      name_(Look::label(Look::Text::Strong, {}, 2)),
      version_(Look::label(Look::Text::Detail)) {
    addSubview(logo_);
    addSubview(name_);
    addSubview(version_);
    setLine(Look::color(Palette::Separator), TextLeft);
    setAccessoryType(UITableViewCellAccessoryType::DisclosureIndicator);
}

void AppInfoCell::show(const AppDataInfo& app) {
    logo_->setImage(AppList::logo(app));
    name_->setText(app.name->str());
    const std::string version = AppList::version(app, "v"), date = cText(app.date);
    version_->setText(date + (version.empty() || date.empty() ? "" : " ") + version);
    setNeedsLayout();
}

void AppInfoCell::layoutSubviews() {
    logo_->setFrame({Margin, (bounds().size.height - LogoSize) / 2, LogoSize, LogoSize});
    placeTexts(*name_, *version_, TextLeft, contentView()->frame().right() - TextLeft);
}

// ---- The card

AppCardCell::AppCardCell()
    : UITableViewCell(UITableViewCellStyle::Default, Identifier),
      card_(std::make_shared<AppCard>(
          AppCard::Shape{.stageHeight = 168, .logoSize = LogoSize, .hintHeight = 44})) {
    setSelectionStyle(UITableViewCellSelectionStyle::None);
    card_->setUserInteractionEnabled(false);
    addSubview(card_);
}

void AppCardCell::show(const AppDataInfo& app) {
    card_->show(app);
}

void AppCardCell::setHighlighted(bool highlighted, bool animated) {
    UITableViewCell::setHighlighted(highlighted, animated);
    card_->setHighlighted(highlighted);
}

void AppCardCell::layoutSubviews() {
    card_->setFrame({Margin, 12, bounds().size.width - 2 * Margin, Height - 12});
}
