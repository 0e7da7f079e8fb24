// The ground of a map: tiles from a web service. They are fetched and decoded beside the window and kept on
// the disk. Until one is there, a tile of another level stands in for it, or a plain grid.
#pragma once

#include <functional>
#include <set>
#include <string>

#include "platform/base/NSData.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/map/TileCache.h"

class CGContext;

struct TileSource {
    std::string address;      // with {z}, {x} and {y}; empty: there are no tiles
    std::string attribution;  // the line that the service wants on the map
    std::string userAgent;
    std::string cacheFolder;  // whoever names it removes old files
};

class TileLayer : public Weakable {
  public:
    static constexpr int DeepestLevel = 19;

    /// `changed` is called when a tile has come.
    TileLayer(TileSource source, std::function<void()> changed);

    const TileSource& source() const { return source_; }
    /// Also asks for the tiles that are missing. Answers whether there was any to draw.
    bool draw(CGContext& context, const MapCamera& camera);

  private:
    bool drawStandIn(CGContext& context, MapTile tile, const CGRect& frame);
    std::string addressOf(MapTile tile) const;
    void loadWanted();
    void decode(MapTile tile, const NSData& fetched);
    void fetch(MapTile tile);
    void finish(MapTile tile, const std::shared_ptr<UIImage>& picture);

    const TileSource source_;
    const std::function<void()> changed_;
    TileCache pictures_;
    std::vector<MapTile> wanted_;  // by the last drawing: what the user has panned past is never asked for
    std::set<MapTile> loading_;
    std::set<MapTile> failed_;  // are tried again after a while
    NSOperationQueue decoders_;
};
