#include "platform/graphics/PictureSource.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QtEndian>
#include <cmath>
#include <limits>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr int Readers = 3;
constexpr int64_t MostPixelsReadWhole = 1 << 26;
constexpr double MostTransparentPixels = 1 << 24;
constexpr int FinerThanSeen = 8;  // so many times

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

/// Nobody sees the texts of a PNG, but a reader unpacks them all.
QByteArray plainPng(QByteArrayView file) {
    constexpr qsizetype Signature = 8, Frame = 12;  // around each part: its length, kind and checksum
    QByteArray plain = file.first(std::min(Signature, file.size())).toByteArray();
    plain.reserve(file.size());
    for (qsizetype at = Signature, next; at + Frame <= file.size(); at = next) {
        next = std::min<qsizetype>(at + Frame + qFromBigEndian<quint32>(file.data() + at), file.size());
        if (file.sliced(at + 6, 2) != "Xt") plain += file.sliced(at, next - at);  // tEXt, zTXt, iTXt
    }
    return plain;
}

/// For each note a reader goes through all notes before it, and for each scan through the whole picture, also
/// when they are empty.
QByteArray plainJpeg(QByteArrayView file) {
    constexpr int MostNotes = 1000;  // a colour profile takes up to 255
    constexpr int MostScans = 30;    // programs write some ten
    constexpr uchar Scan = 0xDA, End = 0xD9, Comment = 0xFE, Fill = 0xFF;
    const auto kindAt = [&file](qsizetype at) { return at + 1 < file.size() ? uchar(file[at + 1]) : End; };
    const auto standsAlone = [](uchar kind) { return kind <= 0x01 || (kind >= 0xD0 && kind <= 0xD8); };
    QByteArray plain;
    plain.reserve(file.size() + 2);
    int notes = 0, scans = 0;
    for (qsizetype at = 0, next; kindAt(at) != End; at = next) {
        const uchar kind = kindAt(at);
        next = at + 1;
        if (kind == Fill) continue;
        if (!standsAlone(kind) && at + 4 <= file.size())
            next += qFromBigEndian<quint16>(file.data() + at + 2);
        do next = file.indexOf('\xFF', next + 1);
        while (next >= 0 && standsAlone(kindAt(next)));
        if (next < 0) next = file.size();
        if (kind == Scan && ++scans > MostScans) break;
        const bool isNote = kind == Comment || (kind >= 0xE0 && kind <= 0xEF);
        if (!isNote || ++notes <= MostNotes) plain += file.sliced(at, next - at);
    }
    return plain + "\xFF\xD9";  // a film may have followed
}

/// What a reader is to see of a file: the picture alone, without what would take it minutes or all memory.
QByteArray plainPicture(const QByteArray& file) {
    if (file.startsWith("\x89PNG")) return plainPng(file);
    if (file.startsWith("\xFF\xD8")) return plainJpeg(file);
    const bool isIcon = file.startsWith({"\0\0\1\0", 4}) || file.startsWith({"\0\0\2\0", 4});
    if (!isIcon || file.size() < 22) return file;
    const QByteArray first = file.mid(qFromLittleEndian<quint32>(file.data() + 18));
    return first.isEmpty() || first.startsWith("\x89PNG") ? plainPicture(first) : file;
}

/// Formats that come with others. The first two have no mark of their own, so that any file may look like
/// them.
bool isUnused(const QByteArray& kind) {
    return kind == "tga" || kind == "wbmp" || kind == "mng" || kind == "icns";
}

/// A JPEG with all its colours in one scan is read line by line. Others get finer and finer, or come colour
/// by colour, and are held whole.
bool hasOneScan(const QByteArray& head, int colours) {
    const QByteArray scan = head.mid(head.lastIndexOf("\xFF\xDA"));
    return scan.size() > 6 + 2 * colours && scan[4] == colours && scan[6 + 2 * colours] == 63;
}

NSOperationQueue& newQueue(int width) {
    auto* const queue = new NSOperationQueue;  // never ends: the run loop may go first
    queue->setMaxConcurrentOperationCount(width);
    return *queue;
}

}  // namespace

PictureSource::PictureSource(std::string path)
    : path_(std::move(path)), fileState_(NSFileManager::stateOf(path_)) {
    measure();
}
PictureSource::PictureSource(NSData bytes) : bytes_(std::move(bytes)), held_(bytes_.view()) {
    measure();
}

PictureSource PictureSource::ofLastingFile(const std::string& path) {
    const auto file = std::make_shared<QFile>(QString::fromStdString(path));
    const uchar* const bytes = file->open(QIODevice::ReadOnly) ? file->map(0, file->size()) : nullptr;
    if (!bytes) return PictureSource(path);
    PictureSource source;
    source.held_ = {reinterpret_cast<const char*>(bytes), size_t(file->size())};
    source.lasting_ = file;
    file->close();  // what is mapped stays so, and there may be thousands
    source.measure();
    return source;
}

void PictureSource::withReader(qint64 mostBytes, const std::function<void(QImageReader&)>& use) const {
    QFile file(QString::fromStdString(path_));
    if (!held_.data() && !file.open(QIODevice::ReadOnly)) return;
    QByteArray bytes = plainPicture(
        held_.data() ? QByteArray::fromRawData(held_.data(), std::min<qint64>(mostBytes, held_.size()))
                     : file.read(std::min(mostBytes, file.size())));
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);  // photos say how the camera was held
    if (!isUnused(reader.format())) use(reader);
}

void PictureSource::measure() {
    constexpr qint64 Whole = std::numeric_limits<qint64>::max();
    QByteArray kind;
    for (const qint64 head : {qint64(1 << 18), qint64(1 << 24), Whole}) {
        if (head == Whole && kind != "tiff") return;  // only that may tell its size behind all pixels
        withReader(head, [&](QImageReader& reader) {
            kind = reader.format();
            size_ = kind == "ico" ? reader.read().size() : reader.size();  // an icon's list may have no size
            size_.setHeight(std::abs(size_.height()));  // below 0 for a bitmap from top to bottom
            if (kind == "gif") {                        // it tells the size of the first frame
                reader.device()->seek(6);
                const QByteArray canvas = reader.device()->read(4);
                size_ = size_.expandedTo({qFromLittleEndian<quint16>(canvas.data()),
                                          qFromLittleEndian<quint16>(canvas.data() + 2)});
            }
            isStoredLying_ =
                !size_.isEmpty() && reader.transformation() & QImageIOHandler::TransformationRotate90;
            if (isStoredLying_) size_.transpose();
            if (pixels() <= MostPixelsReadWhole) return;
            const int colours = reader.imageFormat() == QImage::Format_Grayscale8 ? 1 : 3;
            reader.device()->seek(0);
            isHeldWhole_ = kind != "jpeg" || !hasOneScan(reader.device()->readAll(), colours);
        });
        if (!size_.isEmpty()) return;
    }
}

bool PictureSource::isReplaced() const {
    return NSFileManager::stateOf(path_) != fileState_;
}

QImage PictureSource::read(QSize size) const {
    QImage image;
    if (size_.isEmpty() || size.isEmpty()) return image;
    withReader(std::numeric_limits<qint64>::max(), [&](QImageReader& reader) {
        QSize held = size;
        const QImage::Format format = reader.imageFormat();
        // The reader would leave a picture of two colours with these two, as a pattern of dots. Made smaller
        // here it takes 32 times its memory, but so does a reader that can't do it line by line.
        const bool readsWhole = !reader.supportsOption(QImageIOHandler::ScaledSize);
        if (format == QImage::Format_Mono && (readsWhole || pixels() <= MostPixelsReadWhole)) held = size_;
        // And it would mix the colour of what is transparent, often black, into the edges of the rest: that
        // may happen in dots too fine to be seen.
        if (format == QImage::Format_ARGB32) {
            const QSize most = size_ * std::min(1.0, std::sqrt(MostTransparentPixels / pixels()));
            held = (size * FinerThanSeen).boundedTo(most).expandedTo(size);
        }
        if (held != size_) reader.setScaledSize(isStoredLying_ ? held.transposed() : held);
        image = reader.read();
    });
    if (image.isNull()) return image;
    image.convertTo(drawnFormat(image));
    return image.size() == size ? image : image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

std::shared_ptr<NSOperation> PictureSource::readLater(QSize size,
                                                      std::function<void(const QImage&)> answer) const {
    const auto reading = std::make_shared<Reading>(*this, size, std::move(answer));
    static NSOperationQueue& readers = newQueue(Readers);
    static NSOperationQueue& hugeOnes = newQueue(1);  // each may take half a gigabyte
    (isHeldWhole_ ? hugeOnes : readers).addOperation(reading);
    return reading;
}
