#include "platform/sound/AVAudioPlayer.h"

#include <QTemporaryFile>
#include <QUrl>

#include "platform/device/Headless.h"
#include "platform/device/NSFileManager.h"
#include "platform/media/machine/MachineMedia.h"
#include "platform/sound/codec/SoundCodec.h"

namespace {

/// Seconds. The player tells the end as soon as the speaker has been given the last of the sound.
constexpr double timeToSound = 1;

std::unique_ptr<Playback> openSpeaker(const std::string& path, std::function<void(bool)> onEnd) {
    MachineMedia* const media = isHeadless() ? nullptr : MachineMedia::shared();
    if (!media || !media->hasSpeaker()) return nullptr;
    return media->openPlayback(QUrl::fromLocalFile(QString::fromStdString(path)),
                               {.onEnd = std::move(onEnd)});
}

}  // namespace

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
    if (!speaker_) speaker_ = openSpeaker(path_, [this](bool) { leaveSpeaker(); });
    played_.setSeconds(currentTime());
    played_.run();
    if (!speaker_) return;
    speaker_->setVolume(volume_);
    speaker_->setLoops(loops_);
    speaker_->play();
}

/// A playback that has ended would keep the machine's speaker busy as long as it is there.
void AVAudioPlayer::leaveSpeaker() {
    RunLoop::main().callAfter(timeToSound, this, [this] {
        if (speaker_ && !speaker_->isPlaying()) speaker_.reset();
    });
}

void AVAudioPlayer::pause() {
    played_.halt();
    if (speaker_) speaker_->pause();
}

void AVAudioPlayer::setCurrentTime(double seconds) {
    played_.setSeconds(seconds);
    if (speaker_) speaker_->setPosition(seconds);
}

void AVAudioPlayer::setVolume(double volume) {
    volume_ = volume;
    if (speaker_) speaker_->setVolume(volume);
}
