// Plays one sound file. Its position follows the run loop's clock and the speaker follows that, so it answers
// at once, and alike on a machine without a speaker.
#pragma once

#include <memory>
#include <string>

#include "platform/base/NSData.h"
#include "platform/sound/Stopwatch.h"

class Playback;

class AVAudioPlayer : public Weakable {
  public:
    /// None for what is no sound.
    static std::unique_ptr<AVAudioPlayer> withFile(const std::string& path);
    static std::unique_ptr<AVAudioPlayer> withData(const NSData& data);
    ~AVAudioPlayer();

    /// From where it was paused; from the start once it has ended.
    void play();
    void pause();
    bool isPlaying() const;
    /// Seconds.
    double duration() const { return duration_; }
    double currentTime() const;
    void setCurrentTime(double seconds);
    /// Before it plays: whether it begins again without end.
    void setLoops(bool loops) { loops_ = loops; }
    /// 0 to 1.
    double volume() const { return volume_; }
    void setVolume(double volume);

  private:
    AVAudioPlayer(std::string path, double duration);
    void leaveSpeaker();

    std::string path_;
    bool ownsFile_ = false;
    double duration_;
    double volume_ = 1;
    bool loops_ = false;
    Stopwatch played_;
    std::unique_ptr<Playback> speaker_;  // while it is heard or paused
};
