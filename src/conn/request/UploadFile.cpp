#include "conn/request/UploadFile.h"

#include <sys/stat.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <functional>
#include <mutex>
#include <set>
#include <sstream>

#include "event/SubmitFormEvent.h"
#include "os/files/TakenFile.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr char Ending[] = ".data";
constexpr char DistrustMark[] = ".changed";  // an empty file beside it

using Change = std::function<void(std::string& bytes)>;

std::mutex neededLock;
// The paths of all there are. Never destroyed: threads may still write as the process ends.
std::multiset<std::string>& needed = *new std::multiset<std::string>;

/// Whether the file is the upload at that path, or was made of it.
bool isMadeOf(const std::string& upload, const std::string& file) {
    const std::string name = upload.substr(0, upload.size() - strlen(Ending));
    return file.starts_with(name + ".") || file.starts_with(name + "_offset_");
}

bool put(FILE* to, const std::string& bytes) {
    return fwrite(bytes.data(), 1, bytes.size(), to) == bytes.size();
}

bool copy(FILE* to, const std::string& path, long from = 0, const Change& change = {}) {
    FILE* source = fopen(path.c_str(), "rb");
    if (!source) return false;
    fseek(source, from, SEEK_SET);
    std::string bytes(65536, '\0');
    bool good = true;
    for (size_t count; good && (count = fread(bytes.data(), 1, bytes.size(), source)) > 0;) {
        bytes.resize(count);
        if (change) change(bytes);
        good = put(to, bytes);
        bytes.resize(65536);
    }
    good = good && !ferror(source);
    fclose(source);
    return good;
}

/// Reads on in a stream as far as it holds what the other one does.
bool goesOnWith(std::istream& stream, std::istream& expected) {
    std::string wanted(65536, '\0'), found(wanted);
    while (const std::streamsize count = expected.read(wanted.data(), std::ssize(wanted)).gcount()) {
        if (!stream.read(found.data(), count) || memcmp(wanted.data(), found.data(), size_t(count)))
            return false;
    }
    return expected.eof();  // or it couldn't be read
}

/// The file gets its name when all of it is there. It holds a form's values in clear, so it is the user's
/// alone.
bool writeWhole(const std::string& path, const std::function<bool(FILE*)>& write) {
    const std::string unfinished = path + ".part";
    FILE* file = fopen(unfinished.c_str(), "wb");
    if (!file) return false;
    const bool written = fchmod(fileno(file), S_IRUSR | S_IWUSR) == 0 && write(file);
    if (fclose(file) == 0 && written && NSFileManager::putInPlace(unfinished, path)) return true;
    NSFileManager::removeItem(unfinished);
    return false;
}

}  // namespace

UploadFile::UploadFile(const std::string& name, bool isKept) : path_(pathOf(name)), isKept_(isKept) {
    const std::lock_guard lock(neededLock);
    needed.insert(path_);
}

UploadFile::~UploadFile() {
    if (!isKept_) remove();
    const std::lock_guard lock(neededLock);
    needed.erase(needed.find(path_));
}

std::string UploadFile::pathOf(const std::string& name) {
    return Utils::rootPath() + "/data/formsubmit/" + name + Ending;
}

bool UploadFile::isNeeded(const std::string& path) {
    const std::lock_guard lock(neededLock);
    return std::ranges::any_of(needed, [&path](const std::string& upload) { return isMadeOf(upload, path); });
}

void UploadFile::addFile(const std::string& path) {
    pieces_.push_back({Utils::allowedPath(path), true});
}

void UploadFile::addFile(const std::shared_ptr<const TakenFile>& file) {
    pieces_.push_back({file->path, true, file});
}

void UploadFile::addEntry(const std::string& key, const JRef<ByteStream*>& value, bool isFile) {
    const std::string text(value ? std::string(value->c_str(), value->getLength()) : std::string());
    const auto* file = dynamic_cast<const SentFile*>(value.get());
    addText(key + ":");
    if (file && file->taken())
        addFile(file->taken());
    else
        isFile ? addFile(text) : addText(text);
    addText(std::string(1, '\0'));
}

long UploadFile::size() const {
    return long(NSFileManager::fileSize(path_).value_or(0));
}

bool UploadFile::isCurrent() const {
    // By its bytes: neither the size nor the date of a file tells that it is the same.
    std::ifstream stored(path_, std::ios::binary);
    const auto comesNext = [&stored](const Piece& piece) {
        std::istringstream text(piece.isFile ? "" : piece.text);
        std::ifstream file(piece.isFile ? piece.text : "", std::ios::binary);
        return goesOnWith(stored,
                          piece.isFile && !piece.text.empty() ? static_cast<std::istream&>(file) : text);
    };
    return stored && std::ranges::all_of(pieces_, comesNext) && stored.peek() == EOF && !stored.bad();
}

bool UploadFile::write() {
    if (isKept_ && isCurrent()) return true;
    const bool hasChanged = isKept_ && !NSFileManager::isMissing(path_);
    remove();
    isNew_ = true;
    NSFileManager::createFolder(path_.substr(0, path_.rfind('/')));
    if (hasChanged && !distrustServer()) return false;
    return writeWhole(path_, [this](FILE* file) {
        return std::all_of(pieces_.begin(), pieces_.end(), [file](const Piece& piece) {
            if (!piece.isFile) return put(file, piece.text);
            return piece.text.empty() || copy(file, piece.text);
        });
    });
}

bool UploadFile::distrustServer() const {
    return NSFileManager::writeFile(path_ + DistrustMark, "");
}

bool UploadFile::isServerTrusted() const {
    return NSFileManager::isMissing(path_ + DistrustMark);
}

std::string UploadFile::from(long received, const std::string& key) {
    if (received == 0 && key.empty()) return path_;
    const std::string name = path_.substr(0, path_.size() - strlen(Ending)) + "_offset_" +
                             std::to_string(received) + (key.empty() ? "" : "tmp") + Ending;
    size_t position = 0;
    const Change scramble = [&](std::string& bytes) {
        for (char& byte : bytes) byte = char(byte ^ key[position++ % key.size()]);
    };
    const bool written = writeWhole(
        name, [&](FILE* file) { return copy(file, path_, received, key.empty() ? Change() : scramble); });
    return written ? name : std::string();
}

void UploadFile::remove() const {
    const std::string folder = path_.substr(0, path_.rfind('/') + 1);
    const auto names = NSFileManager::contentsOfFolder(folder);
    for (const std::string& each : names.value_or(std::vector<std::string>()))
        if (isMadeOf(path_, folder + each)) NSFileManager::removeItem(folder + each);
}
