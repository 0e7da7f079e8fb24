#include "Classes/voice/StartRecordView.h"

#include "Classes/common/ActionButton.h"
#include "Classes/voice/RotatingRingView.h"
#include "html/PageAlerts.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/record/RecordView.h"
#include "os/base/Texts.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/dialogs/Toast.h"
#include "platform/loop/NSTimer.h"
#include "platform/sound/AVAudioRecorder.h"
#include "view/device/sound/AudioManager.h"

namespace {

constexpr CGFloat TimeSize = 40;

/// Keeps its one view in the middle of its height.
class Middle : public UIView {
  public:
    void layoutSubviews() override {
        const CGSize room = bounds().size;
        const CGFloat height = Look::heightOf(*subviews().front(), room.width);
        subviews().front()->setFrame({0, std::max(0.0, (room.height - height) / 2), room.width, height});
    }
};

std::string newFileName() {
    return NSDateFormatter("yyyyMMddHHmmss").stringFromDate(NSDate::date()) + "000_" +
           CapturedFiles::deviceMark() + ".mp4";
}

}  // namespace

std::string clockText(int seconds, bool withHours) {
    char text[24];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    return withHours || seconds >= 3600 ? text : text + 3;
}

StartRecordView::~StartRecordView() {
    if (recorder_) AudioManager::getInstance().StopRecord();
}

void StartRecordView::prepare(View* recordView, const std::shared_ptr<UIViewController>& list) {
    field_ = static_cast<RecordView*>(recordView);
    recordings_ = field_->recordings();
    list_ = list;
}

void StartRecordView::viewDidLoad() {
    setTitle(NSLocalizedString("voice.title"));
    setRightBarItem(NSLocalizedString("voice.list"));
    const auto face =
        std::make_shared<Column>(Palette::Gap, UIEdgeInsets{0, Palette::Margin, 0, Palette::Margin});
    makeBody<Middle>()->addSubview(face);
    face->addCentred(rotateView_ = std::make_shared<RotatingRingView>());
    timeLabel_ = face->add(Look::centredLabel(Look::Text::Display, {}, 1));
    timeLabel_->setFont(UIFont::systemFontOfSize(TimeSize));
    hint_ = face->add(Look::centredLabel(Look::Text::Detail, {}, 1));

    const auto buttons = addFooter()->make<ButtonRow>(Palette::Gap);
    pauseButton_ = buttons->add(ActionButton::Kind::Secondary, "");
    pauseButton_->onTap(
        this, [this] { recordState_ == State::Idle ? openRecordListOrStopRecord() : startOrPauseRecord(); });
    startButton_ = buttons->add(ActionButton::Kind::Primary, "");
    startButton_->onTap(this, [this] { startOrStopRecord(); });
}

void StartRecordView::showState() {
    const bool isIdle = recordState_ == State::Idle, isPaused = recordState_ == State::Paused;
    if (recorder_) current_.totalTime = int(recorder_->currentTime());
    timeLabel_->setText(clockText(isIdle ? 0 : current_.totalTime, true));
    startButton_->setTitle(NSLocalizedString(isIdle ? "voice.start" : "voice.stop"));
    pauseButton_->setTitle(NSLocalizedString(isIdle     ? "voice.choose"
                                             : isPaused ? "voice.resume"
                                                        : "voice.pause"));
    pauseButton_->setEnabled(!isIdle || !recordings_->empty());
    Recording longest;
    longest.totalTime = field_ ? int(field_->maxTime) : 0;
    if (isPaused)
        hint_->setText(NSLocalizedString("voice.paused"));
    else if (isIdle && !recordings_->empty())
        hint_->setText(
            NSString::format(NSLocalizedString("voice.last"), {recordings_->back()->lengthText()}));
    else
        hint_->setText(NSString::format(NSLocalizedString("voice.limit"), {longest.lengthText()}));
}

void StartRecordView::setRecordState(State state) {
    recordState_ = state;
    if (updateTimer_) updateTimer_->invalidate();
    if (state == State::Recording)
        updateTimer_ = NSTimer::scheduledTimerWithTimeInterval(
            1, this, [this](NSTimer&) { updateRecordState(); }, true);
    rotateView_->setIsPlay(state == State::Recording);
    showState();
}

void StartRecordView::updateRecordState() {
    // The recorder ends by itself at the limit, and when its app is closed.
    if (recorder_ && recorder_->isRecording()) return showState();
    stopWithToast(false);
    // Who meant to stop it just then begins no other memo.
    startButton_->setEnabled(false);
    RunLoop::main().callAfter(1, this, [this] { startButton_->setEnabled(true); });
}

// ---- Recording

bool StartRecordView::startRecording() {
    if (!field_) return false;
    current_.relationPath = field_->recordFolder() + newFileName();
    current_.filePath =
        cText(Utils::getAbsolutionPathByappid(newString(current_.relationPath), field_->getAppId()));
    AudioManager& audio = AudioManager::getInstance();
    audio.StopRecord();  // one that a script has left running writes into another file
    CapturedFiles::keepFor(field_->getPage(), current_.filePath);
    const bool records = audio.StartRecord(current_.filePath, int(field_->maxTime), field_->getAppId());
    recorder_ = audio.getRecorder();
    return records;
}

void StartRecordView::startOrStopRecord() {
    if (recordState_ != State::Idle) return stopWithToast(true);
    if (startRecording()) return setRecordState(State::Recording);
    Utils::showAlertTexts(AlertPlain, "common.tip", "voice.failed");
}

void StartRecordView::startOrPauseRecord() {
    if (recorder_ && recorder_->isRecording()) {
        recorder_->pause();
        setRecordState(State::Paused);
    } else if (recorder_ && recorder_->record()) {
        setRecordState(State::Recording);
    } else {
        stopWithToast(false);
    }
}

void StartRecordView::stopWithToast(bool saysTooShort) {
    if (recordState_ == State::Idle) return;
    AudioManager& audio = AudioManager::getInstance();
    bool isLost = !NSFileManager::fileExistsAtPath(current_.filePath);
    if (AVAudioRecorder* const recorder = recorder_.get()) {
        recorder->stop();
        isLost = recorder->isLost();
        current_.totalTime = int(recorder->currentTime());
        audio.StopRecord();
    }
    if (isLost) current_.totalTime = 0;
    audio.StopPlay();
    if (current_.totalTime > 0) {
        current_.createDate = NSDateFormatter("yy-MM-dd").stringFromDate(NSDate::date());
        current_.createTime = NSDateFormatter("HH:mm").stringFromDate(NSDate::date());
        for (const auto& older : *recordings_) older->isSelected = false;
        recordings_->push_back(std::make_shared<Recording>(current_));
        if (field_) field_->add(recordings_->back());
    } else if (isLost) {
        Utils::showAlertTexts(AlertPlain, "common.tip", "capture.notsaved");
    } else if (saysTooShort) {
        Toast::showInView(NSLocalizedString("comon.recordtimetoshort"), view());
    }
    setRecordState(State::Idle);
}

// ---- Leaving

void StartRecordView::openRecordListOrStopRecord() {
    stopWithToast(false);
    if (recordings_->empty()) {
        Toast::showInView(NSLocalizedString("comon.norecordfile"), view());
        return;
    }
    if (!std::ranges::count(*recordings_, true, &Recording::isSelected))
        (field_ && field_->getSelectInfo() ? field_->getSelectInfo() : recordings_->back())->isSelected =
            true;
    if (!list_->presentingViewController()) presentViewController(list_, true);
}

void StartRecordView::leftBarButtonItemDown() {
    if (recordState_ == State::Idle) return close();
    Utils::askOverPage(newString(NSLocalizedString("common.recordfilelost")),
                       [self = WeakRef<StartRecordView>(this)] {
                           if (self) self->closeRecordViewOnly();
                       });
}

void StartRecordView::closeRecordViewOnly() {
    if (recorder_) AudioManager::getInstance().StopRecord();
    setRecordState(State::Idle);
    close();
}
