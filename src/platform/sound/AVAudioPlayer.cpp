#include "platform/sound/AVAudioPlayer.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QTemporaryFile>
#include <QUrl>

#include "platform/device/NSFileManager.h"
#include "platform/media/QtMedia.h"
#include "platform/sound/codec/SoundCodec.h"

struct AVAudioPlayer::Speaker {
    QAudioOutput output;
    QMediaPlayer player;  // goes before what it writes to

    static std::unique_ptr<Speaker> open(const std::string& path) {
        if (isHeadless()) return nullptr;
        prepareQtMedia();
        if (QMediaDevices::audioOutputs().isEmpty()) return nullptr;
        auto speaker = std::make_unique<Speaker>();
        speaker->player.setAudioOutput(&speaker->output);
        speaker->player.setSource(QUrl::fromLocalFile(QString::fromStdString(path)));
        return speaker;
    }
};

AVAudioPlayer::AVAudioPlayer(std::string path, double duration)
    : path_(std::move(path)), duration_(duration) {}

AVAudioPlayer::~AVAudioPlayer() {
    if (ownsFile_) NSFileManager::removeItem(path_);
}

std::unique_ptr<AVAudioPlayer> AVAudioPlayer::withFile(const std::string& path) {
    SoundCodec* codec = NSFileManager::fileExistsAtPath(path) ? SoundCodec::shared() : nullptr;
    const double duration = codec ? codec->durationOf(path) : -1;
    return std::unique_ptr<AVAudioPlayer>(duration > 0 ? new AVAudioPlayer(path, duration) : nullptr);
}

std::unique_ptr<AVAudioPlayer> AVAudioPlayer::withData(const NSData& data) {
    QTemporaryFile file(QString::fromStdString(NSFileManager::temporaryFolder() + "/kest-sound-XXXXXX"));
    if (!file.open() || file.write(data.bytes(), qint64(data.length())) < 0 || !file.flush()) return nullptr;
    auto player = withFile(file.fileName().toStdString());
    if (player) player->ownsFile_ = true;
    file.setAutoRemove(!player);
    return player;
}

bool AVAudioPlayer::isPlaying() const {
    return played_.isRunning() && (loops_ || played_.seconds() < duration_);
}

double AVAudioPlayer::currentTime() const {
    if (loops_) return std::fmod(played_.seconds(), duration_);
    return played_.seconds() < duration_ ? played_.seconds() : 0;
}

void AVAudioPlayer::play() {
    if (isPlaying()) return;
    if (!speaker_) speaker_ = Speaker::open(path_);
    played_.setSeconds(currentTime());
    played_.run();
    if (!speaker_) return;
    speaker_->output.setVolume(float(volume_));
    speaker_->player.setLoops(loops_ ? QMediaPlayer::Infinite : QMediaPlayer::Once);
    speaker_->player.play();
}

void AVAudioPlayer::pause() {
    played_.halt();
    if (speaker_) speaker_->player.pause();
}

void AVAudioPlayer::setCurrentTime(double seconds) {
    played_.setSeconds(seconds);
    if (speaker_) speaker_->player.setPosition(std::llround(seconds * 1000));
}

void AVAudioPlayer::setVolume(double volume) {
    volume_ = volume;
    if (speaker_) speaker_->output.setVolume(float(volume));
}
