// The screen on which the user records voice memos for a record field. Each finished one joins the field's
// list, where one is chosen. A page has one such screen for all its fields.
#pragma once

#include "Classes/common/DeviceViewController.h"
#include "html/view/record/Recording.h"
#include "view/screens/Screens.h"

class NSTimer;
class RecordView;
class RotatingRingView;

/// "00:01:05"; without hours "01:05", below one hour.
std::string clockText(int seconds, bool withHours);

class StartRecordView : public DeviceViewController, public RecordScreen {
  public:
    ~StartRecordView() override;
    void prepare(View* recordView, const std::shared_ptr<UIViewController>& list) override;

    void viewDidLoad() override;
    void viewWillAppear(bool) override { showState(); }
    /// The microphone is never on behind another screen.
    void viewDidDisappear(bool) override { stopWithToast(false); }
    /// Asks first while a recording would be lost.
    void leftBarButtonItemDown() override;
    void rightBarButtonItemDown() override { openRecordListOrStopRecord(); }

  private:
    enum class State { Idle, Paused, Recording };

    void startOrStopRecord();
    void startOrPauseRecord();
    void openRecordListOrStopRecord();
    bool startRecording();
    /// Keeps the recording unless it is too short, which the flag lets it say.
    void stopWithToast(bool saysTooShort);
    void closeRecordViewOnly();
    void setRecordState(State state);
    void updateRecordState();
    void showState();

    WeakRef<RecordView> field_;
    std::shared_ptr<Recordings> recordings_;
    std::shared_ptr<UIViewController> list_;
    State recordState_ = State::Idle;
    Recording current_;
    WeakRef<class AVAudioRecorder> recorder_;  // gone when a script has stopped it, or begun another
    std::shared_ptr<NSTimer> updateTimer_;

    std::shared_ptr<RotatingRingView> rotateView_;
    std::shared_ptr<UILabel> timeLabel_, hint_;
    std::shared_ptr<ActionButton> startButton_, pauseButton_;
};
