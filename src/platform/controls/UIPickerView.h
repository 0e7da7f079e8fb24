// Wheels side by side, each with rows to choose from.
#pragma once

#include <string>
#include <vector>

#include "platform/views/UIView.h"

class UIPickerView;
class UITableView;

class UIPickerViewDataSource {
  public:
    virtual int numberOfComponentsInPickerView(UIPickerView&) { return 1; }
    virtual int numberOfRowsInComponent(UIPickerView&, int component) = 0;

  protected:
    ~UIPickerViewDataSource() = default;
};

class UIPickerViewDelegate {
  public:
    virtual std::string titleForRow(UIPickerView&, int /*row*/, int /*component*/) { return {}; }
    virtual CGFloat rowHeightForComponent(UIPickerView&, int /*component*/) { return 44; }
    /// The user turned the wheel and it came to rest.
    virtual void didSelectRow(UIPickerView&, int /*row*/, int /*component*/) {}

  protected:
    ~UIPickerViewDelegate() = default;
};

class UIPickerView : public UIView {
  public:
    explicit UIPickerView(const CGRect& frame = {});
    ~UIPickerView() override;

    void setDataSource(WeakRef<UIPickerViewDataSource> source);
    void setDelegate(WeakRef<UIPickerViewDelegate> delegate);
    void reloadAllComponents();
    void reloadComponent(int component);
    int numberOfComponents() const { return static_cast<int>(wheels_.size()); }
    /// The one on the band, or where the wheel is rolling to.
    int selectedRowInComponent(int component) const;
    void selectRow(int row, int component, bool animated);

    void layoutSubviews() override;
    void drawRect(const CGRect& dirty, CGContext& context) override;

  private:
    class Wheel;
    WeakRef<UIPickerViewDataSource> dataSource_;
    WeakRef<UIPickerViewDelegate> delegate_;
    std::vector<std::shared_ptr<Wheel>> wheels_;
};
