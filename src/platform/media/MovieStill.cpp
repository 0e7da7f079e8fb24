#include "platform/media/MovieStill.h"

#include <QTimer>
#include <QUrl>

#include "platform/graphics/QtGraphics.h"
#include "platform/loop/RunLoop.h"
#include "platform/media/machine/MachineMedia.h"

namespace {
constexpr double WantedSeconds = 1;
constexpr int PatienceMilliseconds = 5000;
constexpr QSize Largest(600, 450);
}  // namespace

struct MovieStill::Private {
    std::function<void(const std::shared_ptr<UIImage>&)> found;
    RunLoop::UnderWay work = RunLoop::main().beginWork();
    QImage picture;
    QTimer patience;
    std::unique_ptr<Playback> movie;
};

MovieStill::MovieStill(const std::string& path, std::function<void(const std::shared_ptr<UIImage>&)> found) {
    MachineMedia* const media = MachineMedia::shared();
    if (!media) return;
    d_ = std::make_unique<Private>();
    d_->found = std::move(found);
    // On the next turn: the player is in the middle of telling us.
    const auto end = [this] { RunLoop::main().callAfter(0, this, [this] { finish(); }); };
    QObject::connect(&d_->patience, &QTimer::timeout, end);
    d_->patience.start(PatienceMilliseconds);

    Playback::Options options{.audible = false};
    options.onFrame = [this, end](const QImage& frame) {
        if (d_->picture.isNull()) d_->picture = frame;
        end();
    };
    options.onEnd = [end](bool failed) {
        if (failed) end();
    };
    d_->movie = media->openPlayback(QUrl::fromLocalFile(QString::fromStdString(path)), std::move(options));
    if (d_->movie->duration() > WantedSeconds) d_->movie->setPosition(WantedSeconds);
    d_->movie->play();
}

MovieStill::~MovieStill() = default;

void MovieStill::finish() {
    RunLoop::main().cancelCallsFor(this);
    QImage picture = d_->picture;
    const auto found = std::move(d_->found);
    d_ = nullptr;
    if (picture.width() > Largest.width() || picture.height() > Largest.height())
        picture = picture.scaled(Largest, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    if (!picture.isNull()) found(fromQt(picture));
}
