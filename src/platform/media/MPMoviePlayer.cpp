#include "platform/media/MPMoviePlayer.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QUrl>
#include <QVideoFrame>
#include <QVideoSink>
#include <mutex>

#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/NSBundle.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/QtLoopHost.h"
#include "platform/media/MovieControls.h"
#include "platform/media/QtMedia.h"

struct MPMoviePlayer::Private {
    std::shared_ptr<UIImageView> picture = std::make_shared<UIImageView>();
    std::shared_ptr<UIView> view = picture;
    std::mutex guard;
    std::optional<QVideoFrame> newest;  // under the guard; there while it waits to be shown
    QAudioOutput sound;
    QVideoSink frames;
    QMediaPlayer player;  // before what it writes to
    bool finished = false;

    /// On the decoder's thread. A busy client skips frames, and still answers touches.
    void takeFrame(const QVideoFrame& frame) {
        const std::lock_guard lock(guard);
        if (std::exchange(newest, frame)) return;
        QMetaObject::invokeMethod(
            &frames, [this] { showNewest(); }, Qt::QueuedConnection);
    }

    void showNewest() {
        std::unique_lock lock(guard);
        const QVideoFrame frame = *std::exchange(newest, std::nullopt);
        lock.unlock();
        if (const auto image = fromQt(frame.toImage())) picture->setImage(image);
    }
};

MPMoviePlayer::MPMoviePlayer(const NSURL& url) {
    prepareQtMedia();
    d_ = std::make_unique<Private>();
    d_->picture->setBackgroundColor(UIColor::blackColor());
    d_->picture->setContentMode(UIViewContentMode::ScaleAspectFit);
    // With an output that leads nowhere the first sound would end the process.
    if (!QMediaDevices::audioOutputs().isEmpty()) d_->player.setAudioOutput(&d_->sound);
    d_->player.setVideoOutput(&d_->frames);
    QObject::connect(&d_->frames, &QVideoSink::videoFrameChanged,
                     [d = d_.get()](const QVideoFrame& frame) { d->takeFrame(frame); });
    QObject::connect(&d_->player, &QMediaPlayer::mediaStatusChanged,
                     [this](QMediaPlayer::MediaStatus status) {
                         if (status == QMediaPlayer::EndOfMedia || status == QMediaPlayer::InvalidMedia)
                             finish();
                     });
    QObject::connect(&d_->player, &QMediaPlayer::errorOccurred, [this] { finish(); });
    d_->player.setSource(QUrl::fromEncoded(QByteArray::fromStdString(url.absoluteString())));
}

MPMoviePlayer::~MPMoviePlayer() = default;

const std::shared_ptr<UIView>& MPMoviePlayer::view() const {
    return d_->view;
}

void MPMoviePlayer::play() {
    d_->finished = false;
    d_->player.play();
}

void MPMoviePlayer::pause() {
    d_->player.pause();
}

void MPMoviePlayer::stop() {
    d_->player.stop();
    finish();
}

bool MPMoviePlayer::isPlaying() const {
    return d_->player.playbackState() == QMediaPlayer::PlayingState;
}

double MPMoviePlayer::duration() const {
    return static_cast<double>(d_->player.duration()) / 1000;
}

double MPMoviePlayer::currentPlaybackTime() const {
    return static_cast<double>(d_->player.position()) / 1000;
}

void MPMoviePlayer::setCurrentPlaybackTime(double seconds) {
    d_->player.setPosition(static_cast<qint64>(seconds * 1000));
}

void MPMoviePlayer::finish() {
    if (std::exchange(d_->finished, true)) return;
    // On the next turn: an observer may drop the player, which is in the middle of telling us.
    RunLoop::main().callAfter(0, this, [this] {
        NSNotificationCenter::defaultCenter().postNotificationName(MPMoviePlayerPlaybackDidFinishNotification,
                                                                   {}, this);
    });
}

MPMoviePlayerViewController::MPMoviePlayerViewController(const NSURL& url) : player_(url) {}

void MPMoviePlayerViewController::viewDidLoad() {
    UIViewController::viewDidLoad();
    constexpr unsigned fills = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;
    view()->setBackgroundColor(UIColor::blackColor());
    player_.view()->setFrame(view()->bounds());
    player_.view()->setAutoresizingMask(fills);
    view()->addSubview(player_.view());
    const auto done = std::make_shared<UIButton>(CGRect(10, 10, 70, 32), UIButtonType::RoundedRect);
    done->setTitle(NSLocalizedString("media.done"));
    done->addTarget(
        &player_, [this](UIControl&) { player_.stop(); }, UIControlEventTouchUpInside);
    view()->addSubview(done);
    view()->addSubview(std::make_shared<MovieControls>(player_, view()->bounds()));
}

void MPMoviePlayerViewController::viewDidAppear(bool animated) {
    UIViewController::viewDidAppear(animated);
    player_.play();
}

void MPMoviePlayerViewController::viewWillDisappear(bool animated) {
    UIViewController::viewWillDisappear(animated);
    player_.pause();
}
