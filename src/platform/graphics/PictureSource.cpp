#include "platform/graphics/PictureSource.h"

#include <QBuffer>
#include <QImageReader>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr int Readers = 3;
constexpr int64_t MostPixelsReadWhole = 64'000'000;

/// Reads on a thread, and answers on the main one unless it was cancelled.
class Reading : public NSOperation {
  public:
    Reading(PictureSource source, QSize size, std::function<void(const QImage&)> answer)
        : source_(std::move(source)), size_(size), answer_(std::move(answer)) {}

  private:
    void start() override {
        NSThread::detachNewThread([self = std::static_pointer_cast<Reading>(shared_from_this())] {
            RunLoop::main().post([self, image = self->source_.read(self->size_)] {
                if (!self->isCancelled()) self->answer_(image);
                self->finish();
            });
        });
    }

    const PictureSource source_;
    const QSize size_;
    const std::function<void(const QImage&)> answer_;
};

NSOperationQueue& readers() {
    static auto* const queue = new NSOperationQueue;  // never ends: the run loop may go first
    queue->setMaxConcurrentOperationCount(Readers);
    return *queue;
}

}  // namespace

PictureSource::PictureSource(std::string path)
    : path_(std::move(path)), fileState_(NSFileManager::stateOf(path_)) {
    measure();
}
PictureSource::PictureSource(NSData bytes) : bytes_(std::move(bytes)) {
    measure();
}

void PictureSource::withReader(const std::function<void(QImageReader&)>& use) const {
    QByteArray bytes = QByteArray::fromRawData(bytes_.bytes(), static_cast<qsizetype>(bytes_.length()));
    QBuffer buffer(&bytes);
    QImageReader reader;
    if (bytes_ && buffer.open(QIODevice::ReadOnly))
        reader.setDevice(&buffer);
    else
        reader.setFileName(QString::fromStdString(path_));
    reader.setAutoTransform(true);  // photos say how the camera was held
    reader.setDecideFormatFromContent(true);
    use(reader);
}

void PictureSource::measure() {
    withReader([this](QImageReader& reader) {
        size_ = reader.size();
        isStoredLying_ =
            !size_.isEmpty() && reader.transformation() & QImageIOHandler::TransformationRotate90;
        if (isStoredLying_) size_.transpose();
    });
}

bool PictureSource::isReplaced() const {
    return NSFileManager::stateOf(path_) != fileState_;
}

QImage PictureSource::read(QSize size) const {
    QImage image;
    if (size_.isEmpty() || size.isEmpty()) return image;
    withReader([&](QImageReader& reader) {
        // The reader would leave a picture of two colours with these two, as a pattern of dots. Made smaller
        // here it takes 32 times its memory.
        const bool isReadWhole = reader.imageFormat() == QImage::Format_Mono &&
                                 int64_t(size_.width()) * size_.height() <= MostPixelsReadWhole;
        if (size != size_ && !isReadWhole) reader.setScaledSize(isStoredLying_ ? size.transposed() : size);
        image = reader.read();
    });
    if (image.isNull()) return image;
    image = image.convertToFormat(drawnFormat(image));
    return image.size() == size ? image : image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

std::shared_ptr<NSOperation> PictureSource::readLater(QSize size,
                                                      std::function<void(const QImage&)> answer) const {
    const auto reading = std::make_shared<Reading>(*this, size, std::move(answer));
    readers().addOperation(reading);
    return reading;
}
