// The client's settings: the own server and, folded away, the cache and the animations of pages. Saving hands
// the values to the logic module, which checks them and says what is wrong; animations count at once.
#pragma once

#include "Classes/common/FormScreen.h"
#include "platform/controls/UIPickerView.h"

class Row;
class SwitchRow;

class ParameterSettingViewController : public FormScreen,
                                       public UIPickerViewDataSource,
                                       public UIPickerViewDelegate {
  public:
    void viewDidLoad() override;
    void rightBarButtonItemDown() override;

  private:
    void addAdvancedSettings(Form& form);
    /// Shows the wheel of cache days, or takes it away.
    void cacheSizeSelect();
    int numberOfRowsInComponent(UIPickerView&, int) override;
    std::string titleForRow(UIPickerView&, int row, int) override;
    void didSelectRow(UIPickerView&, int row, int) override;

    std::shared_ptr<UITextField> ipField_, portField_, sslPortField_;
    std::shared_ptr<SwitchRow> useSslRow_;
    std::shared_ptr<Row> cacheRow_;
    std::shared_ptr<Column> pickerSheet_;
    std::shared_ptr<UIPickerView> cachePicker_;
    std::string cacheDays_;  // "0": nothing is kept
};
