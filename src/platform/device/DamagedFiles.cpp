#include "platform/device/DamagedFiles.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <mutex>
#include <vector>

#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/loop/RunLoop.h"

namespace {

constexpr char Ending[] = ".damaged";
constexpr int MostKept = 9;  // of one file; the last gives way

std::mutex lock;
std::vector<std::string>& untold() {
    static auto* meanings = new std::vector<std::string>;
    return *meanings;
}
std::function<void(const std::string&)>& teller() {
    static auto* tell = new std::function<void(const std::string&)>;
    return *tell;
}

/// On the main thread. What was found together is told together.
void tellUser() {
    std::vector<std::string> meanings;
    {
        const std::lock_guard guard(lock);
        if (!teller()) return;
        meanings.swap(untold());
    }
    std::string text;
    for (const std::string& meaning : meanings)
        text += (text.empty() ? "" : "\n\n") + NSLocalizedString(meaning);
    if (!text.empty()) teller()(text);
}

/// Of a damaged file set aside, counted from 1.
std::string asideName(const std::string& path, int number) {
    return path + Ending + (number > 1 ? std::to_string(number) : "");
}

std::string freeName(const std::string& path) {
    int number = 1;
    while (number < MostKept && NSFileManager::fileExistsAtPath(asideName(path, number))) ++number;
    NSFileManager::removeItem(asideName(path, number));
    return asideName(path, number);
}

/// Reads a property list whose root is of the wanted kind.
PropertyList readSound(const std::string& path, const std::string& meaning, const PropertyList& fresh,
                       bool (PropertyList::*isWanted)() const) {
    const NSData bytes = NSFileManager::readFile(path);
    PropertyList read = PropertyList::parse(bytes.view());
    if ((read.*isWanted)()) return read;
    if (!bytes && !DamagedFiles::isClosed(path))
        return NSFileManager::fileExistsAtPath(path) ? fresh : PropertyList();
    if (!fresh) {
        DamagedFiles::setAside(path, meaning);
        return {};
    }
    // The damaged one stays until it is replaced: a missing file means something else.
    const std::string aside = freeName(path);
    if (NSFileManager::linkItem(path, aside) || NSFileManager::copyItem(path, aside))
        NSFileManager::writeFile(path, fresh.toXml(), FileKind::Secret);
    DamagedFiles::tell(meaning);
    return fresh;
}

}  // namespace

PropertyList DamagedFiles::readDictionary(const std::string& path, const std::string& meaning,
                                          const PropertyList& fresh) {
    return readSound(path, meaning, fresh, &PropertyList::isDictionary);
}

PropertyList DamagedFiles::readArray(const std::string& path, const std::string& meaning) {
    return readSound(path, meaning, {}, &PropertyList::isArray);
}

bool DamagedFiles::isClosed(const std::string& path) {
    return NSFileManager::isFolder(path) ||
           (access(path.c_str(), R_OK) != 0 && (errno == EACCES || errno == EIO));
}

void DamagedFiles::setAside(const std::string& path, const std::string& meaning) {
    const std::string aside = freeName(path);
    NSFileManager::moveItem(path, aside);
    for (const char* journal : {"-journal", "-wal"}) NSFileManager::moveItem(path + journal, aside + journal);
    NSFileManager::removeItem(path + "-shm");
    tell(meaning);
}

void DamagedFiles::forget(const std::string& path) {
    for (int number = 1; number <= MostKept; ++number) NSFileManager::removeItem(asideName(path, number));
}

void DamagedFiles::tell(const std::string& meaning) {
    if (meaning.empty()) return;
    {
        const std::lock_guard guard(lock);
        if (std::ranges::count(untold(), meaning)) return;
        untold().push_back(meaning);
    }
    RunLoop::main().post(tellUser);
}

void DamagedFiles::setTeller(std::function<void(const std::string& text)> tell) {
    {
        const std::lock_guard guard(lock);
        teller() = std::move(tell);
    }
    RunLoop::main().post(tellUser);
}
