#include "Classes/manage/jobs/BackgroundTaskManagerViewController.h"

#include "Classes/common/Look.h"
#include "conn/background/BackgroundTaskDBManager.h"
#include "platform/device/UIApplication.h"

using Screen = BackgroundTaskManagerViewController;

static constexpr double TimeToSee = 0.5;  // that the rows have moved

std::shared_ptr<Screen> Screen::getInstance() {
    return sharedInstance<Screen>();
}

unsigned Screen::supportedInterfaceOrientations() {
    return Look::isTablet()
               ? UIInterfaceOrientationMaskAll
               : UIInterfaceOrientationMaskPortrait | 1 << UIInterfaceOrientationPortraitUpsideDown;
}

UIInterfaceOrientation Screen::preferredInterfaceOrientationForPresentation() {
    return Look::isTablet() ? UIApplication::sharedApplication().statusBarOrientation()
                            : UIInterfaceOrientationPortrait;
}

void Screen::viewDidLoad() {
    setTitle(NSLocalizedString("backgroundtask.view.title"));
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(BackgroundTaskTableViewCell::Height);
    observe(BackgroundJobsChanged, [this](const NSNotification&) {
        if (view()->window()) jobsChanged();
    });
}

void Screen::viewWillAppear(bool) {
    BackgroundTask& uploader = *BackgroundTask::backgroundTaskInstance();
    uploader.setWatcher(this);
    uploader.startProcessBackgroundTasks();
    reload();
}

void Screen::viewDidDisappear(bool) {
    BackgroundTask::backgroundTaskInstance()->setWatcher(nullptr);
    tasks_.clear();
    list_->table().reloadData();
}

void Screen::reload() {
    tasks_ = BackgroundTaskDBManager::getInstance()->getAllBackgroundTasks();
    for (const JRef<BgServiceStatus*>& job : tasks_)
        BackgroundTask::backgroundTaskInstance()->addProgress(*job);
    list_->table().reloadData();
    refreshSmileView();
}

void Screen::refreshSmileView() {
    if (!tasks_.empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::Upload, NSLocalizedString("backgroundtask.upload.nobgtask"),
                             NSLocalizedString("backgroundtask.upload.hint"));
}

std::shared_ptr<UITableViewCell> Screen::cellForRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    const auto cell = ListCell::of<BackgroundTaskTableViewCell>(table);
    cell->setDelegate(this);
    cell->initial(*tasks_[size_t(path.row)]);
    return cell;
}

int Screen::rowOf(int requestId) const {
    const auto job =
        std::ranges::find_if(tasks_, [&](const auto& each) { return each->requestId == requestId; });
    return job == tasks_.end() ? -1 : int(job - tasks_.begin());
}

void Screen::refreshRow(int row) {
    NSIndexPath path;
    path.row = row;
    if (const auto cell = list_->table().cellForRowAtIndexPath(path))
        static_cast<BackgroundTaskTableViewCell&>(*cell).initial(*tasks_[size_t(row)]);
}

void Screen::uploadTableViewCell(const BgServiceStatus& status, bool isStart) {
    const int row = rowOf(status.requestId);
    if (row < 0) return;
    BgServiceStatus& job = *tasks_[size_t(row)];
    job.status = status.status;
    job.uploadedByte = job.totalByte = 0;
    if (!isStart) {
        job.state = status.state;
        job.result = status.result;
        job.endTime = status.endTime;
    }
    refreshRow(row);
}

void Screen::updateUploadProgress(long sent, long total, int requestId) {
    const int row = rowOf(requestId);
    if (row < 0) return;
    BgServiceStatus& job = *tasks_[size_t(row)];
    job.status = BgServiceStatus::Running;
    job.uploadedByte = sent;
    job.totalByte = total;
    refreshRow(row);
}

void Screen::jobsChanged() {
    changed_ = RunLoop::main().now();
    before_ = tasks_;
    reload();
}

void Screen::deleteBackgroundTask(int requestId) {
    const auto row = size_t(rowOf(requestId));
    const bool hasMoved = row < before_.size() && before_[row]->requestId != requestId;
    if (hasMoved && RunLoop::main().now() - changed_ < TimeToSee)
        return;  // the finger was on its way to that
    BackgroundTask::backgroundTaskInstance()->removeJob(requestId);
    reload();
}
