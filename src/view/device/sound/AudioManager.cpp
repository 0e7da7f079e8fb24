#include "view/device/sound/AudioManager.h"

#include "conn/DeviceActions.h"
#include "conn/DirectHttp.h"
#include "os/base/Integer.h"
#include "os/utils/Paths.h"
#include "platform/device/UIScreen.h"
#include "platform/sound/AVAudioPlayer.h"
#include "platform/sound/AVAudioRecorder.h"

namespace {

AudioManager* instance = nullptr;

/// Devices with a low screen are the old, slow ones: they record in the telephone's quality.
AVAudioRecorder::Settings recorderSettings(double duration) {
    const bool isTall = UIScreen::mainScreen().bounds().size.height > 500;
    return {isTall ? 44100 : 8000, isTall ? 2 : 1, duration};
}

}  // namespace

AudioManager::AudioManager() = default;
AudioManager::~AudioManager() = default;

AudioManager& AudioManager::getInstance() {
    if (!instance) instance = new AudioManager();
    return *instance;
}

void AudioManager::releaseInstance() {
    delete std::exchange(instance, nullptr);
}

void AudioManager::forgetApp(const JRef<String*>& appId) {
    if (instance) instance->scriptRecordings_.erase(cText(appId));
}

// ---- Recording

bool AudioManager::hasRecordPermission(const JRef<String*>& appId) {
    return Utils::isDeviceAccessDo(AccessMicrophone, appId);
}

int AudioManager::recordLimitOf(const JRef<String*>& text) {
    const int seconds = Integer::parseInt(*text);
    return seconds >= 1 && seconds <= LongestRecordLimit ? seconds : DefaultRecordLimit;
}

bool AudioManager::StartRecord(const std::string& path, int limit, const JRef<String*>& appId) {
    if (isRecordingFor(appId)) return true;
    StopRecord();
    recordedSeconds_ = 0;
    recordingApp_ = cText(appId);
    const std::string allowed = Utils::allowedPath(path, true);
    if (allowed.empty()) return false;
    recorder_ = std::make_unique<AVAudioRecorder>(allowed, recorderSettings(limit));
    return recorder_->record();
}

void AudioManager::StopRecord() {
    if (!recorder_) return;
    recorder_->stop();
    recordedSeconds_ = getRecordTime();
    recorder_.reset();
}

bool AudioManager::isRecording() const {
    return recorder_ && recorder_->isOpen();
}

bool AudioManager::isRecordingFor(const JRef<String*>& appId) const {
    return isRecording() && recordingApp_ == cText(appId);
}

RunLoop::Target AudioManager::recording() const {
    return recorder_.get();
}

int AudioManager::getRecordTime() const {
    return recorder_ && !isRecording() ? int(recorder_->currentTime()) : recordedSeconds_;
}

// ---- Playing

bool AudioManager::StartPlay(const std::string& path, bool loop) {
    StopPlay();
    sound_ = std::make_unique<Sound>();
    loop_ = loop;
    if (!path.starts_with("http:") && !path.starts_with("https:"))
        return play(AVAudioPlayer::withFile(Utils::allowedPath(path)));
    awaitedAddress_ = path;
    HttpReqEvent request;
    request.params->put("url", path.c_str());
    DirectHttp::directHttpInstance()->processAudioHTTPRequestInfo(
        request, [path, self = WeakRef<AudioManager>(this)](const DirectHttp::Answer& answer) {
            if (self && self->awaitedAddress_ == path) self->InternetAudioCallBack(answer.body);
        });
    return true;
}

void AudioManager::InternetAudioCallBack(const NSData& bytes) {
    awaitedAddress_.clear();
    play(AVAudioPlayer::withData(bytes));
}

bool AudioManager::play(std::unique_ptr<AVAudioPlayer> player) {
    player_ = std::move(player);
    if (!player_) return false;
    player_->setLoops(loop_);
    player_->play();
    return true;
}

bool AudioManager::StopPlay() {
    const bool wasOn = getStatus() != Stopped;
    player_.reset();
    sound_.reset();
    awaitedAddress_.clear();
    paused_ = loop_ = false;
    return wasOn;
}

bool AudioManager::pause() {
    if (!isPlaying()) return false;
    player_->pause();
    return paused_ = true;
}

bool AudioManager::resume() {
    if (!std::exchange(paused_, false)) return false;
    player_->play();
    return true;
}

bool AudioManager::seekTo(int milliseconds) {
    if (getDuration() == 0 || milliseconds < 0 || milliseconds > getDuration()) return false;
    resume();
    player_->setCurrentTime(milliseconds / 1000.0);
    return true;
}

AudioManager::Status AudioManager::getStatus() const {
    if (player_ && player_->isPlaying()) return Playing;
    return paused_ ? Paused : Stopped;
}

int AudioManager::getDuration() const {
    return getStatus() == Stopped ? 0 : int(player_->duration() * 1000);
}

int AudioManager::getCurrentPosition() const {
    return getStatus() == Stopped ? 0 : int(player_->currentTime() * 1000);
}

bool AudioManager::setVolume(int volume) {
    if (volume < 0 || volume > FullVolume) volume = FullVolume;
    if (getStatus() != Stopped) player_->setVolume(double(volume) / FullVolume);
    return getVolume() == volume;
}

int AudioManager::getVolume() const {
    return player_ ? int(std::lround(player_->volume() * FullVolume)) : 0;
}
