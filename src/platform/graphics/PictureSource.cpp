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
constexpr int64_t MostPixelsReadWhole = 1 << 26;
constexpr int64_t MostPixelsOfIcon = 1 << 20;
constexpr int64_t MostPackedTexts = 64 << 10;  // bytes: unpacked they may be a thousand times as long
constexpr int MostScans = 30;                  // programs write some ten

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

int64_t numberAt(const QByteArray& data, qsizetype at, int bytes) {
    int64_t number = 0;
    for (int i = 0; i < bytes && at + i < data.size(); ++i)
        number = number << 8 | static_cast<unsigned char>(data[at + i]);
    return number;
}

/// From behind the head of a JPEG's first scan to the end of the picture. A film may follow in the file.
int scansIn(const QByteArray& data) {
    int scans = 1;
    for (qsizetype at = data.indexOf('\xFF'); at >= 0; at = data.indexOf('\xFF', at)) {
        const int64_t marker = numberAt(data, at + 1, 1);
        if (marker == 0xD9) break;
        scans += marker == 0xDA;
        if (marker == 0xFF)
            at += 1;
        else if (marker <= 0x01 || (marker >= 0xD0 && marker <= 0xD8))
            at += 2;
        else
            at += 2 + numberAt(data, at + 2, 2);
    }
    return scans;
}

/// Its texts are unpacked also where only the size is asked for.
bool isBearablePng(QIODevice& file) {
    int64_t packed = 0;
    for (file.seek(8); !file.atEnd();) {
        constexpr int Head = 8, LongestName = 80;
        const QByteArray chunk = file.peek(Head + LongestName + 1);
        const int64_t length = numberAt(chunk, 0, 4);
        const QByteArray kind = chunk.mid(4, 4);
        const qsizetype nameEnd = chunk.indexOf('\0', Head);
        if (kind == "zTXt" || (kind == "iTXt" && numberAt(chunk, nameEnd + 1, 1) == 1)) packed += length;
        if (packed > MostPackedTexts) return false;
        if (!file.seek(file.pos() + length + Head + 4)) break;
    }
    return true;
}

/// An icon is read whole, however large the pictures in it are.
bool isBearableIcon(QIODevice& file) {
    const QByteArray list = file.peek(6 + 16 * 64);
    for (qsizetype at = 6; at + 16 <= list.size() && at < 6 + 16 * numberAt(list, 4, 1); at += 16) {
        int64_t place = 0;
        for (int i = 15; i >= 12; --i) place = place << 8 | numberAt(list, at + i, 1);
        file.seek(place);
        const QByteArray head = file.peek(24);
        if (head.startsWith("\x89PNG") && numberAt(head, 16, 4) * numberAt(head, 20, 4) > MostPixelsOfIcon)
            return false;
    }
    return true;
}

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
        const int64_t start = file.pos(), end = start + number();
        const bool isTable = marker == 0xC4 || marker == 0xC8 || marker == 0xCC;
        if (marker >= 0xC0 && marker <= 0xCF && !isTable) {
            byte();
            pixels = int64_t{number()} * number();
            colours = byte();
            if (marker % 4 == 2) colours = INT_MAX;  // finer and finer
        }
        if (marker == 0xDA)
            return byte() >= colours ||
                   (pixels <= MostPixelsReadWhole && file.seek(end) && scansIn(file.readAll()) < MostScans);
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
    const QByteArray head = file->peek(4);
    const bool isBearable = head == "\x89PNG"                   ? isBearablePng(*file)
                            : head == QByteArray("\0\0\1\0", 4) ? isBearableIcon(*file)
                                                                : isBearableJpeg(*file);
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
