// A row of the page that lists downloads: the file's icon and name with its size, or with a bar while it is
// on its way. A tap on a downloaded file opens a menu for it.
#pragma once

#include <memory>

#include "html/view/core/View.h"

class UIProgressView;

class TransmissionView : public View {
  public:
    explicit TransmissionView(Element* element);

    int partAt(PointExt) override { return WholeView; }
    void onTap(int part) override;
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    /// More of the file has come.
    void setProgress(long currentBytes, long totalBytes);
    /// "512B", "1.5KB", "3.0MB".
    static JRef<String*> getScheduleData(long bytes);

  private:
    void paint(Graphics* graphics, const RectExt& area) override;
    void createDLedMenu();
    bool isFinished() const;
    float progress() const;

    int state_;  // a DownloadTaskState
    long currentBytes_, totalBytes_;
    JRef<ImageExt*> icon_;
    JRef<Font*> nameFont_, sizeFont_;
    std::shared_ptr<UIProgressView> bar_;  // of a running download
};
