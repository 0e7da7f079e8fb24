#include "Classes/voice/recordList.h"

#include <algorithm>

#include "Classes/common/ActionButton.h"
#include "Classes/voice/StartRecordView.h"
#include "Classes/voice/recordCell.h"
#include "html/PageAlerts.h"
#include "html/view/record/RecordView.h"
#include "os/base/Texts.h"
#include "os/utils/Files.h"
#include "platform/controls/UISlider.h"
#include "platform/dialogs/Toast.h"
#include "platform/loop/NSTimer.h"
#include "view/device/sound/AudioManager.h"

namespace {

constexpr double ProgressInterval = 0.2;

/// The time played, the slider, and the time left.
class ProgressRow : public UIView {
  public:
    CGSize sizeThatFits(CGSize available) const override { return {available.width, Height}; }
    void layoutSubviews() override {
        const CGFloat width = bounds().size.width;
        subviews()[0]->setFrame({0, 0, TimeWidth, Height});
        subviews()[1]->setFrame({TimeWidth, 0, width - 2 * TimeWidth, Height});
        subviews()[2]->setFrame({width - TimeWidth, 0, TimeWidth, Height});
    }

  private:
    static constexpr CGFloat Height = 32, TimeWidth = 56;
};

}  // namespace

void recordList::prepare(View* recordView, const std::shared_ptr<UIViewController>& recorder) {
    field_ = static_cast<RecordView*>(recordView);
    recordArray_ = field_->recordings();
    recorder_ = recorder;
}

void recordList::viewDidLoad() {
    setTitle(NSLocalizedString("voice.list"));
    setRightBarItem(NSLocalizedString("common.ok"));
    list_ = makeBody<RowListView>(this, this);
    list_->table().setRowHeight(recordCell::Height);

    const auto footer = addFooter();
    const auto progress = footer->make<ProgressRow>();
    progress->addSubview(currentTimeLabel_ = Look::centredLabel(Look::Text::Caption, {}, 1));
    progress->addSubview(processBar_ = std::make_shared<UISlider>());
    progress->addSubview(leaveTimeLabel_ = Look::centredLabel(Look::Text::Caption, {}, 1));
    processBar_->setUserInteractionEnabled(false);
    footer->make<ActionButton>(ActionButton::Kind::Danger, NSLocalizedString("common.delete"), Icon::Trash)
        ->onTap(this, [this] { askToDelete(marked()); });
}

void recordList::viewWillAppear(bool) {
    stopPlay();
    if (!isBeingPresented()) return;  // a message was read meanwhile: what the user has marked holds
    const std::shared_ptr<Recording> chosen =
        recorder_.expired() && field_ ? field_->getSelectInfo() : nullptr;
    if (!chosen) return;
    mark(chosen);
    playOrPause(chosen);
}

void recordList::reload() {
    list_->table().reloadData();
    if (!recordArray_->empty()) return list_->state().hide();
    list_->state().showEmpty(Icon::Microphone, NSLocalizedString("comon.norecordfile"));
}

std::shared_ptr<UITableViewCell> recordList::cellForRowAtIndexPath(UITableView& table,
                                                                   const NSIndexPath& path) {
    const auto cell = ListCell::of<recordCell>(table);
    const auto recording = recordArray_->at(size_t(path.row));
    cell->processData(*recording,
                      recording == currentPlayingInfo_ && AudioManager::getInstance().isPlaying());
    cell->actionButton().onTap(this, [this, recording] { playOrPause(recording); });
    return cell;
}

// ---- Choosing and deleting

std::shared_ptr<Recording> recordList::marked() const {
    const auto found = std::ranges::find(*recordArray_, true, &Recording::isSelected);
    return found == recordArray_->end() ? nullptr : *found;
}

void recordList::mark(const std::shared_ptr<Recording>& recording) {
    for (const auto& one : *recordArray_) one->isSelected = one == recording;
}

void recordList::didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) {
    table.deselectRowAtIndexPath(path, false);
    mark(recordArray_->at(size_t(path.row)));
    reload();
}

void recordList::commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) {
    askToDelete(recordArray_->at(size_t(path.row)));
}

/// "Delete" lies where "Choose" was, which has opened this list: who taps twice means to choose.
void recordList::askToDelete(const std::shared_ptr<Recording>& recording) {
    if (!recording) return Utils::showAlertTexts(AlertPlain, "common.tip", "common.norecordfiles");
    Utils::askOverPage(newString(NSLocalizedString("voice.askdelete")),
                       [self = WeakRef<recordList>(this), recording] {
                           if (self) self->deleteRecord(recording);
                       });
}

void recordList::deleteRecord(const std::shared_ptr<Recording>& recording) {
    DeleteRecordEvent event(recording);
    if (field_) field_->handleEvent(event);
    if (recording == currentPlayingInfo_) stopPlay();
    Utils::deleteFile(recording->filePath.c_str());
    const auto place = std::ranges::find(*recordArray_, recording);
    if (place == recordArray_->end()) return;  // it went while the user was asked
    const int row = int(place - recordArray_->begin());
    recordArray_->erase(place);
    list_->table().deleteRowsAtIndexPaths({{0, row}}, UITableViewRowAnimation::Right);
    // As when the list opens: "OK" without a mark would empty the field.
    if (!marked() && field_) mark(field_->getSelectInfo());
    if (recordArray_->empty() || marked()) reload();
}

void recordList::rightBarButtonItemDown() {
    PickerRecordEvent event(marked());
    if (field_) field_->handleEvent(event);
    const auto recorder = recorder_.lock();
    if (!recorder) return close();
    dismissViewControllerAnimated(false, [recorder] { recorder->dismissViewControllerAnimated(true); });
}

void recordList::leftBarButtonItemDown() {
    mark(nullptr);
    close();
}

// ---- Listening

void recordList::playOrPause(const std::shared_ptr<Recording>& recording) {
    AudioManager& audio = AudioManager::getInstance();
    if (recording == currentPlayingInfo_ && (audio.pause() || audio.resume())) return reload();
    stopPlay();
    if (!audio.StartPlay(recording->filePath)) {
        Toast::showInView(NSLocalizedString("voice.unplayable"), view());
        return;
    }
    currentPlayingInfo_ = recording;
    processBar_->setMaximumValue(recording->totalTime);
    updateTimer_ = NSTimer::scheduledTimerWithTimeInterval(
        ProgressInterval, this, [this](NSTimer&) { updatePlayState(); }, true);
    updatePlayState();
    reload();
}

void recordList::updatePlayState() {
    const AudioManager& audio = AudioManager::getInstance();
    if (audio.getStatus() == AudioManager::Stopped) return stopPlay();
    const double elapsed = audio.getCurrentPosition() / 1000.0;
    const double left = std::max(0.0, std::ceil(currentPlayingInfo_->totalTime - elapsed));
    currentTimeLabel_->setText(clockText(int(elapsed), false));
    leaveTimeLabel_->setText("-" + clockText(int(left), false));
    processBar_->setValue(elapsed);
}

void recordList::stopPlay() {
    if (updateTimer_) updateTimer_->invalidate();
    if (std::exchange(currentPlayingInfo_, nullptr)) AudioManager::getInstance().StopPlay();
    currentTimeLabel_->setText("0:00");
    leaveTimeLabel_->setText("-0:00");
    processBar_->setValue(0);
    reload();
}
