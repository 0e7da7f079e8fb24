#include "platform/graphics/PictureSource.h"

#include <QBuffer>
#include <QImageReader>
#include <climits>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr int Readers = 3;
constexpr int64_t MostPixelsReadWhole = 64'000'000;
constexpr int MostScans = 30;  // programs write some ten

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

/// A JPEG whose colours come one after the other, or finer and finer, is held whole while it is read, and
/// gone through for each of its scans, which may be empty.
bool isBearableJpeg(QIODevice& file) {
    const auto byte = [&file] {
        char read = 0;
        return file.getChar(&read) ? int{static_cast<unsigned char>(read)} : -1;
    };
    const auto number = [&byte] {
        const int high = byte();
        return high << 8 | byte();
    };
    if (number() != 0xFFD8) return true;
    int64_t pixels = 0;
    int colours = 0;
    while (!file.atEnd()) {
        while (!file.atEnd() && byte() != 0xFF) {
        }
        int marker = byte();
        while (marker == 0xFF) marker = byte();
        if (marker <= 0x01 || (marker >= 0xD0 && marker <= 0xD8)) continue;  // nothing belongs to these
        const int64_t end = file.pos() + number();
        const bool isTable = marker == 0xC4 || marker == 0xC8 || marker == 0xCC;
        if (marker >= 0xC0 && marker <= 0xCF && !isTable) {
            byte();
            pixels = int64_t{number()} * number();
            colours = byte();
            if (marker % 4 == 2) colours = INT_MAX;  // finer and finer
        }
        if (marker == 0xDA)
            return byte() >= colours ||
                   (pixels <= MostPixelsReadWhole && file.readAll().count("\xFF\xDA") < MostScans);
        file.seek(end);
    }
    return true;
}

NSOperationQueue& readers() {
    static auto* const queue = new NSOperationQueue;  // never ends: the run loop may go first
    queue->setMaxConcurrentOperationCount(Readers);
    return *queue;
}

}  // namespace

bool PictureSource::isBearable(const QImageReader& reader) {
    QIODevice* const file = reader.device();
    if (!file || (!file->isOpen() && !file->open(QIODevice::ReadOnly))) return true;
    const qint64 start = file->pos();
    const bool isBearable = isBearableJpeg(*file);
    file->seek(start);
    return isBearable;
}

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
        if (!isBearable(reader)) return;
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
