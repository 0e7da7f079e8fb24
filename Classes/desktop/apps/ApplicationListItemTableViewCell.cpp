#include "Classes/desktop/apps/ApplicationListItemTableViewCell.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "os/global/ResMng.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr CGFloat LogoSize = 56, TextLeft = 84, Side = 12;
constexpr CGSize ButtonSize{104, 34};
}  // namespace

ApplicationListItemTableViewCell::ApplicationListItemTableViewCell()
    : ListCell(Identifier),
      logo_(AppList::logoView()),
      name_(Look::label(Look::Text::Strong, {}, 2)),
      version_(Look::label(Look::Text::Caption, {}, 3)),
      installButton_(std::make_shared<ActionButton>(ActionButton::Kind::Primary, "")),
      deleteButton_(
          std::make_shared<ActionButton>(ActionButton::Kind::Danger, NSLocalizedString("common.unload"))) {
    addSubview(logo_);
    addSubview(name_);
    addSubview(version_);
    for (const auto& button : {installButton_, deleteButton_}) {
        button->setCompact();
        addSubview(button);
    }
    setLine(Look::color(Palette::Separator), TextLeft);
}

void ApplicationListItemTableViewCell::processCellData(const JRef<AppDataInfo*>& app, bool isEdit,
                                                       const WeakRef<AppActionDelegate>& delegate) {
    logo_->setImage(AppList::logo(*app));
    name_->setText(app->name->str());
    const bool isOffered = app->status == AppNotInstalled || app->status == AppNeedsUpdate;
    std::string facts =
        ResMng::labelled("common.version", (isOffered ? app->serverVersion : app->version)->str());
    if (app->status == AppOnlyLocal) facts += " · " + NSLocalizedString("common.offline");
    version_->setText(isEmpty(app->date) ? facts : facts + "\n" + app->date->str());

    const AppList::Action action = AppList::mainAction(*app);
    const bool isMissing = app->status == AppNotInstalled;
    installButton_->setTitle(isMissing ? NSLocalizedString("common.notsetup") : action.title);
    installButton_->setEnabled(!action.command.empty());
    installButton_->onTap(this, [app, delegate] {
        if (delegate) delegate->processInstallApp(app);
    });
    deleteButton_->setEnabled(!isMissing);
    deleteButton_->onTap(this, [app, delegate] {
        if (delegate) delegate->processUninstallApp(app);
    });
    for (const auto& button : {installButton_, deleteButton_})
        button->setHidden(isEdit && !button->isEnabled());
    setNeedsLayout();
}

void ApplicationListItemTableViewCell::layoutSubviews() {
    const CGFloat left = bounds().size.width - Side - ButtonSize.width,
                  middle = (Height - ButtonSize.height) / 2;
    const CGFloat apart =
        installButton_->isHidden() || deleteButton_->isHidden() ? 0 : ButtonSize.height / 2 + 3;
    logo_->setFrame({Palette::Margin, (Height - LogoSize) / 2, LogoSize, LogoSize});
    installButton_->setFrame({{left, middle - apart}, ButtonSize});
    deleteButton_->setFrame({{left, middle + apart}, ButtonSize});
    placeTexts(*name_, *version_, TextLeft, left - Palette::Gap - TextLeft);
}
