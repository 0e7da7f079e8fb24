#include "platform/media/PictureFile.h"

#include <QtEndian>
#include <algorithm>

#include "platform/base/Ascii.h"
#include "platform/graphics/PictureSource.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/views/Display.h"

using PictureFile::Fit;

namespace {

CGFloat zoomInto(CGSize box, CGSize picture, Fit fit) {
    const CGFloat across = box.width / picture.width, down = box.height / picture.height;
    return fit == Fit::Cover ? std::max(across, down) : std::min(across, down);
}

struct Reduced {
    QSize size;  // in pixels; empty when there is nothing to read
    CGFloat scale = 1;
};

Reduced reducedFor(QSize stored, CGSize box, Fit fit, CGFloat pixelsOfPoint) {
    if (stored.isEmpty() || box.width <= 0 || box.height <= 0) return {};
    const CGFloat points =
        std::min(1.0, zoomInto(box, {CGFloat(stored.width()), CGFloat(stored.height())}, fit));
    const CGFloat pixels = std::min(1.0, points * pixelsOfPoint);
    return {(stored * pixels).expandedTo({1, 1}), pixels / points};
}

}  // namespace

std::shared_ptr<UIImage> PictureFile::read(const std::string& path, CGSize box, Fit fit,
                                           CGFloat pixelsOfPoint) {
    const PictureSource source(path);
    const Reduced to = reducedFor(source.size(), box, fit, pixelsOfPoint);
    return to.size.isEmpty() ? nullptr : fromQt(source.read(to.size), to.scale);
}

std::shared_ptr<NSOperation> PictureFile::readLater(
    const std::string& path, CGSize box, Fit fit, CGFloat pixelsOfPoint,
    std::function<void(const std::shared_ptr<UIImage>&)> answer) {
    const PictureSource source(path);
    const Reduced to = reducedFor(source.size(), box, fit, pixelsOfPoint);
    return source.readLater(to.size, [=](const QImage& image) { answer(fromQt(image, to.scale)); });
}

bool PictureFile::isPictureName(const std::filesystem::path& file) {
    std::string extension = file.extension();
    std::ranges::transform(extension, extension.begin(), toLower);
    constexpr std::string_view known[] = {".jpg", ".jpeg", ".png", ".gif", ".bmp", ".tif", ".tiff", ".webp"};
    return std::ranges::find(known, extension) != std::end(known);
}

bool PictureFile::isPicture(const NSData& data) {
    return data && !PictureSource(data).size().isEmpty();
}

bool PictureFile::isWhole(const NSData& data) {
    const std::string_view bytes = data.view();
    if (bytes.starts_with("\x89PNG")) return bytes.rfind("IEND") != std::string_view::npos;
    if (bytes.size() > 12 && bytes.starts_with("RIFF") && bytes.substr(8, 4) == "WEBP")
        return qFromLittleEndian<quint32>(bytes.data() + 4) <= bytes.size() - 8;
    if (!bytes.starts_with("\xFF\xD8")) return true;
    // A photo may hold a small one in its head, with an end of its own, and other things behind its end.
    const size_t end = bytes.rfind("\xFF\xD9");
    return end != std::string_view::npos && end > bytes.size() / 2;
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
