#include "Classes/manage/settings/ServerSettingsScreen.h"

#include "Classes/bridge/Bridge.h"
#include "Classes/common/Form.h"
#include "Classes/common/Look.h"
#include "Classes/common/Row.h"
#include "platform/controls/UISwitch.h"

void ServerSettingsScreen::addServerCard(Form& form) {
    addSettings(*form.addCard(NSLocalizedString("manage.server")),
                {SettingField::Address, SettingField::Port, SettingField::Switch});
}

void ServerSettingsScreen::addSettings(Column& card, std::initializer_list<SettingField::Kind> kinds) {
    for (const SettingField& setting : SettingField::all())
        if (setting.input && std::ranges::count(kinds, setting.input->kind) > 0) addSetting(card, setting);
}

void ServerSettingsScreen::addSetting(Column& card, const SettingField& setting) {
    const SettingField::Input& input = *setting.input;
    const std::string caption = NSLocalizedString(input.captionKey);
    if (input.kind == SettingField::Switch) {
        switches_[input.name] = card.make<SwitchRow>(caption, false);
        return;
    }
    const bool isAddress = input.kind == SettingField::Address;
    const auto field = addField(card, caption, "", isAddress ? "apps.example.com" : setting.missing);
    field->setKeyboardType(isAddress ? UIKeyboardType::URL : UIKeyboardType::NumberPad);
    fields_[input.name] = field;
}

void ServerSettingsScreen::show(const ServerSettings::Values& settings) {
    for (const auto& [name, field] : fields_) field->setText(settings.at(name));
    for (const auto& [name, row] : switches_) row->control().setOn(!settings.at(name).empty());
}

ServerSettings::Values ServerSettingsScreen::typed() const {
    ServerSettings::Values values;
    for (const auto& [name, field] : fields_) {
        values[name] = newString(field->text())->trim()->str();
        const bool hasUsual = name != "ip" && name != "port";
        if (values[name].empty() && hasUsual) values[name] = field->placeholder();
    }
    for (const auto& [name, row] : switches_) values[name] = row->control().isOn() ? "true" : "";
    return values;
}

void ServerSettingsScreen::tellFault(const ServerSettings::Outcome& outcome) {
    Bridge::showProcessDialog(Bridge::Dialog::Text, outcome.fault);
    if (const auto field = fields_.find(outcome.field); field != fields_.end())
        field->second->becomeFirstResponder();
}
