#include "Classes/manage/settings/ParameterSettingViewController.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "Classes/manage/settings/AnimationChooser.h"
#include "event/Alerts.h"
#include "logic/LogicManagerModule.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "platform/views/KeyAnswers.h"
#include "platform/views/TouchDispatcher.h"

namespace {

constexpr std::array<const char*, 4> CacheDays{"3", "7", "30", "0"};
constexpr CGFloat WheelHeight = 220;

std::string daysText(const std::string& days) {
    if (days == "0") return NSLocalizedString("manage.cache.never");
    return ResMng::textAbout(days == "1" ? "manage.cache.day" : "manage.cache.days", newString(days))->str();
}

class Wheel : public UIPickerView {
  public:
    CGSize sizeThatFits(CGSize available) const override { return {available.width, WheelHeight}; }
};

}  // namespace

void ParameterSettingViewController::viewDidLoad() {
    const auto form = makeForm(NSLocalizedString("common.paramsetting"));
    addServerCard(*form);
    addAdvancedSettings(*form);

    pickerSheet_ = addFooter();
    cachePicker_ = pickerSheet_->make<Wheel>();
    cachePicker_->setBackgroundColor(Look::color(Palette::Surface));
    cachePicker_->setDataSource(this);
    cachePicker_->setDelegate(this);
    KeyAnswers::set(*pickerSheet_, [this](const std::string& key) {
        const int row = cachePicker_->selectedRowInComponent(0);
        if (key == "Return")
            didSelectRow(*cachePicker_, row, 0);
        else if (key == "Escape")
            Column::show(*pickerSheet_, false);
        else
            cachePicker_->selectRow(row + (key == "Down" ? 1 : -1), 0, true);
        return true;
    });
}

void ParameterSettingViewController::viewWillAppear(bool) {
    refresh();
}

void ParameterSettingViewController::refresh() {
    const OaSetInfo& own = *Global::getGlobal()->getOaSetInfo(true);
    const ServerSettings::Values settings = ServerSettings::shown(own);
    // What isn't saved yet stays, unless other values have been saved elsewhere.
    if (!std::exchange(isAbandoned_, false) && stored_ == settings && typed() != shown_) return;
    stored_ = settings;
    show(settings);
    cacheDays_ = own.savecacheDays_->str();
    shown_ = typed();
    cacheRow_->setValue(cacheDays_);
    opening_->refresh();
    closing_->refresh();
    Column::show(*pickerSheet_, false);
}

ServerSettings::Values ParameterSettingViewController::typed() const {
    ServerSettings::Values values = ServerSettingsScreen::typed();
    values["savecachedays"] = cacheDays_;
    return values;
}

void ParameterSettingViewController::addAdvancedSettings(Form& form) {
    const auto card = form.addCard();
    const auto opener = card->make<Row>(NSLocalizedString("manage.advanced"));
    cacheRow_ = card->make<Row>(NSLocalizedString("pages.cachedays"));
    cacheRow_->onTap(this, [this] { cacheSizeSelect(); });
    card->make<Row>(NSLocalizedString("manage.cache.clear"))->onTap(this, [] {
        Utils::ask(ResMng::getResVal("common.clearallCache"),
                   [] { LogicManagerModule::instance()->doClearAllCache(); });
    });
    opening_ = card->make<AnimationChooser>(AnimationChooser::Moment::Opening);
    closing_ = card->make<AnimationChooser>(AnimationChooser::Moment::Closing);

    const auto expand = [card = card.get(), opener = opener.get()](bool expands) {
        opener->setArrow(expands ? Icon::Up : Icon::Down);
        for (int i = 1; i < card->subviewCount(); ++i) Column::show(*card->subviewAt(i), expands);
    };
    expand(false);
    opener->onTap(this, [this, expand, &form, card = card.get()] {
        expand(cacheRow_->isHidden());
        Column::show(*pickerSheet_, false);
        form.reveal(*card);
    });
}

void ParameterSettingViewController::rightBarButtonItemDown() {
    view()->endEditing(true);
    const ServerSettings::Outcome outcome = LogicManagerModule::saveServer(typed());
    if (!outcome.fault.empty()) return tellFault(outcome);
    shown_ = typed();
    close();
    Bridge::showProcessDialog(Bridge::Dialog::Success, NSLocalizedString("manage.saved"));
}

// ---- The wheel of cache days

void ParameterSettingViewController::cacheSizeSelect() {
    const auto chosen = std::ranges::find(CacheDays, cacheDays_);
    cachePicker_->selectRow(chosen == CacheDays.end() ? 0 : static_cast<int>(chosen - CacheDays.begin()), 0,
                            false);
    Column::show(*pickerSheet_, pickerSheet_->isHidden() || TouchDispatcher::isSecondTapAnswered());
}

int ParameterSettingViewController::numberOfRowsInComponent(UIPickerView&, int) {
    return CacheDays.size();
}

std::string ParameterSettingViewController::titleForRow(UIPickerView&, int row, int) {
    return daysText(CacheDays[static_cast<size_t>(row)]);
}

void ParameterSettingViewController::didSelectRow(UIPickerView&, int row, int) {
    cacheDays_ = CacheDays[static_cast<size_t>(row)];
    cacheRow_->setValue(cacheDays_);
    Column::show(*pickerSheet_, false);
}
