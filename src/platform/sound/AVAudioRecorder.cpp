#include "platform/sound/AVAudioRecorder.h"

#include <algorithm>
#include <filesystem>

#include "platform/device/NSFileManager.h"
#include "platform/sound/Microphone.h"
#include "platform/sound/codec/SoundCodec.h"

namespace {
constexpr double StoreInterval = 0.1;
// A recording can't be played without its end, which lists all that is in it.
constexpr double BytesToFinish = 512 << 10, BytesForASecond = 200;
}  // namespace

AVAudioRecorder::AVAudioRecorder(std::string path, const Settings& settings)
    : path_(std::move(path)), settings_(settings) {}

AVAudioRecorder::~AVAudioRecorder() {
    stop();
}

bool AVAudioRecorder::record() {
    if (isRecording() || hasStopped_) return isRecording();
    auto microphone = Microphone::open(settings_.sampleRate, settings_.channels);
    if (!microphone) return false;
    if (SoundCodec* codec = encoder_ ? nullptr : SoundCodec::shared())
        encoder_ = codec->makeEncoder(path_, settings_.sampleRate, settings_.channels);
    if (!encoder_) return false;
    microphone_ = std::move(microphone);
    recorded_.run();
    listen();
    return true;
}

void AVAudioRecorder::listen() {
    const double left = settings_.duration - recorded_.seconds();
    if (left <= 0 || !store()) return stop();
    if (!hasRoomToFinish()) {
        stop();
        if (currentTime() < 1) lose();
        return;
    }
    RunLoop::main().callAfter(std::clamp(left, 0.001, StoreInterval), this, [this] { listen(); });
}

bool AVAudioRecorder::hasRoomToFinish() const {
    std::error_code failure;
    const auto room = std::filesystem::space(path_, failure);
    return failure || double(room.available) > BytesToFinish + BytesForASecond * recorded_.seconds();
}

bool AVAudioRecorder::store() {
    const auto samples = microphone_->read();
    return samples && encoder_->write(*samples);
}

void AVAudioRecorder::pause() {
    if (!isRecording()) return;
    store();
    recorded_.halt();
    microphone_.reset();
    RunLoop::main().cancelCallsFor(this);
}

void AVAudioRecorder::stop() {
    pause();
    if (encoder_ && !(encoder_->finish() && NSFileManager::waitForDisk(path_))) lose();
    encoder_.reset();
    hasStopped_ = true;
}

void AVAudioRecorder::lose() {
    isLost_ = true;
    recorded_.setSeconds(0);
    NSFileManager::removeItem(path_);  // no player could read it
}

double AVAudioRecorder::currentTime() const {
    return std::min(recorded_.seconds(), settings_.duration);
}
