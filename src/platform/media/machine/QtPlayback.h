#pragma once

#include <QObject>

#include "platform/media/machine/MachineMedia.h"

class QFile;
class QMediaPlayer;

/// Whether a sound would be played now. The machine goes on naming the outputs of a sound server that has
/// gone, and a player that writes to one of them ends the process.
bool canBeHeard();

/// By its name the player finds only a file whose letters are plain ASCII. Any other is read through the one
/// given, which has to outlast the player, and each time 32 KB are lost.
void openSource(QMediaPlayer& player, const QUrl& source, QFile& file);

/// The player works on the main thread for a file, and on one of its own for an address: there it waits for
/// the network without a limit, and nobody waits for it.
class QtPlayback : public Playback {
  public:
    QtPlayback(const QUrl& source, Options options);
    ~QtPlayback() override;

    void play() override;
    void pause() override;
    void stop() override;
    bool isPlaying() const override { return isPlaying_; }
    double duration() const override { return double(duration_) / 1000; }
    double position() const override { return double(position_) / 1000; }
    void setPosition(double seconds) override;
    void setVolume(double volume) override;
    void setLoops(bool loops) override { loops_ = loops; }

  private:
    struct Machine;
    struct Frames;
    static Machine* machineOnItsThread();
    /// At once for a file, else when the player comes to it.
    void tell(std::function<void(Machine&)> what);
    void hearEnd(bool failed);
    void repeat();

    Options options_;
    bool isPlaying_ = false;
    bool loops_ = false;
    qint64 duration_ = 0;  // milliseconds
    qint64 position_ = 0;
    std::shared_ptr<Frames> frames_;
    Machine* machine_;
    QObject ear_;  // what the player says is heard as long as this is there
};
