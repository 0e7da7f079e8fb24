// What stands in place of a list that has no rows: that there are none, that they are on their way, or that
// they could not be had, and what the user can do about it.
#pragma once

#include <string>

#include "Classes/common/Icon.h"

class Column;

class StateView : public UIView {
  public:
    StateView();

    void showEmpty(Icon icon, const std::string& text, const std::string& hint = {});
    void showLoading();
    /// With a button to try again, unless the server's address is missing. The action isn't called any more
    /// once its target is gone.
    void showFailure(const std::string& text, const Weakable* target, std::function<void()> retry);
    /// Under what is shown now.
    void addAction(const std::string& title, const Weakable* target, std::function<void()> action);
    /// There are rows.
    void hide();

    void layoutSubviews() override;

  private:
    void begin(const std::shared_ptr<UIView>& sign);

    std::shared_ptr<Column> column_;
};
