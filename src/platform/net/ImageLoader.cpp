#include "platform/net/ImageLoader.h"

#include <openssl/evp.h>

#include <list>
#include <map>
#include <unordered_map>
#include <vector>

#include "platform/controls/UIImageView.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/HttpQueue.h"

namespace {

constexpr std::string_view directPrefix = "directurl:";
constexpr int64_t memoryLimit = 64 << 20;  // bytes of pixels kept in memory
constexpr double diskDays = 7;
constexpr int downloadsAtOnce = 4;
constexpr int decodersAtOnce = 4;
constexpr double longestFetch = 60;

using Image = std::shared_ptr<UIImage>;

/// A picture that somebody else fetches.
struct Fetch {
    std::string file;        // where it will be kept; empty: in memory only
    RunLoop::CallId giveUp;  // a fetch may be dropped without a word, with all other requests
};

struct Waiting {
    RunLoop::Target target;
    ImageLoader::Done done;
    std::string asker;
};

/// Pictures in memory, the least used one going first.
class Memory {
  public:
    Image get(const std::string& address) {
        const auto found = entries_.find(address);
        if (found == entries_.end()) return nullptr;
        order_.splice(order_.begin(), order_, found->second);  // to the front: used last
        return order_.front().second;
    }
    void put(const std::string& address, const Image& image) {
        if (entries_.count(address)) return;
        order_.emplace_front(address, image);
        entries_[address] = order_.begin();
        size_ += sizeOf(image);
        while (size_ > memoryLimit && order_.size() > 1) {
            size_ -= sizeOf(order_.back().second);
            entries_.erase(order_.back().first);
            order_.pop_back();
        }
    }
    void clear() {
        order_.clear();
        entries_.clear();
        size_ = 0;
    }

  private:
    static int64_t sizeOf(const Image& image) {
        return int64_t(image->pixelWidth()) * image->pixelHeight() * 4;
    }
    std::list<std::pair<std::string, Image>> order_;
    std::unordered_map<std::string, std::list<std::pair<std::string, Image>>::iterator> entries_;
    int64_t size_ = 0;
};

struct Loader {
    Memory memory;
    HttpQueue downloads;
    NSOperationQueue decoders;
    std::map<std::string, std::vector<Waiting>> waiting;  // by address: one download serves all who ask
    std::function<bool(const std::string&, const std::string&)> fetch;
    std::map<std::string, Fetch> fetched;  // by address
    Loader() {
        downloads.setMaxConcurrentOperationCount(downloadsAtOnce);
        decoders.setMaxConcurrentOperationCount(decodersAtOnce);
    }
};

Loader& loader() {
    static Loader* loader = new Loader;
    return *loader;
}

std::string chosenFolder;

std::string diskFolder() {
    return chosenFolder.empty() ? NSFileManager::documentsFolder() + "/.cache/images" : chosenFolder;
}

std::string diskFile(const std::string& address) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(address.data(), address.size(), digest, &length, EVP_sha256(), nullptr);
    constexpr char digits[] = "0123456789abcdef";
    std::string name;
    for (unsigned i = 0; i < length; ++i) name += {digits[digest[i] >> 4], digits[digest[i] & 15]};
    return diskFolder() + "/" + name;
}

void report(const Waiting& one, const Image& image) {
    if (!one.target.isGone() && one.done) one.done(image);
}

void deliver(const std::string& address, const Image& image) {
    const auto all = std::move(loader().waiting[address]);
    loader().waiting.erase(address);
    for (const Waiting& one : all) report(one, image);
}

void download(const std::string& address, bool keep, const std::string& file);

/// Pictures are read and decoded away from the main thread: a list that scrolls must not wait for them. New
/// data is written to the file, otherwise it is read from there.
void decode(const std::string& address, const NSData& fresh, bool keep, const std::string& file) {
    loader().decoders.addOperationWithBlock([=] {
        const Image image = UIImage::imageWithData(fresh ? fresh : NSFileManager::readFile(file));
        if (image && fresh && !file.empty()) {
            NSFileManager::createFolder(diskFolder());
            NSFileManager::writeFile(file, fresh.view(), FileKind::Spare);
        }
        RunLoop::main().post([=] {
            if (!image && !fresh) return download(address, keep, file);  // what the disk held was spoilt
            if (image && keep) loader().memory.put(address, image);
            deliver(address, image);
        });
    });
}

void download(const std::string& address, bool keep, const std::string& file) {
    if (keep && !address.starts_with(directPrefix) && loader().fetch) {
        const auto giveUp = [address] { ImageLoader::completeImageFetch(address, {}); };
        loader().fetched[address] = {file, RunLoop::main().callAfter(longestFetch, giveUp)};
        if (loader().fetch(address, loader().waiting[address].front().asker)) return;
        RunLoop::main().cancel(loader().fetched[address].giveUp);
        loader().fetched.erase(address);
    }
    const std::string from = address.substr(address.starts_with(directPrefix) ? directPrefix.size() : 0);
    auto url = NSURL::URLWithString(from);
    if (!url) url = NSURL::URLWithString(NSString::addPercentEscapes(from, NSString::Utf8, {}, "%#"));
    if (!url) return RunLoop::main().post([address] { deliver(address, nullptr); });
    const auto request = HttpRequest::requestWithURL(*url);
    request->setCompletion(nullptr, [=](HttpRequest& answer) {
        if (answer.error() || answer.responseStatusCode() != 200) return deliver(address, nullptr);
        decode(address, NSData(answer.responseBody()), keep, file);
    });
    loader().downloads.addRequest(request);
}

}  // namespace

void ImageLoader::load(const std::string& address, int options, RunLoop::Target target, Done done,
                       const std::string& asker) {
    const bool keep = !address.starts_with(directPrefix) || options & ImageLoaderCacheDirect;
    if (keep) {
        if (const Image known = loader().memory.get(address))
            return void(RunLoop::main().callAfter(0, target, [=] { done(known); }));
    }
    auto& all = loader().waiting[address];
    all.push_back({target, std::move(done), asker});
    if (all.size() > 1) return;

    const std::string file = !keep || options & ImageLoaderCacheMemoryOnly ? "" : diskFile(address);
    if (!file.empty() && NSFileManager::fileExistsAtPath(file)) return decode(address, {}, true, file);
    download(address, keep, file);
}

void ImageLoader::setImageWithURL(const std::shared_ptr<UIImageView>& view, const std::string& address,
                                  const std::shared_ptr<UIImage>& placeholder, int options, Done done,
                                  const std::string& asker) {
    // Which picture a view waits for: cells that are used again ask for another one meanwhile.
    static std::map<const UIImageView*, uint64_t> wanted;
    static uint64_t last = 0;
    const uint64_t mine = ++last;
    wanted[view.get()] = mine;
    view->setImage(placeholder);
    const auto show = [=, weak = std::weak_ptr(view), key = view.get()](const Image& image) {
        const auto alive = weak.lock();
        const auto latest = wanted.find(key);
        const bool newest = latest != wanted.end() && latest->second == mine;
        if (newest) wanted.erase(latest);
        if (!alive) return;
        if (newest && image) alive->setImage(image);
        if (done) done(image);
    };
    load(address, options, nullptr, show, asker);
}

void ImageLoader::setFetch(std::function<bool(const std::string&, const std::string&)> fetch) {
    loader().fetch = std::move(fetch);
}

void ImageLoader::completeImageFetch(const std::string& address, const NSData& data) {
    const auto under = loader().fetched.find(address);
    if (under == loader().fetched.end()) return;
    const std::string file = under->second.file;
    RunLoop::main().cancel(under->second.giveUp);
    loader().fetched.erase(under);
    if (data.length() == 0) return deliver(address, nullptr);
    decode(address, data, true, file);
}

void ImageLoader::setDiskFolder(const std::string& folder) {
    chosenFolder = folder;
}

void ImageLoader::cleanDisk() {
    const double now = NSDate::date().timeIntervalSince1970();
    for (const std::string& name :
         NSFileManager::contentsOfFolder(diskFolder()).value_or(std::vector<std::string>())) {
        const std::string file = diskFolder() + "/" + name;
        const auto changed = NSFileManager::modificationDate(file);
        if (changed && now - changed->timeIntervalSince1970() > diskDays * 86400)
            NSFileManager::removeItem(file);
    }
}

void ImageLoader::clearMemory() {
    loader().memory.clear();
}

void ImageLoader::clearDisk() {
    NSFileManager::removeItem(diskFolder());
}
