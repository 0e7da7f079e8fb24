#include "platform/graphics/UIImage.h"

#include <QBuffer>
#include <QFileInfo>
#include <QPainter>
#include <cmath>
#include <map>
#include <mutex>

#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/PictureSource.h"
#include "platform/graphics/QtGraphics.h"
#include "platform/graphics/ShownImage.h"
#include "platform/graphics/ShownPicture.h"

struct UIImage::Pixels {
    mutable QImage image;                 // of a shown picture only when somebody has asked for all of it
    std::unique_ptr<ShownPicture> shown;  // a large one that is read when it is drawn
    mutable std::once_flag isWhole;
    CGFloat scale = 1;
    UIEdgeInsets caps;
    // The picture as it was last drawn, in the pixels of the window: lists draw the same one again and again.
    mutable QImage fitted;
    mutable double fittedZoom = 0;

    bool hasCaps() const { return !(caps == UIEdgeInsets{}); }
    QSize size() const { return shown ? shown->source().size() : image.size(); }
    const QImage& whole() const {
        if (shown) std::call_once(isWhole, [this] { image = shown->source().read(size()); });
        return image;
    }

    QImage fit(QSize size, double zoom) const {
        if (shown) return shown->at(size);
        if (image.size() == size && !hasCaps()) return image;
        if (fitted.size() == size && (fittedZoom == zoom || !hasCaps())) return fitted;
        fitted = hasCaps() ? stretched(size, zoom)
                           : image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        fittedZoom = zoom;
        return fitted;
    }

    /// Corners keep their size, sides are stretched along themselves, the middle both ways.
    QImage stretched(QSize size, double zoom) const {
        QImage result(size, QImage::Format_ARGB32_Premultiplied);
        result.fill(Qt::transparent);
        QPainter painter(&result);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        const auto cuts = [&](CGFloat first, CGFloat last, int from, int to, double(&source)[4],
                              double(&target)[4]) {
            const double all = std::max((first + last) * zoom, 1e-6);
            const double shrink = std::min(1.0, to / all);  // too small for both ends
            const double s[4] = {0, first * scale, from - last * scale, static_cast<double>(from)};
            const double t[4] = {0, std::round(first * zoom * shrink), to - std::round(last * zoom * shrink),
                                 static_cast<double>(to)};
            std::copy(s, s + 4, source);
            std::copy(t, t + 4, target);
        };
        double sx[4], sy[4], tx[4], ty[4];
        cuts(caps.left, caps.right, image.width(), size.width(), sx, tx);
        cuts(caps.top, caps.bottom, image.height(), size.height(), sy, ty);
        for (int y = 0; y < 3; ++y) {
            for (int x = 0; x < 3; ++x) {
                const QRectF from(QPointF(sx[x], sy[y]), QPointF(sx[x + 1], sy[y + 1]));
                const QRectF to(QPointF(tx[x], ty[y]), QPointF(tx[x + 1], ty[y + 1]));
                if (from.width() > 0 && from.height() > 0 && to.width() > 0 && to.height() > 0) {
                    painter.drawImage(to, image, from);
                }
            }
        }
        return result;
    }
};

namespace {

/// "a.png" -> "a@2x.png"
QString doubleSizeName(const QString& path) {
    const auto dot = path.lastIndexOf('.');
    return dot <= path.lastIndexOf('/') ? path + "@2x" : path.left(dot) + "@2x" + path.mid(dot);
}

constexpr int MostIconPixels = 1 << 16;  // pictures up to this size are simply read
constexpr double MostSeenPixels = 16e6;  // of one that the user zooms into

/// The file itself, or the one for double density beside it.
std::pair<QString, CGFloat> fileAt(const std::string& path) {
    QString file = QString::fromStdString(path);
    if (!QFileInfo::exists(file)) file = doubleSizeName(file);
    return {file, QFileInfo(file).completeBaseName().endsWith("@2x") ? 2 : 1};
}

std::shared_ptr<UIImage> wholeImage(const PictureSource& source, CGFloat scale) {
    return fromQt(source.read(source.size()), scale);
}

std::shared_ptr<UIImage> shownImage(PictureSource source, CGFloat scale) {
    const QSize size = source.size();
    if (int64_t{size.width()} * size.height() <= MostIconPixels) return wholeImage(source, scale);
    auto pixels = std::make_unique<UIImage::Pixels>();
    pixels->shown = std::make_unique<ShownPicture>(std::move(source));
    pixels->scale = scale;
    return std::make_shared<UIImage>(std::move(pixels));
}

NSData encoded(const QImage& image, const char* format, int quality) {
    QByteArray bytes;
    QBuffer buffer(&bytes);
    if (!buffer.open(QIODevice::WriteOnly) || !image.save(&buffer, format, quality)) return {};
    return NSData(bytes.toStdString());
}

}  // namespace

const QImage& toQt(const UIImage& image) {
    return image.pixels().whole();
}
QImage fittedToQt(const UIImage& image, QSize pixels, double zoom) {
    return image.pixels().fit(pixels, zoom);
}
QImage detailsToQt(const UIImage& image, QSizeF pixels) {
    const UIImage::Pixels& own = image.pixels();
    if (!own.shown) return own.image;
    const QSizeF all = own.size();
    const double isSeen = std::min(1.0, std::sqrt(MostSeenPixels / (all.width() * all.height())));
    // Without steps each frame of a zoom would read it anew.
    double zoom = 1;
    while (zoom / 2 * all.width() >= pixels.width() && zoom / 2 * all.height() >= pixels.height()) zoom /= 2;
    return own.shown->at((all * std::min(zoom, isSeen)).toSize().expandedTo({1, 1}));
}

std::shared_ptr<UIImage> fromQt(const QImage& image, CGFloat scale) {
    if (image.isNull()) return nullptr;
    auto pixels = std::make_unique<UIImage::Pixels>();
    pixels->image = image.convertToFormat(drawnFormat(image));
    pixels->image.setDevicePixelRatio(1);
    pixels->scale = scale;
    return std::make_shared<UIImage>(std::move(pixels));
}

UIImage::UIImage(std::unique_ptr<Pixels> pixels) : pixels_(std::move(pixels)) {}
UIImage::~UIImage() = default;

std::shared_ptr<UIImage> UIImage::imageNamed(const std::string& name) {
    const NSBundle& bundle = NSBundle::mainBundle();
    const auto slash = name.rfind('/');
    const bool hasType = name.find('.', slash == name.npos ? 0 : slash) != name.npos;
    const QString file = QString::fromStdString(hasType ? name : name + ".png");
    auto path = bundle.pathForResource(doubleSizeName(file).toStdString());
    if (!path) path = bundle.pathForResource(file.toStdString());
    if (!path) return nullptr;
    static std::map<std::string, std::weak_ptr<UIImage>> shown;  // by path
    std::weak_ptr<UIImage>& known = shown[*path];
    auto image = known.lock();
    if (!image) known = image = imageWithContentsOfFile(*path);
    return image;
}

std::shared_ptr<UIImage> UIImage::imageWithContentsOfFile(const std::string& path) {
    const auto [file, scale] = fileAt(path);
    return wholeImage(PictureSource(file.toStdString()), scale);
}

std::shared_ptr<UIImage> UIImage::imageWithData(const NSData& data) {
    return data ? wholeImage(PictureSource(data), 1) : nullptr;
}

std::shared_ptr<UIImage> ShownImage::ofFile(const std::string& path, bool holdsBytes) {
    const auto [file, scale] = fileAt(path);
    const std::string name = file.toStdString();
    return shownImage(holdsBytes ? PictureSource(NSFileManager::readFile(name)) : PictureSource(name), scale);
}

std::shared_ptr<UIImage> ShownImage::ofLastingFile(const std::string& path) {
    return shownImage(PictureSource::ofLastingFile(path), 1);
}

std::shared_ptr<UIImage> ShownImage::ofData(const NSData& data) {
    return data ? shownImage(PictureSource(data), 1) : nullptr;
}

int64_t ShownImage::memoryOf(const UIImage& image) {
    const UIImage::Pixels& pixels = image.pixels();
    return pixels.shown ? pixels.shown->source().memory() : pixels.image.sizeInBytes();
}

std::shared_ptr<UIImage> UIImage::imageWithPixels(const uint32_t* argb, int width, int height) {
    if (!argb || width <= 0 || height <= 0) return nullptr;
    return fromQt(
        QImage(reinterpret_cast<const uchar*>(argb), width, height, width * 4, QImage::Format_ARGB32));
}

std::shared_ptr<UIImage> UIImage::imageWithColor(const UIColor& color, CGSize size) {
    QImage image(std::max(1, static_cast<int>(size.width)), std::max(1, static_cast<int>(size.height)),
                 QImage::Format_ARGB32_Premultiplied);
    image.fill(toQt(color));
    return fromQt(image);
}

CGSize UIImage::size() const {
    return {pixelWidth() / pixels_->scale, pixelHeight() / pixels_->scale};
}
CGFloat UIImage::scale() const {
    return pixels_->scale;
}
int UIImage::pixelWidth() const {
    return pixels_->size().width();
}
int UIImage::pixelHeight() const {
    return pixels_->size().height();
}
UIEdgeInsets UIImage::capInsets() const {
    return pixels_->caps;
}

uint32_t UIImage::pixelAt(int x, int y) const {
    const QImage& image = pixels_->whole();
    return image.valid(x, y) ? qUnpremultiply(image.pixel(x, y)) : 0;
}

void UIImage::drawInRect(CGContext& context, const CGRect& rect, CGFloat alpha) const {
    context.drawImage(*this, rect, alpha);
}

void UIImage::drawAtPoint(CGContext& context, CGPoint point, CGFloat alpha) const {
    drawInRect(context, {point, size()}, alpha);
}

std::shared_ptr<UIImage> UIImage::imageByScalingToSize(CGSize size, CGFloat scale) const {
    const QSize pixels(qRound(size.width * scale), qRound(size.height * scale));
    return pixels.isEmpty() ? nullptr : fromQt(pixels_->fit(pixels, scale), scale);
}

std::shared_ptr<UIImage> UIImage::resizableImageWithCapInsets(const UIEdgeInsets& insets) const {
    auto pixels = std::make_unique<Pixels>();
    pixels->image = pixels_->whole();
    pixels->scale = pixels_->scale;
    pixels->caps = insets;
    return std::make_shared<UIImage>(std::move(pixels));
}

NSData UIImage::pngData() const {
    return encoded(pixels_->whole(), "PNG", -1);
}

NSData UIImage::jpegData(CGFloat quality) const {
    QImage opaque(pixels_->whole().size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(0, 0, pixels_->image);
    // The lowest quality is still a picture to look at.
    return encoded(opaque, "JPEG", static_cast<int>(std::lround(25 + 75 * std::clamp(quality, 0.0, 1.0))));
}
