#include "platform/media/MovieStill.h"

#include <QMediaPlayer>
#include <QTimer>
#include <QVideoFrame>
#include <QVideoSink>

#include "platform/graphics/QtGraphics.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/QtMedia.h"

namespace {
constexpr int WantedMilliseconds = 1000;
constexpr int PatienceMilliseconds = 5000;
constexpr QSize Largest(600, 450);
}  // namespace

struct MovieStill::Private {
    std::function<void(const std::shared_ptr<UIImage>&)> found;
    RunLoop::UnderWay work = RunLoop::main().beginWork();
    QImage picture;
    QTimer patience;
    QVideoSink frames;
    QMediaPlayer player;  // ends before what it writes to
};

MovieStill::MovieStill(const std::string& path, std::function<void(const std::shared_ptr<UIImage>&)> found) {
    prepareQtMedia();
    d_ = std::make_unique<Private>();
    d_->found = std::move(found);
    QMediaPlayer* const player = &d_->player;
    // On the next turn: the player is in the middle of telling us.
    const auto end = [this] { RunLoop::main().callAfter(0, this, [this] { finish(); }); };
    QObject::connect(&d_->frames, &QVideoSink::videoFrameChanged, &d_->patience,
                     [this, end](const QVideoFrame& frame) {
                         if (!frame.isValid() || !d_->picture.isNull()) return;
                         d_->picture = frame.toImage();
                         end();
                     });
    QObject::connect(player, &QMediaPlayer::errorOccurred, &d_->patience, end);
    QObject::connect(&d_->patience, &QTimer::timeout, end);
    d_->patience.start(PatienceMilliseconds);
    player->setVideoOutput(&d_->frames);
    player->setSource(QUrl::fromLocalFile(QString::fromStdString(path)));
    if (player->duration() > WantedMilliseconds) player->setPosition(WantedMilliseconds);
    player->play();
}

MovieStill::~MovieStill() = default;

void MovieStill::finish() {
    RunLoop::main().cancelCallsFor(this);
    QImage picture = d_->picture;
    const auto found = std::move(d_->found);
    d_->patience.disconnect();
    d_->frames.disconnect();
    d_->player.disconnect();
    d_ = nullptr;
    if (picture.width() > Largest.width() || picture.height() > Largest.height())
        picture = picture.scaled(Largest, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    if (!picture.isNull()) found(fromQt(picture));
}
