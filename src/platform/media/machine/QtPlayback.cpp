#include "platform/media/machine/QtPlayback.h"

#include <QAudioDevice>
#include <QAudioSink>
#include <QImage>
#include <QMediaDevices>
#include <utility>

bool canBeHeard() {
    const QAudioDevice speaker = QMediaDevices::defaultAudioOutput();
    return !speaker.isNull() && QAudioSink(speaker, speaker.preferredFormat()).start();
}

QtPlayback::QtPlayback(const QUrl& source, Options options) : options_(std::move(options)) {
    if (options_.onFrame) {
        player_.setVideoOutput(&frames_);
        QObject::connect(&frames_, &QVideoSink::videoFrameChanged,
                         [this](const QVideoFrame& frame) { takeFrame(frame); });
    }
    if (options_.onEnd) {
        QObject::connect(&player_, &QMediaPlayer::mediaStatusChanged, &frames_,
                         [this](QMediaPlayer::MediaStatus status) {
                             if (status == QMediaPlayer::EndOfMedia) options_.onEnd(false);
                             if (status == QMediaPlayer::InvalidMedia) options_.onEnd(true);
                         });
        QObject::connect(&player_, &QMediaPlayer::errorOccurred, &frames_, [this] { options_.onEnd(true); });
    }
    player_.setSource(source);
}

QtPlayback::~QtPlayback() {
    player_.disconnect(&frames_);  // its owner is going, and wants to hear no more
}

void QtPlayback::play() {
    player_.setAudioOutput(options_.audible && canBeHeard() ? &sound_ : nullptr);
    player_.play();
}

void QtPlayback::takeFrame(const QVideoFrame& frame) {
    const std::lock_guard lock(guard_);
    if (!frame.isValid() || std::exchange(newest_, frame)) return;
    QMetaObject::invokeMethod(
        &frames_, [this] { showNewest(); }, Qt::QueuedConnection);
}

void QtPlayback::showNewest() {
    std::unique_lock lock(guard_);
    const QVideoFrame frame = *std::exchange(newest_, std::nullopt);
    lock.unlock();
    if (const QImage picture = frame.toImage(); !picture.isNull()) options_.onFrame(picture);
}
