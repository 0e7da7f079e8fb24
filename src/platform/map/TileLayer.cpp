#include "platform/map/TileLayer.h"

#include <cmath>

#include "platform/device/NSFileManager.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/PictureFile.h"
#include "platform/net/HttpRequest.h"

namespace {

constexpr size_t LoadsAtOnce = 4;
constexpr int FurthestStandIn = 5;  // levels
constexpr double RetryAfter = 30;   // seconds
constexpr int GridStep = 32;
constexpr uint32_t GridGround = 0xffeef1f5;
constexpr uint32_t GridLine = 0xffdde3ea;

void drawGrid(CGContext& context, const CGRect& frame) {
    context.setFillColor(UIColor::colorWithARGB(GridLine));
    for (int at = 0; at < MapTile::Side; at += GridStep) {
        const double share = double(at) / MapTile::Side;
        context.fillRect(
            {frame.origin.x + std::round(share * frame.size.width), frame.origin.y, 1, frame.size.height});
        context.fillRect(
            {frame.origin.x, frame.origin.y + std::round(share * frame.size.height), frame.size.width, 1});
    }
}

void drawWhole(CGContext& context, const UIImage& picture, const CGRect& frame) {
    // drawImage keeps a copy of the size that it is asked for, which pays only for a size that stays.
    if (frame.size.width == MapTile::Side) return context.drawImage(picture, frame);
    context.drawImagePart(picture, {{}, picture.size()}, frame);
}

}  // namespace

TileLayer::TileLayer(TileSource source, std::function<void()> changed)
    : source_(std::move(source)), changed_(std::move(changed)) {
    decoders_.setMaxConcurrentOperationCount(LoadsAtOnce);
}

// ---- Drawing

bool TileLayer::draw(CGContext& context, const MapCamera& camera) {
    context.setFillColor(UIColor::colorWithARGB(GridGround));
    context.fillRect({{}, camera.size});
    const auto tiles = camera.tilesOf(std::min<int>(std::lround(camera.zoom), DeepestLevel));
    pictures_.reserveFor(tiles.size());
    wanted_.clear();
    bool hasDrawn = false;
    for (const auto& [tile, frame] : tiles) {
        if (const auto* picture = pictures_.find(tile)) {
            drawWhole(context, **picture, frame);
            hasDrawn = true;
        } else {
            wanted_.push_back(tile);
            hasDrawn |= drawStandIn(context, tile, frame);
        }
    }
    loadWanted();
    return hasDrawn;
}

bool TileLayer::drawStandIn(CGContext& context, MapTile tile, const CGRect& frame) {
    for (int up = 1; up <= std::min(FurthestStandIn, tile.zoom); ++up) {
        const auto* larger = pictures_.find({tile.zoom - up, tile.x >> up, tile.y >> up});
        if (!larger) continue;
        const int parts = 1 << up;
        const double side = (*larger)->size().width / parts;
        context.drawImagePart(**larger, {tile.x % parts * side, tile.y % parts * side, side, side}, frame);
        return true;
    }
    drawGrid(context, frame);
    bool hasDrawn = false;
    const CGSize half{frame.size.width / 2, frame.size.height / 2};
    for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const auto* smaller = pictures_.find({tile.zoom + 1, 2 * tile.x + x, 2 * tile.y + y});
        if (!smaller) continue;
        drawWhole(context, **smaller, CGRect(frame.origin, half).offset(x * half.width, y * half.height));
        hasDrawn = true;
    }
    return hasDrawn;
}

// ---- Loading

std::string TileLayer::addressOf(MapTile tile) const {
    std::string address = source_.address;
    for (const auto& [name, number] : {std::pair{"{z}", tile.zoom}, {"{x}", tile.x}, {"{y}", tile.y}})
        if (const size_t at = address.find(name); at != std::string::npos)
            address.replace(at, 3, std::to_string(number));
    return address;
}

void TileLayer::loadWanted() {
    if (source_.address.empty()) return;
    for (const MapTile& tile : wanted_)
        if (loading_.size() < LoadsAtOnce && !failed_.contains(tile) && loading_.insert(tile).second)
            decode(tile, {});
}

/// What was fetched goes to the disk; without it the disk is asked.
void TileLayer::decode(MapTile tile, const NSData& fetched) {
    const std::string folder = source_.cacheFolder;
    const std::string file = folder + "/tile-" + std::to_string(std::hash<std::string>()(addressOf(tile)));
    decoders_.addOperationWithBlock([=, layer = WeakRef<TileLayer>(this)] {
        const auto picture = UIImage::imageWithData(fetched ? fetched : NSFileManager::readFile(file));
        if (picture && fetched && PictureFile::isWhole(fetched) && NSFileManager::createFolder(folder))
            NSFileManager::writeFile(file, fetched.view(), FileKind::Spare);
        RunLoop::main().post([=] {
            if (layer) picture || fetched ? layer->finish(tile, picture) : layer->fetch(tile);
        });
    });
}

void TileLayer::fetch(MapTile tile) {
    const auto url = NSURL::URLWithString(addressOf(tile));
    if (!url) return finish(tile, nullptr);
    const auto request = HttpRequest::requestWithURL(*url);
    request->addRequestHeader("User-Agent", source_.userAgent);
    request->setUseCookies(false);
    request->setCompletion(this, [this, tile](HttpRequest& answer) {
        if (answer.error() || answer.responseStatusCode() != 200) return finish(tile, nullptr);
        decode(tile, NSData(answer.responseBody()));
    });
    request->startAsynchronous();
}

void TileLayer::finish(MapTile tile, const std::shared_ptr<UIImage>& picture) {
    loading_.erase(tile);
    std::erase(wanted_, tile);
    if (picture) {
        pictures_.put(tile, picture);
        changed_();
    } else {
        failed_.insert(tile);
        RunLoop::main().callAfter(RetryAfter, this, [this, tile] {
            failed_.erase(tile);
            changed_();
        });
    }
    loadWanted();
}
