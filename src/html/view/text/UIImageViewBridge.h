// Loads network images for page views: each load, a failed one too, ends in an event to the view that asked,
// as long as that one is there.
#pragma once

#include "event/Module.h"
#include "os/base/String.h"
#include "platform/controls/UIImageView.h"
#include "platform/net/ImageLoader.h"

class View;

class UIImageViewBridge : public UIImageView {
  public:
    /// Options of a load, added up.
    enum Option : unsigned {
        Normal = ImageLoaderDefault,
        MemoryCacheOnly = ImageLoaderCacheMemoryOnly,
        CacheDirect = ImageLoaderCacheDirect
    };

    explicit UIImageViewBridge(const CGRect& frame = {}) : UIImageView(frame) {}

    /// Where a picture has to be fetched that an attribute of the view names; empty for any other picture.
    static std::string addressToFetch(View& view, const JRef<String*>& link);

    void setModuleview(WeakRef<Module> view) { moduleview_ = view; }
    void setImageWithURL(const std::string& url) { setImageWithURL(url, nullptr, Normal); }
    void setImageWithURL(const std::string& url, const std::shared_ptr<UIImage>& placeholder,
                         unsigned options);
    /// When its page is seen again. What has come, is under way or isn't there is left alone.
    void askAgain();
    bool isAwaited() const override;
    /// "directurl:" and an address, fetched without any cache.
    void processDirectNetImage(const std::string& source) { setImageWithURL(source); }

  private:
    WeakRef<Module> moduleview_;
    std::string url_;
    unsigned options_ = Normal;
};
using UIImageViewBridgeForCpp = UIImageViewBridge;
