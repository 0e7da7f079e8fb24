// Pictures from the network, kept in memory and on disk so that a list scrolls without loading them again.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/base/NSData.h"
#include "platform/loop/RunLoop.h"

class NSHTTPCookieStorage;
class UIImage;
class UIImageView;

enum ImageLoaderOption {
    ImageLoaderDefault = 0,
    ImageLoaderCacheMemoryOnly = 4,
    ImageLoaderCacheDirect = 8  // keeps pictures of "directurl:" as it keeps others
};

namespace ImageLoader {

/// Called exactly once on the main thread, with none when the picture can't be had; dropped with its target.
using Done = std::function<void(const std::shared_ptr<UIImage>& image)>;

/// Addresses that begin with "directurl:" are always loaded by a plain download, and usually not kept.
/// "asker" names the app that asks.
void load(const std::string& address, int options, RunLoop::Target target, Done done,
          const std::string& asker = {});

/// Shows the placeholder, then the picture; one in memory at once. A newer call for the same view wins over
/// an older one.
void setImageWithURL(const std::shared_ptr<UIImageView>& view, const std::string& address,
                     const std::shared_ptr<UIImage>& placeholder = nullptr, int options = ImageLoaderDefault,
                     Done done = {}, const std::string& asker = {});

/// The user looks at the place of the view's picture, which may still be missing: it loads before others.
void hurry(UIImageView& view);

/// Another way to a picture's bytes than a plain download: begins to fetch them and answers true, or false
/// when it can't. completeImageFetch then ends it once, by its key.
using Fetch =
    std::function<bool(const std::string& address, const std::string& asker, const std::string& key)>;
void setFetch(Fetch fetch);
/// Nil: the picture can't be had now. Empty: there is none.
void completeImageFetch(const std::string& key, const NSData& data);

/// Whose the pictures are that an app asks for: what is kept for one owner isn't shown to another.
void setOwner(std::function<std::string(const std::string& asker)> owner);
/// With whose cookies it asks.
void setCookieStorage(std::function<NSHTTPCookieStorage&(const std::string& asker)> storage);

/// Pictures that are older than a week, and the oldest where there are too many.
void cleanDisk();
void clearMemory();
void clearDisk();
/// Where pictures are kept between runs; empty: a folder of the loader's own among the documents.
void setDiskFolder(const std::string& folder);

}  // namespace ImageLoader
