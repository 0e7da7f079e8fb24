#include "Classes/desktop/ApplicationSwitchViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Look.h"
#include "Classes/desktop/CloseMark.h"
#include "os/global/AppDataInfo.h"
#include "os/utils/Apps.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGSize CardSize{230, 230};
constexpr CGFloat CardGap = 20, NameHeight = 44;

/// The app's screen over its name, in the middle of the row.
class OpenedAppCell : public UITableViewCell {
  public:
    explicit OpenedAppCell(const OpenedApp& app) {
        setSelectionStyle(UITableViewCellSelectionStyle::None);
        card->setBackgroundColor(Look::color(Palette::Surface));
        card->setClipsToBounds(true);
        card->layer()->setCornerRadius(Palette::CardRadius);
        card->layer()->setBorderWidth(app.isActive ? 2 : 1);
        card->layer()->setBorderColor(Look::color(app.isActive ? Palette::Accent : Palette::Border));
        const auto picture = std::make_shared<UIImageView>(app.picture);
        picture->setFrame({0, 0, CardSize.width, CardSize.height - NameHeight});
        picture->setContentMode(UIViewContentMode::ScaleAspectFit);
        picture->setBackgroundColor(Look::color(Palette::Separator));
        card->addSubview(picture);
        const JRef<AppDataInfo*> record = Utils::getAppDataInfoByAppid(newString(app.appId));
        const auto name = Look::centredLabel(Look::Text::Strong, record ? record->name->str() : app.appId, 1);
        name->setFrame(
            CGRect(0, picture->frame().bottom(), CardSize.width, NameHeight).inset(Palette::Gap, 0));
        card->addSubview(name);
        addSubview(card);
        addSubview(mark);
    }
    void layoutSubviews() override {
        card->setFrame({{(bounds().size.width - CardSize.width) / 2, CardGap}, CardSize});
        mark->setFrame({{card->frame().right() - mark->frame().size.width, CardGap}, mark->frame().size});
    }

    const std::shared_ptr<TapControl> card = std::make_shared<TapControl>();
    const std::shared_ptr<TapControl> mark = std::make_shared<CloseMark>(CardSize.width);
};

}  // namespace

void ApplicationSwitchViewController::viewDidLoad() {
    setTitle(NSLocalizedString("pad.openapps"));
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(CardSize.height + CardGap);
    list_->table().setContentInset({0, 0, CardGap, 0});
}

void ApplicationSwitchViewController::loadApps() {
    apps_ = bridge().getOpenedApps();
    reFreshAppContainer();
}

void ApplicationSwitchViewController::reFreshAppContainer() {
    list_->table().reloadData();
    if (!apps_.empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::Apps, NSLocalizedString("pad.openapps.none"),
                             NSLocalizedString("pad.openapps.hint"));
}

void ApplicationSwitchViewController::openApp(const std::string& appId) {
    bridge().processEnterApplicationRequest(appId);
    close();
}

void ApplicationSwitchViewController::closeApp(const std::string& appId) {
    bridge().closeApp(appId);
    std::erase_if(apps_, [&](const OpenedApp& app) { return app.appId == appId; });
    reFreshAppContainer();
}

std::shared_ptr<UITableViewCell> ApplicationSwitchViewController::cellForRowAtIndexPath(
    UITableView&, const NSIndexPath& path) {
    const OpenedApp& app = apps_[static_cast<size_t>(path.row)];
    const auto cell = std::make_shared<OpenedAppCell>(app);
    cell->card->onTap(this, [this, id = app.appId] { openApp(id); });
    cell->mark->onTap(this, [this, id = app.appId] { closeApp(id); });
    return cell;
}
