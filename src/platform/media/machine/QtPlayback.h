#pragma once

#include <QAudioOutput>
#include <QMediaPlayer>
#include <QVideoFrame>
#include <QVideoSink>
#include <mutex>
#include <optional>

#include "platform/media/machine/MachineMedia.h"

/// Whether a sound would be played now. The machine goes on naming the outputs of a sound server that has
/// gone, and a player that writes to one of them ends the process.
bool canBeHeard();

class QtPlayback : public Playback {
  public:
    QtPlayback(const QUrl& source, Options options);
    ~QtPlayback() override;

    void play() override;
    void pause() override { player_.pause(); }
    void stop() override { player_.stop(); }
    bool isPlaying() const override { return player_.playbackState() == QMediaPlayer::PlayingState; }
    double duration() const override { return double(player_.duration()) / 1000; }
    double position() const override { return double(player_.position()) / 1000; }
    void setPosition(double seconds) override { player_.setPosition(std::llround(seconds * 1000)); }
    void setVolume(double volume) override { sound_.setVolume(float(volume)); }
    void setLoops(bool loops) override {
        player_.setLoops(loops ? QMediaPlayer::Infinite : QMediaPlayer::Once);
    }

  private:
    /// On the decoder's thread.
    void takeFrame(const QVideoFrame& frame);
    void showNewest();

    Options options_;
    std::mutex guard_;
    std::optional<QVideoFrame> newest_;  // under the guard; there while it waits to be shown
    QAudioOutput sound_;
    QVideoSink frames_;
    QMediaPlayer player_;  // ends before what it writes to
};
