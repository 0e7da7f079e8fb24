// The rows of the list of downloads: a file that is there, and one that is still coming.
#pragma once

#include "Classes/common/RowListView.h"
#include "Classes/manage/downloads/DownloadLook.h"

class ActionButton;
class UIProgressView;

class DownloadedTableViewCell : public ListCell {
  public:
    static constexpr const char* Identifier = "downloaded";
    static constexpr CGFloat Height = 80;

    explicit DownloadedTableViewCell(const char* identifier = Identifier);
    virtual void show(const DownloadEntry& entry, const DownloadLook& look);
    void layoutSubviews() override;

  protected:
    std::shared_ptr<UIImageView> icon_;
    std::shared_ptr<UILabel> name_, size_;
    bool countsBytes_ = true;
};

class DownloadingCellForIphone : public DownloadedTableViewCell {
  public:
    static constexpr const char* Identifier = "downloading";

    explicit DownloadingCellForIphone(const char* identifier = Identifier);
    void show(const DownloadEntry& entry, const DownloadLook& look) override;
    /// How far it has come.
    virtual void processCellData(const DownloadEntry& progress);
    ActionButton& cancelButton() const { return *cancel_; }
    void layoutSubviews() override;

  protected:
    std::shared_ptr<UILabel> percent_;

  private:
    std::shared_ptr<UIProgressView> bar_;
    std::shared_ptr<ActionButton> cancel_;
};
