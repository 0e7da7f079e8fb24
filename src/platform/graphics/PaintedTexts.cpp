#include "platform/graphics/PaintedTexts.h"

#include <QPainter>
#include <QRegion>
#include <algorithm>
#include <cmath>

#include "platform/base/Unicode.h"
#include "platform/graphics/QtGraphics.h"

namespace {

constexpr CGFloat ShadowDistance = 2;  // points; the same text so near is its shadow

struct Record {
    PaintedText painted;
    QRegion seen;  // pixels of the screen
};

struct OpenSurface {
    const QPainter* painter;
    QPoint origin;  // on the screen
    QRegion clip;   // likewise
    bool isOpaque;
};

bool recording = false;
double screenScale = 1;
std::vector<Record> records;
std::vector<OpenSurface> surfaces;

const OpenSurface* surfaceOf(const QPainter& painter) {
    return !surfaces.empty() && surfaces.back().painter == &painter ? &surfaces.back() : nullptr;
}

QRegion reachOf(const QPainter& painter, const OpenSurface& surface) {
    if (!painter.hasClipping()) return surface.clip;
    const QRect clip = painter.transform().mapRect(painter.clipBoundingRect()).toRect();
    return surface.clip & clip.translated(surface.origin);
}

QRegion pixelsOf(const QPainter& painter, const OpenSurface& surface, const QRectF& rect) {
    return reachOf(painter, surface) & painter.transform().mapRect(rect).toRect().translated(surface.origin);
}

void erase(const QRegion& pixels) {
    for (Record& record : records) record.seen -= pixels;
    std::erase_if(records, [](const Record& record) { return record.seen.isEmpty(); });
}

bool isSame(const PaintedText& a, const PaintedText& b) {
    return a.text == b.text && std::abs(a.frame.origin.x - b.frame.origin.x) <= ShadowDistance &&
           std::abs(a.frame.origin.y - b.frame.origin.y) <= ShadowDistance;
}

}  // namespace

namespace PaintedTexts {

void startRecording() {
    recording = true;
}

bool isRecording() {
    return !surfaces.empty();
}

std::vector<PaintedText> onScreen() {
    std::vector<PaintedText> texts;
    for (const Record& record : records) texts.push_back(record.painted);
    std::ranges::stable_sort(texts, {}, [](const PaintedText& text) {
        return std::pair(text.frame.origin.y, text.frame.origin.x);
    });
    return texts;
}

Surface::Surface(const QPainter& painter, const QRect& pixels, double pixelScale) : counts_(recording) {
    if (!counts_) return;
    screenScale = pixelScale;
    const QRect screen(0, 0, painter.device()->width(), painter.device()->height());
    for (Record& record : records) record.seen &= screen;  // it may have turned
    erase(pixels);
    surfaces.push_back({&painter, {}, pixels & screen, true});
}

Surface::Surface(const QPainter& painter, const QPainter& into, const QPoint& at) {
    const OpenSurface* below = surfaceOf(into);
    counts_ = below != nullptr;
    if (!counts_) return;
    surfaces.push_back(
        {&painter, below->origin + at, reachOf(into, *below), below->isOpaque && into.opacity() >= 1});
}

Surface::~Surface() {
    if (counts_) surfaces.pop_back();
}

Pause::Pause() {
    surfaces.push_back({nullptr, {}, {}, false});
}

Pause::~Pause() {
    surfaces.pop_back();
}

void add(const QPainter& painter, std::string text, const QRectF& frame, const QRectF& ink) {
    const OpenSurface* surface = surfaceOf(painter);
    if (!surface || trimmed(text).empty()) return;
    const QRegion seen = pixelsOf(painter, *surface, ink);
    if (seen.isEmpty()) return;
    const QRectF pixels = painter.transform().mapRect(frame).translated(surface->origin);
    const PaintedText painted{std::move(text),
                              fromQt(QRectF(pixels.topLeft() / screenScale, pixels.size() / screenScale))};
    const auto known =
        std::ranges::find_if(records, [&](const Record& record) { return isSame(record.painted, painted); });
    if (known == records.end())
        records.push_back({painted, seen});
    else
        *known = {painted, known->seen + seen};
}

void cover(const QPainter& painter, const QRectF& rect) {
    const OpenSurface* surface = surfaceOf(painter);
    if (!surface || !surface->isOpaque || painter.opacity() < 1 || painter.transform().isRotating()) return;
    erase(pixelsOf(painter, *surface, rect));
}

}  // namespace PaintedTexts
