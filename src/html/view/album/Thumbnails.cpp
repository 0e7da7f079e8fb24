#include "html/view/album/Thumbnails.h"

#include <algorithm>

#include "html/view/preview/ServerPictures.h"
#include "os/image/ImageExt.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/ShownImage.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/media/PictureFile.h"
#include "platform/views/Display.h"

Thumbnails::~Thumbnails() {
    for (const auto& [address, entry] : entries_)
        if (entry.reading) entry.reading->cancel();
}

const Thumbnails::Entry& Thumbnails::at(const std::string& address, CGSize box) {
    Entry& entry = entries_[address];
    if (entry.box == box || entry.isRequested || (entry.hasFailed && entry.box != CGSize())) return entry;
    entry.box = box;
    if (entry.reading) entry.reading->cancel();

    if (address.starts_with("bundle:")) {
        if (const JRef<ImageExt*> own = ImageExt::LoadImageFromFile(address.c_str()))
            entry.image = own->getImage();
        entry.hasFailed = !entry.image;
    } else if (const std::string file = ServerPictures::fileOf(view_, address); !file.empty()) {
        if (!ServerPictures::isRemote(address)) entry.fileState = NSFileManager::stateOf(file);
        const auto read = [this, &entry](const std::shared_ptr<UIImage>& image) {
            entry.image = image;
            entry.hasFailed = !image;
            view_.redrawSelf();
        };
        entry.reading =
            PictureFile::readLater(file, box, PictureFile::Fit::Cover, Display::main().pixelScale(), read);
    } else if (ServerPictures::isRemote(address)) {
        // The others are asked for when one has come, if they are still in sight then.
        constexpr int MostAtOnce = 8;
        const auto isAwaited = [](const auto& each) { return each.second.isRequested; };
        if (std::ranges::count_if(entries_, isAwaited) >= MostAtOnce) {
            entry.box = {};
            return entry;
        }
        entry.isRequested = true;
        ServerPictures::request(view_, address, ServerPictures::Purpose::Plain);
    } else {
        // A script may still be fetching the file, so it is looked for each time.
        entry.image = nullptr;
        entry.hasFailed = true;
        entry.box = {};
    }
    return entry;
}

void Thumbnails::readAgain(const std::string& address) {
    if (const auto found = entries_.find(address); found != entries_.end()) found->second.box = {};
}

std::shared_ptr<UIImage> Thumbnails::known(const std::string& address) const {
    const auto found = entries_.find(address);
    return found == entries_.end() ? nullptr : found->second.image;
}

void Thumbnails::arrived(const std::string& address, const NSData& answer) {
    const auto found = entries_.find(address);
    if (found == entries_.end() || !found->second.isRequested) return;
    Entry& entry = found->second;
    entry.isRequested = false;
    if (!ServerPictures::fileOf(view_, address).empty()) {
        entry.hasFailed = false;
        entry.box = {};
    } else {  // or it would be asked for again and again
        const auto image = ShownImage::ofData(answer);
        entry.hasFailed = !image;
        entry.mayStillCome = !image && (answer.isNil() || answer.length() > 0);
        if (image) entry.image = image;
    }
    view_.redrawSelf();
}

void Thumbnails::lookAgain() {
    for (auto& [address, entry] : entries_) {
        const bool isReplaced =
            !entry.fileState.empty() && NSFileManager::stateOf(address) != entry.fileState;
        if (std::exchange(entry.mayStillCome, false) || isReplaced) entry.box = {};
    }
}

void Thumbnails::forgetRequests() {
    for (auto& [address, entry] : entries_)
        if (std::exchange(entry.isRequested, false)) entry.box = {};
}
