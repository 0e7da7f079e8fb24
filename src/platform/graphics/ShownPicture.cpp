#include "platform/graphics/ShownPicture.h"

#include <algorithm>
#include <numeric>
#include <set>

#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/ViewPainter.h"

namespace {

constexpr int64_t MostPixelsAtOnce = 750'000;  // read in a few milliseconds
constexpr int64_t MostMemory = 32 << 20;
constexpr double SecondsInSight = 0.5;  // what has been drawn just now is on the screen

/// All that keep something.
std::set<ShownPicture*>& keepers() {
    static auto* const all = new std::set<ShownPicture*>;  // never ends: pictures may go after it
    return *all;
}

int64_t pixelsOf(QSize size) {
    return int64_t{size.width()} * size.height();
}

}  // namespace

ShownPicture::~ShownPicture() {
    if (reading_) reading_->cancel();
    keepers().erase(this);
}

int64_t ShownPicture::memory() const {
    return std::accumulate(sizes_.begin(), sizes_.end(), int64_t{0},
                           [](int64_t sum, const Size& one) { return sum + one.image.sizeInBytes(); });
}

QImage ShownPicture::at(QSize size) {
    const auto known = std::ranges::find(sizes_, size, &Size::size);
    if (known != sizes_.end()) {
        std::rotate(known, known + 1, sizes_.end());  // used last
        sizes_.back().lastUse = RunLoop::machineTime();
        return sizes_.back().image;
    }
    if (!sizes_.empty() && source_.isReplaced()) return keep(size, {});
    UIView* const view = ViewPainter::viewOnScreen();
    const bool isSmall = pixelsOf(source_.size()) <= MostPixelsAtOnce;
    const bool isForAMoment = ViewPainter::isTakingPicture() && !ViewPainter::isKeepingPictures();
    if (isSmall || (!view && (!reading_ || !isForAMoment))) return keep(size, source_.read(size));
    if (!view)
        return sizes_.empty() ? QImage() : sizes_.back().image;  // of a page that is left before it has come

    waiting_.push_back(view->weak_from_this());
    if (!reading_) {
        reading_ = source_.readLater(size, [this, size](const QImage& image) {
            reading_ = nullptr;
            keep(size, image);
            for (const auto& waiting : std::exchange(waiting_, {}))
                if (const std::shared_ptr<UIView> shower = waiting.lock()) shower->setNeedsDisplay();
        });
    }
    return sizes_.empty() ? QImage() : sizes_.back().image;
}

const QImage& ShownPicture::keep(QSize size, QImage image) {
    if (image.isNull() && !sizes_.empty()) image = sizes_.back().image;  // its file has gone, or is another
    keepers().insert(this);
    sizes_.push_back({size, image, RunLoop::machineTime()});
    makeRoom();
    return sizes_.back().image;
}

void ShownPicture::makeRoom() {
    int64_t memory = 0;
    for (const ShownPicture* picture : keepers()) memory += picture->memory();
    const double now = RunLoop::machineTime();
    while (memory > MostMemory) {
        std::vector<Size>* oldest = nullptr;
        for (ShownPicture* picture : keepers())
            if (!picture->sizes_.empty() &&
                (!oldest || picture->sizes_.front().lastUse < oldest->front().lastUse))
                oldest = &picture->sizes_;
        if (!oldest || now - oldest->front().lastUse < SecondsInSight) return;
        memory -= oldest->front().image.sizeInBytes();
        oldest->erase(oldest->begin());
    }
}
