// What the settings of phone and tablet have in common: a field or switch for each setting that people type.
#pragma once

#include "Classes/common/FormScreen.h"
#include "conn/ServerSettings.h"
#include "os/net/SettingField.h"

class SwitchRow;

class ServerSettingsScreen : public FormScreen {
  protected:
    /// A card with the address, the ports and their switches.
    void addServerCard(Form& form);
    void addSettings(Column& card, std::initializer_list<SettingField::Kind> kinds);

    void show(const ServerSettings::Values& settings);
    /// An empty field that has a usual value stands for that.
    virtual ServerSettings::Values typed() const;
    /// Says what is wrong and takes the user to the field.
    void tellFault(const ServerSettings::Outcome& outcome);

  private:
    void addSetting(Column& card, const SettingField& setting);

    std::map<std::string, std::shared_ptr<UITextField>> fields_;  // by the names of the settings
    std::map<std::string, std::shared_ptr<SwitchRow>> switches_;
};
