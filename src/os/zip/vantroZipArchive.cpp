#include "os/zip/vantroZipArchive.h"

#include <sys/stat.h>
#include <unistd.h>
#include <unzip.h>
#include <zip.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <optional>
#include <shared_mutex>

#include "os/db/DataBase.h"
#include "os/utils/Paths.h"
#include "os/utils/PrivateFolder.h"
#include "os/utils/UnfinishedFiles.h"
#include "os/zip/ZipCipher.h"
#include "platform/base/Unicode.h"
#include "platform/device/Language.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSString.h"
#include "platform/loop/NSThread.h"

namespace fs = std::filesystem;

namespace {
using Buffer = std::array<char, 32 * 1024>;
constexpr uLong EncryptedFlag = 1, Utf8NamesFlag = 1 << 11;
/// Names of entries made on any other system are read in that system's code page by some tools, flag or not.
constexpr uLong MadeOnUnix = 3 << 8;
constexpr char Chinese[] = "gb18030", Western[] = "windows-1252";
constexpr uint64_t ManyFiles = 50;
constexpr uintmax_t DiskBlock = 4096;  // bytes that even the smallest file takes
std::shared_mutex unpacking;
std::atomic<int> stops = 0;

/// The current entry and its name as it is written; false for a damaged one.
bool readEntry(unzFile archive, unz_file_info64& info, std::string& name) {
    if (unzGetCurrentFileInfo64(archive, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) return false;
    name.assign(info.size_filename, '\0');
    return unzGetCurrentFileInfo64(archive, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) ==
           UNZ_OK;
}

/// The encoding of names that are no UTF-8: older programs write them in the code page of their system. Empty
/// when there is no such name.
std::string encodingOfOlderNames(unzFile archive) {
    std::string name, names;
    bool isOfUnix = false;
    unz_file_info64 info;
    for (int code = unzGoToFirstFile(archive); code == UNZ_OK; code = unzGoToNextFile(archive)) {
        if (!readEntry(archive, info, name) || isValidUtf8(name)) continue;
        names += name + '/';
        isOfUnix = info.version >> 8 == MadeOnUnix >> 8;
    }
    if (names.empty()) return {};
    if (!looksWestern(names)) return Chinese;
    return isOfUnix ? Western : "ibm-850";
}

/// An entry's path in the archive's folder; none for one that would lead out of it.
std::optional<fs::path> safePath(std::string name, const std::string& olderEncoding) {
    // "图片" in its code page would pass for UTF-8, but its neighbours don't.
    if (!isValidUtf8(name) || (olderEncoding == Chinese && hasOnlyShortLetters(name)))
        for (const std::string& encoding : {olderEncoding, std::string(Chinese), std::string(Western)})
            if (const auto plain = NSString::decode(name, encoding)) {
                name = *plain;
                break;
            }
    for (char& c : name) {
        if (c == '\\') c = '/';
    }
    if (name.empty()) return std::nullopt;
    name.erase(0, name.find_first_not_of('/'));  // it begins in the archive's own folder
    const bool drive = name.find(":/") == 1;     // "1:1 talks.txt" is a file's name
    if (drive) return std::nullopt;
    const fs::path path(name);
    for (const fs::path& part : path) {
        if (part == "..") return std::nullopt;
    }
    return path.lexically_normal();
}

bool isLink(const unz_file_info64& info) {
    return S_ISLNK(info.external_fa >> 16);
}

zip_fileinfo infoOf(const fs::path& file) {
    struct stat state {};
    std::tm date{};
    stat(file.c_str(), &state);
    localtime_r(&state.st_mtime, &date);
    zip_fileinfo info{};
    info.external_fa = uLong(S_ISDIR(state.st_mode) ? S_IFDIR | 0755 : S_IFREG | 0644) << 16;
    info.tmz_date.tm_sec = date.tm_sec;
    info.tmz_date.tm_min = date.tm_min;
    info.tmz_date.tm_hour = date.tm_hour;
    info.tmz_date.tm_mday = date.tm_mday;
    info.tmz_date.tm_mon = date.tm_mon;
    info.tmz_date.tm_year = date.tm_year + 1900;
    return info;
}

/// An archive without entries is nothing but its closing record, which the library takes for no archive.
bool isEmptyArchive(const std::string& path) {
    constexpr std::string_view start("PK\5\6\0\0\0\0\0\0\0\0", 12);
    std::array<char, 22> record;
    std::ifstream in(path, std::ios::binary);
    return in.read(record.data(), record.size()) && std::string_view(record.data(), start.size()) == start;
}

/// Puts a finished file or folder in the place of what is there. Links there are replaced, never followed.
bool moveInto(const fs::path& from, const fs::path& to, bool overWrite) {
    std::error_code error;
    const fs::file_status own = fs::symlink_status(from, error), there = fs::symlink_status(to, error);
    if (!fs::exists(own) || !fs::status_known(there)) return false;  // or the disk fails to tell
    const bool free = !fs::exists(there);
    if (!fs::is_directory(own)) {
        if (!free && !overWrite) return true;
        if (fs::is_directory(there)) fs::remove_all(to, error);
        return NSFileManager::takeName(from, to);
    }
    if (!free && !fs::is_directory(there)) {
        if (!overWrite) return true;
        fs::remove(to, error);
    }
    if (!fs::is_directory(there)) {
        fs::rename(from, to, error);
        if (!error) return true;
        if (!fs::is_directory(to)) return false;  // else another archive has just brought it, too
    }
    // They are sorted: a database comes before its log, which may have gone with it by its turn.
    const auto names = NSFileManager::contentsOfFolder(from);
    return names && std::ranges::all_of(*names, [&](const std::string& name) {
               return NSFileManager::isMissing(from / name) || moveInto(from / name, to / name, overWrite);
           });
}

/// A folder on the target's disk; it goes with the object.
struct Aside {
    explicit Aside(const fs::path& target) {
        std::error_code error;
        fs::create_directories(target.parent_path(), error);
        const std::string name = Utils::unfinishedPath(target);
        if (fs::create_directory(name, error)) path = name;
    }
    ~Aside() {
        std::error_code error;
        if (!path.empty()) fs::remove_all(path, error);
    }
    fs::path path;
};
}  // namespace

struct vantroZipArchive::Private {
    std::string password;
    unzFile reading = nullptr;
    std::string olderNames;  // their encoding
    bool readsEmptyArchive = false;
    int stopsBefore = 0;  // it was opened
    zipFile writing = nullptr;
    fs::path target;  // where the archive that is written will lie
    fs::path unfinished;

    bool isStopped() const { return stopsBefore != stops; }
    bool unpackEntry(const fs::path& folder);
    bool unpackContent(std::ostream& out) const;
    bool unpackEncrypted(const unz_file_info64& info, std::ostream& out) const;
    bool addFile(const fs::path& file, const std::string& name) const;
    bool addContents(const fs::path& file, const std::string& name, const zip_fileinfo& info) const;
    bool addFolder(const fs::path& folder, const std::string& name) const;
};

bool vantroZipArchive::Private::unpackEntry(const fs::path& folder) {
    unz_file_info64 info;
    std::string name;
    if (!readEntry(reading, info, name)) return false;
    const bool isFlagged = info.flag & Utf8NamesFlag;
    const bool isAloneInGbk = olderNames.empty() && Language::isChinese() && isGbkWord(name);
    const std::optional<fs::path> path = safePath(name, isFlagged      ? ""
                                                        : isAloneInGbk ? std::string(Chinese)
                                                                       : olderNames);
    if (!path || isLink(info)) return false;
    // Of any other the library gives the packed bytes.
    if (info.compression_method != 0 && info.compression_method != Z_DEFLATED) return false;
    if (*path == ".") return true;
    std::error_code error;
    const bool isFolder = !path->has_filename();
    fs::create_directories(isFolder ? folder / *path : (folder / *path).parent_path(), error);
    if (error || isFolder) return !error;
    std::ofstream out(folder / *path, std::ios::binary);
    const bool unpacked = info.flag & EncryptedFlag ? unpackEncrypted(info, out) : unpackContent(out);
    out.close();
    return unpacked && out.good();
}

bool vantroZipArchive::Private::unpackContent(std::ostream& out) const {
    if (unzOpenCurrentFile(reading) != UNZ_OK) return false;
    Buffer buffer;
    int count = 0;
    while (!isStopped() && (count = unzReadCurrentFile(reading, buffer.data(), buffer.size())) > 0)
        out.write(buffer.data(), count);
    // Closing tells whether the content has the right check sum.
    return unzCloseCurrentFile(reading) == UNZ_OK && count == 0;
}

bool vantroZipArchive::Private::unpackEncrypted(const unz_file_info64& info, std::ostream& out) const {
    int method = 0, level = 0;
    if (unzOpenCurrentFile2(reading, &method, &level, /*raw=*/1) != UNZ_OK) return false;
    ZipCipher cipher(password);
    ZipCipher::Header header;
    bool good = unzReadCurrentFile(reading, header.data(), header.size()) == int{header.size()};
    cipher.decrypt(header.data(), header.size());

    z_stream inflating{};
    good = good && inflateInit2(&inflating, -MAX_WBITS) == Z_OK;
    uLong checkSum = 0;
    const auto write = [&](const char* bytes, size_t count) {
        checkSum = crc32(checkSum, reinterpret_cast<const Bytef*>(bytes), count);
        out.write(bytes, static_cast<std::streamsize>(count));
    };
    Buffer buffer, unpacked;
    int count = 0, state = method == 0 ? Z_STREAM_END : Z_OK;
    while (good && !isStopped() && (count = unzReadCurrentFile(reading, buffer.data(), buffer.size())) > 0) {
        cipher.decrypt(buffer.data(), count);
        if (method == 0) {
            write(buffer.data(), count);
            continue;
        }
        inflating.next_in = reinterpret_cast<Bytef*>(buffer.data());
        inflating.avail_in = count;
        do {
            inflating.next_out = reinterpret_cast<Bytef*>(unpacked.data());
            inflating.avail_out = unpacked.size();
            state = inflate(&inflating, Z_NO_FLUSH);
            good = state == Z_OK || state == Z_STREAM_END || state == Z_BUF_ERROR;
            good = good && inflating.total_out <= info.uncompressed_size;
            write(unpacked.data(), unpacked.size() - inflating.avail_out);
        } while (good && inflating.avail_out == 0);
    }
    inflateEnd(&inflating);
    unzCloseCurrentFile(reading);
    // The check sum is that of the plain bytes, so a wrong password shows here.
    return good && count == 0 && state == Z_STREAM_END && checkSum == info.crc;
}

bool vantroZipArchive::Private::addFile(const fs::path& file, const std::string& name) const {
    const zip_fileinfo info = infoOf(file);
    if (!DataBase::mayBeWritten(file)) return addContents(file, name, info);
    const std::string copy = unfinished.string() + "-copy";
    const bool isCopied = DataBase::copyWhole(file, copy);
    std::error_code error;
    const bool hasNoRoom = !isCopied && !NSFileManager::fileExistsAtPath(file.string() + "-wal") &&
                           fs::space(target.parent_path(), error).available < fs::file_size(file, error);
    const bool isAdded = (isCopied || hasNoRoom) && addContents(isCopied ? fs::path(copy) : file, name, info);
    NSFileManager::removeItem(copy);
    return isAdded;
}

bool vantroZipArchive::Private::addContents(const fs::path& file, const std::string& name,
                                            const zip_fileinfo& info) const {
    Buffer buffer, packed;
    std::ifstream in(file, std::ios::binary);
    uLong checkSum = 0;
    uint64_t size = 0;
    const auto next = [&](uint64_t most) {  // the bytes read into the buffer; 0 at the end
        in.read(buffer.data(), std::streamsize(std::min<uint64_t>(most, buffer.size())));
        const auto count = static_cast<size_t>(in.gcount());
        checkSum = crc32(checkSum, reinterpret_cast<const Bytef*>(buffer.data()), count);
        size += count;
        return count;
    };
    while (next(buffer.size()) > 0) continue;
    if (!in.eof() || in.bad()) return false;
    in.clear();
    in.seekg(0);
    // Somebody may write on in it, as the client does in its log.
    const uint64_t length = std::exchange(size, 0);
    const uLong expected = std::exchange(checkSum, 0);

    const bool locked = !password.empty();
    const bool large = length >= 0xFFFFFFFF;
    if (zipOpenNewFileInZip4_64(writing, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                Z_DEFAULT_COMPRESSION, /*raw=*/1, -MAX_WBITS, DEF_MEM_LEVEL,
                                Z_DEFAULT_STRATEGY, nullptr, 0, MadeOnUnix,
                                Utf8NamesFlag | (locked ? EncryptedFlag : 0), large) != ZIP_OK) {
        return false;
    }
    ZipCipher cipher(password);
    const auto write = [&](char* bytes, size_t count) {
        if (locked) cipher.encrypt(bytes, count);
        return zipWriteInFileInZip(writing, bytes, static_cast<unsigned>(count)) == ZIP_OK;
    };
    ZipCipher::Header header = ZipCipher::makeHeader(static_cast<uint8_t>(expected >> 24));
    bool good = !locked || write(header.data(), header.size());

    z_stream deflating{};
    deflateInit2(&deflating, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, DEF_MEM_LEVEL,
                 Z_DEFAULT_STRATEGY);
    for (bool last = false; good && !last;) {
        deflating.avail_in = next(length - size);
        deflating.next_in = reinterpret_cast<Bytef*>(buffer.data());
        last = deflating.avail_in == 0;
        do {
            deflating.next_out = reinterpret_cast<Bytef*>(packed.data());
            deflating.avail_out = packed.size();
            deflate(&deflating, last ? Z_FINISH : Z_NO_FLUSH);
            good = write(packed.data(), packed.size() - deflating.avail_out);
        } while (good && deflating.avail_out == 0);
    }
    deflateEnd(&deflating);
    good = good && !in.bad() && (!locked || checkSum == expected);
    return zipCloseFileInZipRaw64(writing, size, checkSum) == ZIP_OK && good;
}

bool vantroZipArchive::Private::addFolder(const fs::path& folder, const std::string& name) const {
    const zip_fileinfo info = infoOf(folder);
    return zipOpenNewFileInZip4_64(writing, (name + "/").c_str(), &info, nullptr, 0, nullptr, 0, nullptr,
                                   /*method=*/0, /*level=*/0, /*raw=*/0, -MAX_WBITS, DEF_MEM_LEVEL,
                                   Z_DEFAULT_STRATEGY, nullptr, 0, MadeOnUnix, Utf8NamesFlag, 0) == ZIP_OK &&
           zipCloseFileInZip(writing) == ZIP_OK;
}

vantroZipArchive::vantroZipArchive() : d_(std::make_unique<Private>()) {}

vantroZipArchive::~vantroZipArchive() {
    UnzipCloseFile();
    if (d_->writing) zipClose(d_->writing, nullptr);
    std::error_code error;
    if (!d_->unfinished.empty()) fs::remove(d_->unfinished, error);  // unless it has taken its place
}

void vantroZipArchive::setPassword(const std::string& password) {
    d_->password = password;
}

bool vantroZipArchive::UnzipOpenFile(const std::string& archivePath) {
    UnzipCloseFile();
    d_->stopsBefore = stops;
    d_->reading = unzOpen64(archivePath.c_str());
    d_->readsEmptyArchive = !d_->reading && isEmptyArchive(archivePath);
    return d_->reading || d_->readsEmptyArchive;
}

bool vantroZipArchive::UnzipCloseFile() {
    const bool closed = d_->reading ? unzClose(d_->reading) == UNZ_OK : d_->readsEmptyArchive;
    d_->readsEmptyArchive = false;
    d_->reading = nullptr;
    return closed;
}

bool vantroZipArchive::fitsInto(const std::string& folder) const {
    std::error_code error;
    uintmax_t room = fs::space(folder, error).available;  // all there is where the disk doesn't tell
    int code = d_->reading ? unzGoToFirstFile(d_->reading) : UNZ_END_OF_LIST_OF_FILE;
    for (; code == UNZ_OK; code = unzGoToNextFile(d_->reading)) {
        unz_file_info64 info;
        if (unzGetCurrentFileInfo64(d_->reading, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK)
            return false;
        if (info.uncompressed_size > room) return false;
        room -= std::min(room, (uintmax_t{info.uncompressed_size} + DiskBlock - 1) / DiskBlock * DiskBlock);
    }
    return true;
}

/// What the gate keeps closed is neither read nor written by way of the folder above it.
static bool isPrivateFolder(const fs::path& path) {
    const fs::path closed = Utils::privateFolder();
    std::error_code ignored;
    return path.filename() == closed.filename() && fs::equivalent(path, closed, ignored);
}
static bool reachesPrivateFolder(const fs::path& unpacked, const fs::path& target) {
    const fs::path closed = Utils::privateFolder();
    std::error_code ignored;
    return fs::equivalent(target, closed.parent_path(), ignored) &&
           fs::exists(unpacked / closed.filename(), ignored);
}

bool vantroZipArchive::UnzipFileTo(const std::string& folder, bool overWrite) {
    fs::path target = fs::path(folder).lexically_normal();
    if (!target.has_filename()) target = target.parent_path();  // "a/" is "a"
    if (!d_->reading && !d_->readsEmptyArchive) return false;
    const std::shared_lock mayUnpack(unpacking);
    if (d_->isStopped()) return false;
    const Aside aside(target);
    if (aside.path.empty() || !fitsInto(aside.path)) return false;
    unz_global_info64 all{};
    if (d_->reading) unzGetGlobalInfo64(d_->reading, &all);
    if (d_->reading) d_->olderNames = encodingOfOlderNames(d_->reading);
    int code = d_->reading ? unzGoToFirstFile(d_->reading) : UNZ_END_OF_LIST_OF_FILE;
    for (uint64_t count = 0; code == UNZ_OK; code = unzGoToNextFile(d_->reading)) {
        if (!d_->unpackEntry(aside.path) || d_->isStopped()) return false;
        // The disk takes the first half while the second is unpacked, so that the wait at the end is short.
        if (++count == all.number_entry / 2 && count >= ManyFiles)
            NSThread::detachNewThread([folder = aside.path.string()] { NSFileManager::waitForDisk(folder); });
    }
    if (code != UNZ_END_OF_LIST_OF_FILE) return false;
    std::error_code error;
    fs::permissions(aside.path, fs::perms(0755), error);  // it may become the folder itself
    // The folder itself may be reached through a link: its place was the caller's choice.
    const bool isThere = fs::exists(target, error);
    const fs::path real = isThere ? fs::canonical(target, error) : target;
    if (error || reachesPrivateFolder(aside.path, real)) return false;
    // What only passes through the temporary files, as an app's package does, needn't outlive a power cut.
    const bool lasts = !real.string().starts_with(Utils::rootPath() + "/data/tmp/");
    return (!lasts || NSFileManager::waitForDisk(aside.path)) && moveInto(aside.path, real, overWrite) &&
           (!lasts || NSFileManager::waitForDisk(real));
}

vantroZipArchive::Stop::Stop() {
    ++stops;
    unpacking.lock();
}

vantroZipArchive::Stop::~Stop() {
    ++stops;
    unpacking.unlock();
}

bool vantroZipArchive::CreateZipFile(const std::string& archivePath) {
    if (d_->writing) return false;
    d_->target = archivePath;
    NSFileManager::createFolder(d_->target.parent_path());
    d_->unfinished = Utils::unfinishedPath(archivePath);
    d_->writing = zipOpen64(d_->unfinished.c_str(), APPEND_STATUS_CREATE);
    return d_->writing != nullptr;
}

bool vantroZipArchive::addToZip(const std::string& path) {
    if (!d_->writing) return false;
    std::error_code error;
    if (!fs::is_directory(path, error)) return d_->addFile(path, fs::path(path).filename());
    // Steps with an error code: the folder may change meanwhile, and an exception would end the client.
    fs::recursive_directory_iterator entry(path, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        const fs::path& file = entry->path();
        if (isPrivateFolder(file)) {
            entry.disable_recursion_pending();
            continue;
        }
        const bool isOwn = file == d_->target || file.string().starts_with(d_->unfinished.string());
        if (isOwn || DataBase::isLog(file) || DataBase::isSpareJournal(file) || NSFileManager::isHalf(file))
            continue;
        const fs::file_status kind = entry->symlink_status(error);
        if (!fs::status_known(kind)) return false;
        const std::string name = file.lexically_relative(path);
        if (fs::is_regular_file(kind) && !d_->addFile(file, name)) return false;
        // Other folders come into being with their files.
        if (fs::is_directory(kind) && fs::is_empty(file, error) && !d_->addFolder(file, name)) return false;
    }
    return !error;
}

bool vantroZipArchive::CloseZipFile() {
    return finishZipFile() && NSFileManager::putInPlace(d_->unfinished, d_->target);
}

bool vantroZipArchive::finishZipFile() {
    return d_->writing && zipClose(std::exchange(d_->writing, nullptr), nullptr) == ZIP_OK &&
           NSFileManager::waitForDisk(d_->unfinished);
}

bool vantroZipArchive::placeZipFile() {
    return NSFileManager::takeName(d_->unfinished, d_->target);
}
