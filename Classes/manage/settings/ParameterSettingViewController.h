// The client's settings: the own server and, folded away, the cache and the animations of pages. The screen
// stays while a value is wrong; animations count at once.
#pragma once

#include "Classes/manage/settings/ServerSettingsScreen.h"
#include "platform/controls/UIPickerView.h"

class AnimationChooser;
class Row;

class ParameterSettingViewController : public ServerSettingsScreen,
                                       public UIPickerViewDataSource,
                                       public UIPickerViewDelegate {
  public:
    void viewDidLoad() override;
    /// Also again: an app that was in front may have changed them.
    void viewWillAppear(bool animated) override;
    void rightBarButtonItemDown() override;

  private:
    /// Shows what is in force.
    void refresh();
    ServerSettings::Values typed() const override;
    void addAdvancedSettings(Form& form);
    /// Shows the wheel of cache days, or takes it away.
    void cacheSizeSelect();
    int numberOfRowsInComponent(UIPickerView&, int) override;
    std::string titleForRow(UIPickerView&, int row, int) override;
    void didSelectRow(UIPickerView&, int row, int) override;

    std::shared_ptr<Row> cacheRow_;
    std::shared_ptr<AnimationChooser> opening_, closing_;
    std::shared_ptr<Column> pickerSheet_;
    std::shared_ptr<UIPickerView> cachePicker_;
    std::string cacheDays_;  // "0": nothing is kept
    ServerSettings::Values stored_;
    ServerSettings::Values shown_;  // as they came; what differs has been typed
};
