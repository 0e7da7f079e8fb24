#include "conn/PartialDownload.h"

#include <cstdio>

#include "os/net/Address.h"
#include "platform/device/NSFileManager.h"
#include "platform/net/HttpRequest.h"

namespace {

/// A weak tag doesn't vouch for every byte, so servers don't continue by it.
std::string versionOf(const HttpRequest& answer) {
    const std::string tag = answer.responseHeader("ETag");
    return tag.empty() || tag.starts_with("W/") ? answer.responseHeader("Last-Modified") : tag;
}

}  // namespace

long PartialDownload::size() const {
    return long(NSFileManager::fileSize(path_).value_or(0));
}

std::string PartialDownload::version() const {
    const std::string text(NSFileManager::readFile(path_ + VersionEnding).view());
    return isHeaderText(text) ? text : std::string();
}

bool PartialDownload::hasChanged(const HttpRequest& answer) const {
    const std::string before = version(), now = versionOf(answer);
    return !before.empty() && !now.empty() && before != now;
}

PartialDownload::Fit PartialDownload::fitOf(const HttpRequest& answer, long wholeSize) const {
    const long length = long(answer.contentLength());
    const bool addsUp = length > 0 && size() + length == wholeSize;
    const std::string range = answer.responseHeader("Content-Range");
    // Older servers send the rest with a plain 200.
    if (answer.responseStatusCode() != 206 && range.empty())
        return addsUp && !hasChanged(answer) ? Rest : Whole;

    long from = size(), to = 0, announced = wholeSize;
    sscanf(range.c_str(), "bytes %18ld-%18ld/%18ld", &from, &to, &announced);
    const bool hasOtherSize = wholeSize > 0 && (announced != wholeSize || (length > 0 && !addsUp));
    return from != size() || hasOtherSize || hasChanged(answer) ? Outdated : Rest;
}

void PartialDownload::begin(const HttpRequest& answer) const {
    remove();
    NSFileManager::createFolder(path_.substr(0, path_.rfind('/')));
    if (const std::string now = versionOf(answer); !now.empty())
        NSFileManager::writeFile(path_ + VersionEnding, now);
    NSFileManager::appendToFile(path_, "");
}

void PartialDownload::finish() const {
    NSFileManager::removeItem(path_ + VersionEnding);
}

void PartialDownload::remove() const {
    NSFileManager::removeItem(path_);
    finish();
}
