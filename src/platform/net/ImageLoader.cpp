#include "platform/net/ImageLoader.h"

#include <openssl/evp.h>

#include <algorithm>
#include <list>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>
#include <vector>

#include "platform/controls/UIImageView.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/graphics/ShownImage.h"
#include "platform/media/PictureFile.h"
#include "platform/net/HttpQueue.h"

namespace {

constexpr std::string_view directPrefix = "directurl:";
constexpr int64_t memoryLimit = 64 << 20;  // bytes kept in memory
constexpr size_t mostInMemory = 10'000;    // pictures: the system maps some 60,000 files
constexpr double diskDays = 7;
constexpr uint64_t diskLimit = 200 << 20;  // bytes kept on the disk
constexpr int downloadsAtOnce = 4;
constexpr int mostDownloads = 8;        // with those of pages that the user has left
constexpr double timeToNextLook = 0.5;  // seconds
constexpr int decodersAtOnce = 4;

using Image = std::shared_ptr<UIImage>;

struct Waiting {
    RunLoop::Target target;
    ImageLoader::Done done;
    std::string asker;
    std::optional<std::weak_ptr<UIImageView>> view;  // when one will show it
    bool hasGone() const { return target.isGone() || (view && view->expired()); }
};

/// Who waits for a picture, as long as it is missing.
using AllWaiting = std::vector<Waiting>;

/// A picture that isn't on the disk.
struct Missing {
    std::string key;  // its address, and whose it is
    std::string address;
    bool keep;
    std::string file;  // where it will be kept; empty: in memory only
    uint64_t moment;   // when it was asked for
    const AllWaiting* all;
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
        size_ += ShownImage::memoryOf(*image);
        while ((size_ > memoryLimit || order_.size() > mostInMemory) && order_.size() > 1) {
            size_ -= ShownImage::memoryOf(*order_.back().second);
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
    std::list<std::pair<std::string, Image>> order_;
    std::unordered_map<std::string, std::list<std::pair<std::string, Image>>::iterator> entries_;
    int64_t size_ = 0;
};

struct Loader {
    Memory memory;
    HttpQueue downloads;
    NSOperationQueue decoders;
    std::map<std::string, AllWaiting> waiting;  // by key: one download serves all who ask
    std::vector<Missing> missing;               // in the order in which they were asked for
    std::set<const AllWaiting*> underWay;
    ImageLoader::Fetch fetch;
    std::map<std::string, Missing> fetched;  // by key: those that somebody else fetches
    std::function<std::string(const std::string&)> owner;
    std::function<NSHTTPCookieStorage&(const std::string&)> cookieStorage;
    Loader() {
        downloads.setMaxConcurrentOperationCount(mostDownloads);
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

std::string diskFile(const std::string& key) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(key.data(), key.size(), digest, &length, EVP_sha256(), nullptr);
    constexpr char digits[] = "0123456789abcdef";
    std::string name;
    for (unsigned i = 0; i < length; ++i) name += {digits[digest[i] >> 4], digits[digest[i] & 15]};
    return diskFolder() + "/" + name;
}

void deliver(const std::string& key, const Image& image, bool mayStillCome) {
    const auto all = std::move(loader().waiting[key]);
    loader().waiting.erase(key);
    for (const Waiting& one : all) {
        if (one.hasGone()) continue;
        if (const auto view = one.view ? one.view->lock() : nullptr) view->mayStillCome = mayStillCome;
        if (one.done) one.done(image);
    }
}

void loadMissing(const Missing& picture);

/// Pictures are read away from the main thread: a list that scrolls must not wait for them. New data is
/// written to the file, otherwise it is read from there. Half a picture is shown, and not kept.
void readPicture(const Missing& picture, const NSData& fresh) {
    loader().decoders.addOperationWithBlock([=] {
        const std::string& file = picture.file;
        const bool isWhole = !fresh || PictureFile::isWhole(fresh);
        const bool isWritten = fresh && isWhole && !file.empty() && PictureFile::isPicture(fresh) &&
                               NSFileManager::createFolder(diskFolder()) &&
                               NSFileManager::writeFile(file, fresh.view(), FileKind::Spare);
        const Image image = fresh && !isWritten ? ShownImage::ofData(fresh) : ShownImage::ofLastingFile(file);
        RunLoop::main().post([=] {
            if (!image && !fresh) return loadMissing(picture);  // what the disk held was spoilt
            if (image && picture.keep && isWhole) loader().memory.put(picture.key, image);
            deliver(picture.key, image, !image);  // a login page, perhaps
        });
    });
}

void loadNext();
void lookAgain();

void arrived(const Missing& picture, const NSData& data) {
    loader().underWay.erase(picture.all);
    if (data.length() > 0)
        readPicture(picture, data);
    else
        deliver(picture.key, nullptr, data.isNil());
    loadNext();
}

/// The same for all that a page or a frame asks for at once.
uint64_t momentNow() {
    static uint64_t moment = 0;
    static bool isOver = true;
    if (std::exchange(isOver, false)) {
        ++moment;
        RunLoop::main().post([] { isOver = true; });
    }
    return moment;
}

bool isAwaited(const AllWaiting* all) {
    return std::ranges::any_of(*all, [](const Waiting& one) {
        const auto view = one.view ? one.view->lock() : nullptr;
        return view ? view->isAwaited() : !one.hasGone();
    });
}

/// Whether the user waits for it, and when it was asked for, or looked for once more.
std::pair<bool, uint64_t> urgencyOf(const Missing& picture) {
    uint64_t last = picture.moment;
    for (const Waiting& one : *picture.all)
        if (const auto view = one.view ? one.view->lock() : nullptr) last = std::max(last, view->missedAt);
    return {isAwaited(picture.all), last};
}

/// All at once: a page that has closed may have asked for thousands.
void dropUnwanted() {
    std::erase_if(loader().missing, [](const Missing& picture) {
        const bool isUnwanted = std::ranges::all_of(*picture.all, &Waiting::hasGone);
        if (isUnwanted) loader().waiting.erase(picture.key);
        return isUnwanted;
    });
}

/// Begins to load what is missing, a few at a time, the latest first: the user has scrolled past the others,
/// or has gone on to another page. Pictures of pages that have closed meanwhile are left out; those under way
/// go on, and the page that is seen now doesn't wait for them. It leaves room for the pages after it.
void loadNext() {
    auto& underWay = loader().underWay;
    while (!loader().missing.empty()) {
        const int count = static_cast<int>(underWay.size());
        const bool isBusy = count >= downloadsAtOnce;
        const int most = std::min(downloadsAtOnce, mostDownloads - count);
        if (isBusy && std::ranges::count_if(underWay, isAwaited) >= most) break;
        const auto latest = std::ranges::max_element(loader().missing, {}, urgencyOf);
        if (isBusy && !isAwaited(latest->all)) break;
        const auto asker = std::ranges::find_if_not(*latest->all, &Waiting::hasGone);
        if (asker == latest->all->end()) {
            dropUnwanted();
            continue;
        }
        const Missing picture = std::move(*latest);
        loader().missing.erase(latest);
        const std::string& address = picture.address;
        underWay.insert(picture.all);
        if (picture.keep && !address.starts_with(directPrefix) && loader().fetch) {
            loader().fetched[picture.key] = picture;
            if (loader().fetch(address, asker->asker, picture.key)) continue;
            loader().fetched.erase(picture.key);
        }
        const std::string from = address.substr(address.starts_with(directPrefix) ? directPrefix.size() : 0);
        auto url = NSURL::URLWithString(from);
        if (!url) url = NSURL::URLWithString(NSString::addPercentEscapes(from, NSString::Utf8, {}, "%#"));
        if (!url) {
            RunLoop::main().post([picture] { arrived(picture, {}); });
            continue;
        }
        const auto request = HttpRequest::requestWithURL(*url);
        if (loader().cookieStorage) request->setCookieStorage(loader().cookieStorage(asker->asker));
        request->setCompletion(nullptr, [=](HttpRequest& answer) {
            const bool isThere = !answer.error() && answer.responseStatusCode() == 200;
            arrived(picture, isThere                   ? NSData(answer.responseBody())
                             : answer.isNothingThere() ? NSData(std::string())
                                                       : NSData());
        });
        loader().downloads.addRequest(request);
    }
    if (!loader().missing.empty()) lookAgain();
}

/// The page whose pictures are under way may be left only later.
void lookAgain() {
    static bool isComing = false;
    if (std::exchange(isComing, true)) return;
    RunLoop::main().callAfter(timeToNextLook, [] {
        isComing = false;
        loadNext();
    });
}

void loadMissing(const Missing& picture) {
    loader().missing.push_back(picture);
    // A page that is still coming may write thousands.
    const bool isBusy = loader().underWay.size() >= downloadsAtOnce;
    isBusy && !isAwaited(picture.all) ? lookAgain() : loadNext();
}

std::string keyOf(const std::string& address, const std::string& asker) {
    if (address.empty() || !loader().owner) return address;
    return loader().owner(asker) + " " + address;
}

bool isKept(const std::string& address, int options) {
    return !address.starts_with(directPrefix) || options & ImageLoaderCacheDirect;
}

Image inMemory(const std::string& address, const std::string& key, int options) {
    return isKept(address, options) ? loader().memory.get(key) : nullptr;
}

void ask(const std::string& address, const std::string& key, int options, Waiting asking) {
    const Image known = inMemory(address, key, options);
    if (known || address.empty())
        return void(RunLoop::main().callAfter(0, asking.target, [=] { asking.done(known); }));
    const bool keep = isKept(address, options);
    auto& all = loader().waiting[key];
    all.push_back(std::move(asking));
    if (all.size() > 1) return;

    const bool isOnDisk = keep && !(options & ImageLoaderCacheMemoryOnly);
    const Missing picture{key, address, keep, isOnDisk ? diskFile(key) : "", momentNow(), &all};
    if (isOnDisk && NSFileManager::fileExistsAtPath(picture.file)) return readPicture(picture, {});
    loadMissing(picture);
}

}  // namespace

void ImageLoader::load(const std::string& address, int options, RunLoop::Target target, Done done,
                       const std::string& asker) {
    ask(address, keyOf(address, asker), options, {target, std::move(done), asker, {}});
}

void ImageLoader::setImageWithURL(const std::shared_ptr<UIImageView>& view, const std::string& address,
                                  const std::shared_ptr<UIImage>& placeholder, int options, Done done,
                                  const std::string& asker) {
    // Which picture a view waits for: cells that are used again ask for another one meanwhile.
    static std::map<const UIImageView*, uint64_t> wanted;
    static uint64_t last = 0;
    const uint64_t mine = ++last;
    wanted[view.get()] = mine;
    const std::string key = keyOf(address, asker);  // to find its owner reads a file
    const Image known = inMemory(address, key, options);
    view->setImage(known ? known : placeholder);
    view->mayStillCome = false;
    const auto show = [=, weak = std::weak_ptr(view), place = view.get()](const Image& image) {
        const auto alive = weak.lock();
        const auto latest = wanted.find(place);
        const bool newest = latest != wanted.end() && latest->second == mine;
        if (newest) wanted.erase(latest);
        if (!alive) return;
        if (newest && image) alive->setImage(image);
        if (done) done(image);
    };
    ask(address, key, options, {nullptr, show, asker, view});
}

void ImageLoader::hurry(UIImageView& view) {
    view.missedAt = momentNow();
}

void ImageLoader::setFetch(Fetch fetch) {
    loader().fetch = std::move(fetch);
}

void ImageLoader::setOwner(std::function<std::string(const std::string&)> owner) {
    loader().owner = std::move(owner);
}

void ImageLoader::setCookieStorage(std::function<NSHTTPCookieStorage&(const std::string&)> storage) {
    loader().cookieStorage = std::move(storage);
}

void ImageLoader::completeImageFetch(const std::string& key, const NSData& data) {
    const auto under = loader().fetched.find(key);
    if (under == loader().fetched.end()) return;
    const Missing picture = std::move(under->second);
    loader().fetched.erase(under);
    arrived(picture, data);
}

void ImageLoader::setDiskFolder(const std::string& folder) {
    chosenFolder = folder;
}

void ImageLoader::cleanDisk() {
    const double now = NSDate::date().timeIntervalSince1970();
    std::multimap<double, std::string> byAge;
    for (const std::string& name :
         NSFileManager::contentsOfFolder(diskFolder()).value_or(std::vector<std::string>())) {
        const std::string file = diskFolder() + "/" + name;
        if (const auto changed = NSFileManager::modificationDate(file))
            byAge.emplace(now - changed->timeIntervalSince1970(), file);
    }
    uint64_t size = 0;  // of the newer ones
    for (const auto& [age, file] : byAge) {
        size += NSFileManager::fileSize(file).value_or(0);
        if (age > diskDays * 86400 || size > diskLimit) NSFileManager::removeItem(file);
    }
}

void ImageLoader::clearMemory() {
    loader().memory.clear();
}

void ImageLoader::clearDisk() {
    NSFileManager::removeItem(diskFolder());
}
