#include "platform/media/CameraPanel.h"

#include <unistd.h>

#include <cstdlib>

#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/NSBundle.h"
#include "platform/dialogs/Toast.h"
#include "platform/dialogs/UIAlertView.h"
#include "platform/media/Camera.h"
#include "platform/screens/UIViewController.h"

namespace {
constexpr CGFloat barHeight = 56;
constexpr CGFloat buttonWidth = 90;
}  // namespace

CameraPanel::CameraPanel(const CGRect& frame, std::shared_ptr<Camera> camera, bool films, int quality)
    : UIView(frame), camera_(std::move(camera)), films_(films), quality_(quality) {
    setBackgroundColor(UIColor::blackColor());
    const CGSize size = frame.size;
    finder_ = std::make_shared<UIImageView>(CGRect(0, 0, size.width, size.height - barHeight));
    finder_->setContentMode(UIViewContentMode::ScaleAspectFit);
    finder_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    addSubview(finder_);

    const auto button = [&](CGFloat x, const char* title, unsigned margins, std::function<void()> action) {
        const auto made = std::make_shared<UIButton>(
            CGRect(x, size.height - barHeight + 10, buttonWidth, barHeight - 20), UIButtonType::RoundedRect);
        made->setTitle(NSLocalizedString(title));
        made->setAutoresizingMask(margins | UIViewAutoresizingFlexibleTopMargin);
        made->addTarget(
            this, [action = std::move(action)](UIControl&) { action(); }, UIControlEventTouchUpInside);
        addSubview(made);
        return made;
    };
    button(10, "media.cancel", UIViewAutoresizingFlexibleRightMargin, [this] { cancel(); });
    shutter_ = button((size.width - buttonWidth) / 2, films ? "media.record" : "media.shoot",
                      UIViewAutoresizingFlexibleLeftMargin | UIViewAutoresizingFlexibleRightMargin,
                      [this] { shoot(); });
    camera_->setOnFrame([this](const std::shared_ptr<UIImage>& frame) { finder_->setImage(frame); });
}

CameraPanel::~CameraPanel() {
    camera_->setOnFrame(nullptr);
    camera_->stop();
    if (question_) question_->dismissWithClickedButtonIndex(0, false);
    if (!movie_.empty()) NSFileManager::removeItem(movie_);  // its page has closed during the recording
}

void CameraPanel::start() {
    camera_->start();
}
void CameraPanel::stop() {
    camera_->stop();
}

void CameraPanel::shoot() {
    const WeakRef<CameraPanel> self(this);
    if (!films_) {
        shutter_->setEnabled(false);
        camera_->takePicture([self](const NSData& jpeg) {
            if (self) jpeg ? self->end(jpeg, {}) : self->tellLost();
        });
    } else if (movie_.empty()) {
        std::string path = moviesFolder + "/unfinished_movie-XXXXXX.mp4";
        const int file = mkstemps(path.data(), 4);
        if (file >= 0) close(file);
        if (file < 0) return tellLost();
        movie_ = path;
        if (!camera_->startRecording(path, quality_)) return tellLost();
        shutter_->setTitle(NSLocalizedString("media.stop"));
        UIViewController::addSuddenArrival();  // a double tap doesn't mean the button's new title
    } else {
        shutter_->setEnabled(false);
        camera_->stopRecording([self, path = movie_](bool written) {
            if (self) written ? self->end({}, path) : self->tellLost();
        });
    }
}

void CameraPanel::cancel() {
    if (movie_.empty()) return end({}, {});
    const auto answered = [self = WeakRef<CameraPanel>(this)](int button) {
        if (self && button == 1) self->end({}, {});
    };
    question_ = std::make_shared<UIAlertView>(
        NSLocalizedString("common.ask"), NSLocalizedString("media.filmlost"), answered,
        NSLocalizedString("common.cancel"), std::vector{NSLocalizedString("common.ok")});
    question_->show();
}

void CameraPanel::tellLost() {
    if (!movie_.empty()) NSFileManager::removeItem(movie_);
    movie_.clear();
    shutter_->setTitle(NSLocalizedString(films_ ? "media.record" : "media.shoot"));
    shutter_->setEnabled(true);
    Toast::showInView(NSLocalizedString("capture.notsaved"), shared_from_this());
}

void CameraPanel::end(const NSData& jpeg, const std::string& movie) {
    if (!movie_.empty() && movie.empty()) NSFileManager::removeItem(movie_);
    movie_.clear();
    if (question_) question_->dismissWithClickedButtonIndex(0, true);
    if (const auto tell = std::exchange(end_, nullptr)) tell(jpeg, movie);
}
