#include "Classes/phone/AppInfoCell.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat Margin = Palette::Margin;
constexpr CGFloat LogoSize = 56;
constexpr CGFloat TextLeft = Margin + LogoSize + 14;
constexpr CGFloat StageHeight = 168;  // of the area of a card's picture
constexpr CGFloat HintHeight = 44;

/// A picture that doesn't fill its area stands on the colour of its own edge.
UIColor groundFor(const UIImage& picture) {
    const uint32_t edge = picture.pixelAt(0, picture.pixelHeight() / 2);
    return Look::color(edge >> 24 == 0xff ? edge : Palette::AccentTint);
}

/// In the middle of the area, made smaller if need be, never larger.
CGRect fitted(CGSize size, const CGRect& area) {
    const CGFloat scale = std::min({1.0, area.size.width / size.width, area.size.height / size.height});
    const CGSize shown{std::round(size.width * scale), std::round(size.height * scale)};
    return {{std::floor(area.center().x - shown.width / 2), std::floor(area.center().y - shown.height / 2)},
            shown};
}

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
    version_->setText((isEmpty(app.date) ? "v" : app.date->str() + " v") + app.version->str());
    setNeedsLayout();
}

void AppInfoCell::layoutSubviews() {
    logo_->setFrame({Margin, (bounds().size.height - LogoSize) / 2, LogoSize, LogoSize});
    placeTexts(*name_, *version_, TextLeft, contentView()->frame().right() - TextLeft);
}

// ---- The card

AppCardCell::AppCardCell()
    : UITableViewCell(UITableViewCellStyle::Default, Identifier),
      card_(std::make_shared<UIView>()),
      stage_(std::make_shared<UIView>()),
      line_(std::make_shared<UIView>()),
      arrow_(std::make_shared<IconView>(Icon::Enter, Look::color(Palette::Accent))),
      picture_(std::make_shared<UIImageView>()),
      logo_(AppList::logoView()),
      name_(Look::label(Look::Text::Title, {}, 2)),
      version_(Look::label(Look::Text::Caption)),
      hint_(Look::label(Look::Text::Strong, NSLocalizedString("common.enternow"))) {
    setSelectionStyle(UITableViewCellSelectionStyle::None);
    card_->layer()->setCornerRadius(Palette::CardRadius);
    card_->setClipsToBounds(true);
    card_->setUserInteractionEnabled(false);
    line_->setBackgroundColor(Look::color(Palette::Separator));
    hint_->setTextColor(Look::color(Palette::Accent));
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{stage_, picture_, logo_, name_,
                                                                           version_, line_, hint_, arrow_})
        card_->addSubview(part);
    addSubview(card_);
    setHighlighted(false, false);
}

void AppCardCell::show(const AppDataInfo& app) {
    const auto own = AppList::picture(app.mainIcon);
    picture_->setImage(own ? own : UIImage::imageNamed("applistview_deficon.png"));
    stage_->setBackgroundColor(own ? groundFor(*own) : Look::color(Palette::AccentTint));
    logo_->setImage(AppList::logo(app));
    name_->setText(app.name->str());
    version_->setText("V" + app.version->str());
    setNeedsLayout();
}

void AppCardCell::setHighlighted(bool highlighted, bool animated) {
    UITableViewCell::setHighlighted(highlighted, animated);
    card_->setBackgroundColor(Look::color(highlighted ? Palette::AccentTint : Palette::Surface));
}

void AppCardCell::layoutSubviews() {
    card_->setFrame({Margin, 12, bounds().size.width - 2 * Margin, Height - 12});
    const CGSize size = card_->bounds().size;
    stage_->setFrame({0, 0, size.width, StageHeight});
    if (picture_->image()) picture_->setFrame(fitted(picture_->image()->size(), stage_->frame()));

    const CGFloat foot = size.height - HintHeight, middle = (StageHeight + foot) / 2;
    const CGFloat width = size.width - TextLeft - Margin, name = Look::heightOf(*name_, width);
    logo_->setFrame({Margin, middle - LogoSize / 2, LogoSize, LogoSize});
    name_->setFrame({TextLeft, std::floor(middle - (name + 20) / 2), width, name});
    version_->setFrame({TextLeft, name_->frame().bottom() + 3, width, 17});
    line_->setFrame({Margin, foot, size.width - 2 * Margin, 1});
    hint_->setFrame({Margin, foot, size.width - 4 * Margin, HintHeight});
    arrow_->setFrame({size.width - Margin - 20, foot, 20, HintHeight});
}
