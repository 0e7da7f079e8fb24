#include "platform/media/machine/QtPlayback.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QAudioSink>
#include <QCoreApplication>
#include <QEventLoop>
#include <QFile>
#include <QImage>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QVideoFrame>
#include <QVideoSink>
#include <atomic>
#include <chrono>
#include <cmath>
#include <future>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/display.h>
}

#include "platform/sound/codec/LibavMemory.h"

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto LongestLookForTurn = std::chrono::seconds(3);

/// Phones store upright films lying, with a note how to turn them, which the player passes over.
QVideoFrame::RotationAngle turnOf(const QUrl& source) {
    AVFormatContext* film = avformat_alloc_context();
    const LibavMemory memory(source.toLocalFile().toStdString());
    film->flags |= AVFMT_FLAG_IGNIDX;  // of an address no more is fetched than the head
    film->format_whitelist = av_strdup("mov,matroska");
    Clock::time_point end = Clock::now() + LongestLookForTurn;
    const auto isLate = [](void* end) { return int(Clock::now() > *static_cast<Clock::time_point*>(end)); };
    film->interrupt_callback = {isLate, &end};
    const QByteArray place =
        source.isLocalFile() ? ("file:" + source.toLocalFile()).toUtf8() : source.toEncoded();
    if (avformat_open_input(&film, place.constData(), nullptr, nullptr) < 0) return QVideoFrame::Rotation0;
    const int stream = av_find_best_stream(film, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    const uint8_t* const note =
        stream < 0 ? nullptr
                   : av_stream_get_side_data(film->streams[stream], AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    // In degrees against the clock; no number for a note without sense.
    const double angle = note ? av_display_rotation_get(reinterpret_cast<const int32_t*>(note)) : 0;
    avformat_close_input(&film);
    return QVideoFrame::RotationAngle(std::isnan(angle) ? 0 : (std::lround(-angle / 90) * 90 + 360) % 360);
}

}  // namespace

bool canBeHeard() {
    const QAudioDevice speaker = QMediaDevices::defaultAudioOutput();
    return !speaker.isNull() && QAudioSink(speaker, speaker.preferredFormat()).start();
}

void openSource(QMediaPlayer& player, const QUrl& source, QFile& file) {
    const QString path = source.toLocalFile();
    const LibavMemory memory(path.toStdString());
    file.setFileName(path);
    const bool isFoundByName = path.toLatin1() == path.toUtf8();
    if (!isFoundByName && file.open(QIODevice::ReadOnly))
        player.setSourceDevice(&file, source);
    else
        player.setSource(source);
}

struct QtPlayback::Machine : QObject {
    std::atomic<qint64> wantedPosition{-1};  // until the player goes there
    QAudioOutput sound;
    QVideoSink frames;
    QFile file;
    QMediaPlayer player;  // ends before what it writes to, and reads
};

/// The way of the frames from the decoder's thread to the main one. It may outlast the playback.
struct QtPlayback::Frames : std::enable_shared_from_this<Frames> {
    PictureReceiver receiver;  // main thread; none once the playback has gone
    std::mutex guard;
    std::optional<QVideoFrame> newest;  // under the guard; there while it waits to be shown
    std::atomic<QVideoFrame::RotationAngle> turn = QVideoFrame::Rotation0;

    void take(const QVideoFrame& frame) {
        const std::lock_guard lock(guard);
        if (!frame.isValid() || std::exchange(newest, frame)) return;
        QMetaObject::invokeMethod(
            QCoreApplication::instance(), [self = shared_from_this()] { self->showNewest(); },
            Qt::QueuedConnection);
    }
    void showNewest() {
        std::unique_lock lock(guard);
        QVideoFrame frame = *std::exchange(newest, std::nullopt);
        lock.unlock();
        if (!receiver) return;
        frame.setRotationAngle(turn);
        if (const QImage picture = frame.toImage(); !picture.isNull()) receiver(picture);
    }
};

QtPlayback::Machine* QtPlayback::machineOnItsThread() {
    const Machine first;  // what all players share belongs to the thread of the first one
    std::promise<Machine*> made;
    std::future<Machine*> machine = made.get_future();
    std::thread([made = std::move(made)]() mutable {
        QEventLoop loop;
        auto* const own = new Machine;
        QObject::connect(own, &QObject::destroyed, &loop, &QEventLoop::quit);
        made.set_value(own);
        loop.exec();
    }).detach();
    return machine.get();
}

QtPlayback::QtPlayback(const QUrl& source, Options options)
    : options_(std::move(options)),
      frames_(std::make_shared<Frames>()),
      machine_(source.isLocalFile() ? new Machine : machineOnItsThread()) {
    const QMediaPlayer* const player = &machine_->player;
    QObject::connect(player, &QMediaPlayer::durationChanged, &ear_, [this](qint64 now) { duration_ = now; });
    QObject::connect(player, &QMediaPlayer::positionChanged, &ear_, [this](qint64 now) { position_ = now; });
    QObject::connect(player, &QMediaPlayer::errorOccurred, &ear_, [this] { hearEnd(true); });
    QObject::connect(player, &QMediaPlayer::mediaStatusChanged, &ear_,
                     [this](QMediaPlayer::MediaStatus status) {
                         if (status == QMediaPlayer::EndOfMedia) hearEnd(false);
                         if (status == QMediaPlayer::InvalidMedia) hearEnd(true);
                     });
    frames_->receiver = options_.onFrame;
    tell([source, frames = options_.onFrame ? frames_ : nullptr](Machine& machine) {
        if (frames) {
            machine.player.setVideoOutput(&machine.frames);
            QObject::connect(&machine.frames, &QVideoSink::videoFrameChanged,
                             [frames](const QVideoFrame& frame) { frames->take(frame); });
        }
        openSource(machine.player, source, machine.file);
        // Only now: there are links that are answered once.
        if (frames && machine.player.error() == QMediaPlayer::NoError) frames->turn = turnOf(source);
    });
}

QtPlayback::~QtPlayback() {
    machine_->player.disconnect(&ear_);  // its owner is going, and wants to hear no more
    frames_->receiver = nullptr;
    tell([](Machine& machine) { delete &machine; });
}

void QtPlayback::tell(std::function<void(Machine&)> what) {
    QMetaObject::invokeMethod(machine_, [machine = machine_, what = std::move(what)] { what(*machine); });
}

void QtPlayback::hearEnd(bool failed) {
    if (loops_ && !failed) return repeat();
    isPlaying_ = false;
    if (options_.onEnd) options_.onEnd(failed);
}

/// The player itself doesn't, and has to return from telling before it begins again.
void QtPlayback::repeat() {
    const auto playAgain = [this] { return isPlaying_ ? play() : void(); };
    QMetaObject::invokeMethod(&ear_, playAgain, Qt::QueuedConnection);
}

void QtPlayback::play() {
    isPlaying_ = true;
    tell([isHeard = options_.audible && canBeHeard()](Machine& machine) {
        machine.player.setAudioOutput(isHeard ? &machine.sound : nullptr);
        machine.player.play();
    });
}

void QtPlayback::pause() {
    isPlaying_ = false;
    tell([](Machine& machine) { machine.player.pause(); });
}

void QtPlayback::stop() {
    isPlaying_ = false;
    tell([](Machine& machine) { machine.player.stop(); });
}

void QtPlayback::setPosition(double seconds) {
    position_ = std::llround(seconds * 1000);
    // A slider names many places while the player still looks for the first.
    if (machine_->wantedPosition.exchange(position_) >= 0) return;
    tell([](Machine& machine) { machine.player.setPosition(machine.wantedPosition.exchange(-1)); });
}

void QtPlayback::setVolume(double volume) {
    tell([volume](Machine& machine) { machine.sound.setVolume(float(volume)); });
}
