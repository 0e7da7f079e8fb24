#include "platform/device/DamagedFiles.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <mutex>
#include <set>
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
    while (number < MostKept && !NSFileManager::isMissing(asideName(path, number))) ++number;
    NSFileManager::removeItem(asideName(path, number));
    return asideName(path, number);
}

/// Could be neither read nor set aside.
std::set<std::string>& heldFiles() {
    static auto* paths = new std::set<std::string>;
    return *paths;
}
void hold(const std::string& path) {
    const std::lock_guard guard(lock);
    heldFiles().insert(path);
}
void release(const std::string& path) {
    const std::lock_guard guard(lock);
    heldFiles().erase(path);
}

/// Whether a file couldn't be read for a reason of its own. A process that has run out of open files or
/// memory says nothing about it.
bool isOfFile(int fault) {
    return fault != ENOENT && fault != EMFILE && fault != ENFILE && fault != ENOMEM;
}

/// Reads a property list whose root is of the wanted kind.
PropertyList readSound(const std::string& path, const std::string& meaning, const PropertyList& fresh,
                       bool (PropertyList::*isWanted)() const) {
    const NSData bytes = NSFileManager::readFile(path);
    const int fault = bytes ? 0 : errno;
    PropertyList read = PropertyList::parse(bytes.view());
    if (bytes) release(path);  // what is written from now on goes by it
    if ((read.*isWanted)()) return read;
    if (fault == ENOENT) return {};
    if (!isOfFile(fault)) {
        hold(path);
        return fresh;
    }
    if (!fresh) {
        DamagedFiles::setAside(path, meaning);
        return {};
    }
    // The damaged one stays until it is replaced: a missing file means something else.
    const std::string aside = freeName(path);
    if (NSFileManager::linkItem(path, aside) || NSFileManager::copyItem(path, aside))
        NSFileManager::writeFile(path, fresh.toXml(), FileKind::Secret);
    else
        hold(path);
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
    const auto fails = [&path] {
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
        char first;
        const int fault = file >= 0 && read(file, &first, 1) >= 0 ? 0 : errno;
        if (file >= 0) close(file);
        return fault != 0 && isOfFile(fault);
    };
    return fails() && fails();  // a disk may fail once
}

bool DamagedFiles::isHeld(const std::string& path) {
    const std::lock_guard guard(lock);
    if (heldFiles().contains(path) && NSFileManager::isMissing(path)) heldFiles().erase(path);
    return heldFiles().contains(path);
}

void DamagedFiles::setAside(const std::string& path, const std::string& meaning) {
    const std::string aside = freeName(path);
    if (!NSFileManager::moveItem(path, aside)) hold(path);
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
