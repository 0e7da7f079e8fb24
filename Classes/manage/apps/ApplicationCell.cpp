#include "Classes/manage/apps/ApplicationCell.h"

#include <cmath>

#include "Classes/common/Badge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "os/global/ResMng.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr CGFloat LogoSize = 52;
constexpr CGFloat TextLeft = 80;
}  // namespace

ApplicationCell::ApplicationCell()
    : ListCell(Identifier),
      logo_(AppList::logoView()),
      name_(Look::label(Look::Text::Strong, {}, 2)),
      version_(Look::label(Look::Text::Detail)),
      mark_(std::make_shared<Badge>()) {
    addSubview(logo_);
    addSubview(name_);
    addSubview(version_);
    addSubview(mark_);
    setLine(Look::color(Palette::Separator), TextLeft);
}

void ApplicationCell::show(const AppDataInfo& app) {
    logo_->setImage(AppList::logo(app));
    name_->setText(app.name->str());
    const bool isInstalled = app.status != AppNotInstalled;
    std::string version =
        ResMng::labelled("common.version", (isInstalled ? app.version : app.serverVersion)->str());
    if (!isInstalled && !isEmpty(app.sizeText)) version += " | " + app.sizeText->str();
    version_->setText(version);
    const char* mark = AppState::of(app).markKey;
    mark_->show(mark ? NSLocalizedString(mark) : "", AppList::stateColor(app));
    setNeedsLayout();
}

void ApplicationCell::layoutSubviews() {
    const CGFloat right = bounds().size.width - 12;
    const CGSize mark = mark_->isHidden() ? CGSize() : mark_->frame().size;
    logo_->setFrame({Palette::Margin, (Height - LogoSize) / 2, LogoSize, LogoSize});
    // A name that would break beside the mark has its line for itself.
    const CGFloat whole = right - TextLeft, beside = whole - mark.width - 4;
    const bool isAbove = Look::heightOf(*name_, beside) > Look::heightOf(*name_, whole);
    placeTexts(*name_, *version_, TextLeft, isAbove ? whole : beside);
    CGRect detail = version_->frame();
    detail.size.width = std::min(detail.size.width, beside);
    version_->setFrame(detail);
    const CGFloat middle = isAbove ? version_->frame().center().y : Height / 2;
    mark_->setFrame({{right - mark.width, std::round(middle - mark.height / 2)}, mark});
}
