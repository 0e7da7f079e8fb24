// One background job in their list: its name, how it stands or how far it has come, and a button that cancels
// it while it runs and deletes it otherwise.
#pragma once

#include "Classes/common/RowListView.h"

class ActionButton;
class BgServiceStatus;
class UILabel;
class UIProgressView;

class BackgroundTaskProtocol {
  public:
    virtual void cancelBackgroundTask(int /*requestId*/) {}
    virtual void deleteBackgroundTask(int /*requestId*/) {}

  protected:
    ~BackgroundTaskProtocol() = default;
};

class BackgroundTaskTableViewCell : public ListCell {
  public:
    static constexpr const char* Identifier = "BackgroundTaskTableViewCell";
    static constexpr CGFloat Height = 80;

    BackgroundTaskTableViewCell();

    void setDelegate(WeakRef<BackgroundTaskProtocol> delegate) { delegate_ = delegate; }
    void initial(const BgServiceStatus& job);
    void updateProgress(const BgServiceStatus& job);

    void layoutSubviews() override;

  private:
    void onButtonCancelDelete();

    WeakRef<BackgroundTaskProtocol> delegate_;
    int requestId_ = 0;
    bool isUploading_ = false;
    std::shared_ptr<IconView> iconView_;
    std::shared_ptr<UILabel> labelTitle_, labelStatus_;
    std::shared_ptr<UILabel> labelSizeProgress_;  // the time of its end while it doesn't run
    std::shared_ptr<UILabel> labelPercentProgress_;
    std::shared_ptr<UIProgressView> progressBar_;
    std::shared_ptr<ActionButton> buttonCancelDelete_;
};
