#include "Classes/manage/apps/AppCard.h"

#include <cmath>

#include "Classes/common/Icon.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat CornerMark = 28;  // the height of what may lie in the card's corner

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

AppCard::AppCard(Shape shape)
    : shape_(shape),
      stage_(std::make_shared<UIView>()),
      line_(std::make_shared<UIView>()),
      arrow_(std::make_shared<IconView>(Icon::Enter, Look::color(Palette::Accent))),
      picture_(std::make_shared<UIImageView>()),
      logo_(AppList::logoView()),
      name_(Look::label(isSmall() ? Look::Text::Strong : Look::Text::Title, {}, 2)),
      version_(Look::label(Look::Text::Caption)),
      hint_(Look::label(Look::Text::Strong, NSLocalizedString("common.enternow"))) {
    layer()->setCornerRadius(Palette::CardRadius);
    setClipsToBounds(true);
    line_->setBackgroundColor(Look::color(Palette::Separator));
    hint_->setTextColor(Look::color(Palette::Accent));
    using Views = std::initializer_list<std::shared_ptr<UIView>>;
    for (const auto& part : Views{stage_, picture_, logo_, name_, version_}) addSubview(part);
    if (!isSmall())
        for (const auto& part : Views{line_, hint_, arrow_}) addSubview(part);
    stateChanged();
}

void AppCard::show(const AppDataInfo& app) {
    const auto own = AppList::picture(app.mainIcon);
    picture_->setImage(own ? own : UIImage::imageNamed("applistview_deficon.png"));
    marginOfPicture_ = own ? 0 : CornerMark;
    stage_->setBackgroundColor(own ? groundFor(*own) : Look::color(Palette::AccentTint));
    logo_->setImage(AppList::logo(app));
    name_->setText(app.name->str());
    const std::string version = AppList::version(app, "V"), date = isSmall() ? cText(app.date) : "";
    version_->setText(version + (version.empty() || date.empty() ? "" : " · ") + date);
    setNeedsLayout();
}

void AppCard::stateChanged() {
    setBackgroundColor(Look::color(isHighlighted() ? Palette::AccentTint : Palette::Surface));
}

void AppCard::touchesEnded(const UITouchSet& touches, UIEvent& event) {
    if (touches.front()->tapCount() > 1) return touchesCancelled(touches, event);
    TapControl::touchesEnded(touches, event);
}

void AppCard::layoutSubviews() {
    const CGSize size = bounds().size;
    stage_->setFrame({0, 0, size.width, shape_.stageHeight});
    const CGRect ground{0, marginOfPicture_, size.width, shape_.stageHeight - 2 * marginOfPicture_};
    if (picture_->image()) picture_->setFrame(fitted(picture_->image()->size(), ground));

    const CGFloat margin = isSmall() ? 12 : Palette::Margin, left = 2 * margin + shape_.logoSize - 2;
    const CGFloat foot = size.height - shape_.hintHeight,
                  middle = std::floor((shape_.stageHeight + foot) / 2);
    const CGFloat width = size.width - left - margin, name = Look::heightOf(*name_, width);
    logo_->setFrame({margin, middle - shape_.logoSize / 2, shape_.logoSize, shape_.logoSize});
    name_->setFrame({left, std::floor(middle - (name + 20) / 2), width, name});
    version_->setFrame({left, name_->frame().bottom() + 3, width, 17});
    line_->setFrame({margin, foot, size.width - 2 * margin, 1});
    hint_->setFrame({margin, foot, size.width - 4 * margin, shape_.hintHeight});
    arrow_->setFrame({size.width - margin - 20, foot, 20, shape_.hintHeight});
}
