// The pictures of the tiles that were looked at last.
#pragma once

#include <algorithm>
#include <map>
#include <memory>

#include "platform/map/MapGeometry.h"

class UIImage;

class TileCache {
  public:
    /// Null when the tile isn't here. What was put may be a null picture.
    const std::shared_ptr<UIImage>* find(MapTile tile) {
        const auto found = entries_.find(tile);
        if (found == entries_.end()) return nullptr;
        found->second.lastUse = ++uses_;
        return &found->second.picture;
    }
    void put(MapTile tile, std::shared_ptr<UIImage> picture) {
        entries_[tile] = {std::move(picture), ++uses_};
        while (entries_.size() > capacity_)
            entries_.erase(
                std::ranges::min_element(entries_, {}, [](auto& each) { return each.second.lastUse; }));
    }
    /// Makes room for a view of so many tiles, and for what lay around it or at another level a moment ago.
    void reserveFor(size_t tilesInView) { capacity_ = std::max(capacity_, 3 * tilesInView); }
    void clear() { entries_.clear(); }

  private:
    struct Entry {
        std::shared_ptr<UIImage> picture;
        uint64_t lastUse;
    };
    std::map<MapTile, Entry> entries_;
    size_t capacity_ = 32;
    uint64_t uses_ = 0;
};
