// The client's one recorder and one player, shared by scripts, the record field and its screens. Asking it
// something never switches the microphone on.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "os/base/String.h"
#include "platform/base/NSData.h"
#include "platform/loop/RunLoop.h"

class AVAudioPlayer;
class AVAudioRecorder;

class AudioManager : public Weakable {
  public:
    enum Status { Stopped = 0, Playing = 1, Paused = 2 };
    static constexpr int FullVolume = 10;
    static constexpr int DefaultRecordLimit = 60;  // seconds
    static constexpr int LongestRecordLimit = 3600;
    static constexpr char DefaultRecordFolder[] = "sys:data/tmp";

    /// What all "Record" objects of an app's scripts show.
    struct ScriptRecording {
        std::string folder = DefaultRecordFolder;  // as the script wrote it
        std::string filePath;                      // of the last recording
        int limit = DefaultRecordLimit;
    };
    ScriptRecording& scriptRecording(const JRef<String*>& appId) { return scriptRecordings_[cText(appId)]; }
    /// The app has closed.
    static void forgetApp(const JRef<String*>& appId);

    static AudioManager& getInstance();
    /// Ends all sound and forgets everything: at the client's end.
    static void releaseInstance();
    /// The user is asked at the app's first use.
    static bool hasRecordPermission(const JRef<String*>& appId);
    /// A limit that a script names, or the default for one that is out of range.
    static int recordLimitOf(const JRef<String*>& text);
    ~AudioManager();

    /// True also when one of the app's runs already, which goes on; another app's ends, with what it has so
    /// far. It stops by itself after so many seconds.
    bool StartRecord(const std::string& path, int limit, const JRef<String*>& appId);
    void StopRecord();
    /// Also while it is paused.
    bool isRecording() const;
    bool isRecordingFor(const JRef<String*>& appId) const;
    /// There until the recording is stopped.
    RunLoop::Target recording() const;
    /// For pausing and the time so far; null unless a recording was started and not yet stopped from here.
    AVAudioRecorder* getRecorder() const { return recorder_.get(); }
    /// Whole seconds of the last recording; 0 while it runs.
    int getRecordTime() const;

    /// A file or a web address, in place of what plays. An address counts as started, and sounds once it has
    /// been fetched.
    bool StartPlay(const std::string& path, bool loop = false);
    /// There until something else plays, or it is stopped.
    RunLoop::Target sound() const { return sound_.get(); }
    /// False when nothing played or was paused.
    bool StopPlay();
    bool pause();
    bool resume();
    /// Plays on from there.
    bool seekTo(int milliseconds);
    Status getStatus() const;
    bool isPlaying() const { return getStatus() == Playing; }
    bool isLooping() const { return getStatus() != Stopped && loop_; }
    /// Milliseconds; 0 when stopped.
    int getDuration() const;
    int getCurrentPosition() const;
    /// Of what plays or is paused; what is out of range means full. Answers whether the player has it now.
    bool setVolume(int volume);
    /// 0 without a player.
    int getVolume() const;

  private:
    AudioManager();
    void InternetAudioCallBack(const NSData& bytes);
    bool play(std::unique_ptr<AVAudioPlayer> player);

    struct Sound : Weakable {};

    std::map<std::string, ScriptRecording> scriptRecordings_;
    std::unique_ptr<AVAudioRecorder> recorder_;
    std::string recordingApp_;
    int recordedSeconds_ = 0;
    std::unique_ptr<AVAudioPlayer> player_;
    std::unique_ptr<Sound> sound_;
    std::string awaitedAddress_;
    bool loop_ = false;
    bool paused_ = false;
};
