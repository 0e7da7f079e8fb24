// The strip below the album: how many photos are chosen, the button "Done", and their thumbnails in a row,
// each with a button that takes it out again.
#pragma once

#include <functional>
#include <map>

#include "platform/views/UIView.h"

class ActionButton;
class PhotoCollection;
class UILabel;
class UIScrollView;

class ChosenPhotosPanel : public UIView {
  public:
    /// Calls back when a photo has come or gone.
    ChosenPhotosPanel(std::shared_ptr<PhotoCollection> photos, std::function<void()> changed);

    ActionButton& doneButton() const { return *done_; }
    /// After a change of the photos; the newest one comes into sight.
    void updateTableView();

    void layoutSubviews() override;

  private:
    std::shared_ptr<UIView> makeThumbnail(const std::string& path);
    void remove(const std::string& path);

    const std::shared_ptr<PhotoCollection> photos_;
    const std::function<void()> changed_;
    std::shared_ptr<UILabel> counter_;
    std::shared_ptr<ActionButton> done_;
    std::shared_ptr<UIScrollView> row_;
    std::map<std::string, std::shared_ptr<UIView>> thumbnails_;  // by their files
};
