#include "platform/media/PictureFile.h"

#include <QBuffer>
#include <QImageReader>

#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"

using PictureFile::Fit;

namespace {

constexpr int Readers = 3;

CGFloat zoomInto(CGSize box, CGSize picture, Fit fit) {
    const CGFloat across = box.width / picture.width, down = box.height / picture.height;
    return fit == Fit::Cover ? std::max(across, down) : std::min(across, down);
}

/// Reads on a thread, and answers on the main one unless it was cancelled.
class Reading : public NSOperation {
  public:
    std::function<std::shared_ptr<UIImage>()> read;
    std::function<void(const std::shared_ptr<UIImage>&)> answer;

  private:
    void start() override {
        NSThread::detachNewThread([self = std::static_pointer_cast<Reading>(shared_from_this())] {
            RunLoop::main().post([self, image = self->read()] {
                if (!self->isCancelled()) self->answer(image);
                self->finish();
            });
        });
    }
};

NSOperationQueue& readers() {
    static auto* const queue = new NSOperationQueue;  // never ends: the run loop may go first
    queue->setMaxConcurrentOperationCount(Readers);
    return *queue;
}

}  // namespace

std::shared_ptr<UIImage> PictureFile::read(const std::string& path, CGSize box, Fit fit,
                                           CGFloat pixelsOfPoint) {
    QImageReader reader(QString::fromStdString(path));
    reader.setAutoTransform(true);
    reader.setDecideFormatFromContent(true);
    const QSize stored = reader.size();
    if (stored.isEmpty() || box.width <= 0 || box.height <= 0) return nullptr;
    if (reader.transformation() & QImageIOHandler::TransformationRotate90) std::swap(box.width, box.height);

    const CGFloat points =
        std::min(1.0, zoomInto(box, {CGFloat(stored.width()), CGFloat(stored.height())}, fit));
    const CGFloat pixels = std::min(1.0, points * pixelsOfPoint);
    if (pixels < 1) reader.setScaledSize((stored * pixels).expandedTo({1, 1}));
    return fromQt(reader.read(), pixels / points);
}

std::shared_ptr<NSOperation> PictureFile::readLater(
    const std::string& path, CGSize box, Fit fit, CGFloat pixelsOfPoint,
    std::function<void(const std::shared_ptr<UIImage>&)> answer) {
    const auto reading = std::make_shared<Reading>();
    reading->read = [=] { return read(path, box, fit, pixelsOfPoint); };
    reading->answer = std::move(answer);
    readers().addOperation(reading);
    return reading;
}

bool PictureFile::isPicture(const NSData& data) {
    QByteArray bytes = QByteArray::fromRawData(data.view().data(), qsizetype(data.length()));
    QBuffer buffer(&bytes);
    return !QImageReader(&buffer).size().isEmpty();
}

PictureFileView::~PictureFileView() {
    stopReading();
}

void PictureFileView::setPath(const std::string& path) {
    if (path == path_) return;
    stopReading();
    path_ = path;
    readFor_ = {};
    image_ = nullptr;
    setNeedsDisplay();
}

void PictureFileView::stopReading() {
    if (const auto reading = std::exchange(reading_, nullptr)) reading->cancel();
}

void PictureFileView::startReading() {
    stopReading();
    readFor_ = bounds().size;
    const auto show = [this](const std::shared_ptr<UIImage>& image) {
        image_ = image;
        reading_ = nullptr;
        setNeedsDisplay();
    };
    reading_ = PictureFile::readLater(path_, readFor_, fit_, Display::main().pixelScale(), show);
}

void PictureFileView::drawRect(const CGRect&, CGContext& context) {
    if (!path_.empty() && readFor_ != bounds().size) startReading();
    if (!image_) return;
    const CGSize own = image_->size();
    CGFloat zoom = zoomInto(bounds().size, own, fit_);
    if (fit_ == Fit::Inside) zoom = std::min(1.0, zoom);
    const CGSize size{std::round(own.width * zoom), std::round(own.height * zoom)};
    const CGPoint middle = bounds().center();
    context.saveGState();
    context.clipToRect(bounds());
    context.drawImage(
        *image_, {{std::floor(middle.x - size.width / 2), std::floor(middle.y - size.height / 2)}, size});
    context.restoreGState();
}
