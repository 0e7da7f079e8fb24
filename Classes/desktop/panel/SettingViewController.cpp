#include "Classes/desktop/panel/SettingViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "Classes/manage/settings/AnimationChooser.h"

void SettingViewController::viewDidLoad() {
    const auto form = makeForm(NSLocalizedString("common.paramsetting"));
    addServerCard(*form);
    const auto cache = form->addCard(NSLocalizedString("pad.cache"));
    addSettings(*cache, {SettingField::Days});
    const auto clear = cache->make<Row>(NSLocalizedString("manage.cache.clear"));
    clear->setArrow(Icon::Trash);
    clear->onTap(this, [this] { bridge().processClearCacheData(); });

    const auto animations = form->addCard(NSLocalizedString("pad.animations"));
    opening_ = animations->make<AnimationChooser>(AnimationChooser::Moment::Opening);
    closing_ = animations->make<AnimationChooser>(AnimationChooser::Moment::Closing);
    bridge().settingManagementBridgeDelegate = this;
}

void SettingViewController::viewWillAppear(bool) {
    bridge().processSettingInfoRequest();
    opening_->refresh();
    closing_->refresh();
}

void SettingViewController::processSettingInfoDictionary(const ServerSettings::Values& settings) {
    // What isn't saved yet stays, unless other values have been saved elsewhere.
    if (!std::exchange(isAbandoned_, false) && stored_ == settings && typed() != shown_) return;
    stored_ = settings;
    show(settings);
    shown_ = typed();
}

void SettingViewController::saveSetting() {
    view()->endEditing(true);
    if (std::string error; !bridge().processSaveSettingInfo(typed(), error))
        return Bridge::showProcessDialog(Bridge::Dialog::Text, error);
    shown_ = typed();
    close();
    if (!isAbsolute_) Bridge::showProcessDialog(Bridge::Dialog::Success, NSLocalizedString("manage.saved"));
}
