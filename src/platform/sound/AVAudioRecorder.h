// Records the microphone into one file, as AAC in MP4. The microphone is open only while it records.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/sound/Stopwatch.h"

class Microphone;
class SoundEncoder;

class AVAudioRecorder : public Weakable {
  public:
    struct Settings {
        int sampleRate;
        int channels;
        double duration;  // seconds; there it stops by itself
    };
    AVAudioRecorder(std::string path, const Settings& settings);
    ~AVAudioRecorder();

    /// Begins, or goes on after a pause. False without a microphone, when the file can't be made, and once it
    /// has stopped.
    bool record();
    void pause();
    /// Completes the file. It stops by itself, too, before the disk is too full for that.
    void stop();
    bool isRecording() const { return recorded_.isRunning(); }
    /// It has begun and not stopped: it records, or is paused.
    bool isOpen() const { return encoder_ != nullptr; }
    /// Seconds in the file; 0 when it couldn't be written.
    double currentTime() const;
    /// It has stopped, and the file couldn't be written.
    bool isLost() const { return isLost_; }

  private:
    void listen();
    /// False when the microphone or the disk has failed.
    bool store();
    bool hasRoomToFinish() const;
    void lose();

    std::string path_;
    Settings settings_;
    std::unique_ptr<Microphone> microphone_;
    std::unique_ptr<SoundEncoder> encoder_;
    Stopwatch recorded_;
    bool hasStopped_ = false;
    bool isLost_ = false;
};
