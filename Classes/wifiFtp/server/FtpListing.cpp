#include "Classes/wifiFtp/server/FtpListing.h"

#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <map>

#include "platform/device/UnicodeForms.h"
#include "platform/loop/NSDate.h"

namespace {

namespace fs = std::filesystem;

std::string rightAligned(const std::string& text, int width) {
    const int length =
        static_cast<int>(std::ranges::count_if(text, [](char c) { return (c & 0xc0) != 0x80; }));
    return std::string(static_cast<size_t>(std::max(0, width - length)), ' ') + text;
}

std::string permissions(mode_t mode) {
    std::string letters = S_ISDIR(mode) ? "d" : "-";
    for (int i = 0; i < 9; ++i) letters += mode & (0400 >> i) ? "rwx"[i % 3] : '-';
    return letters;
}

long filesinDirectory(const fs::path& path) {
    std::error_code error;
    long count = 0;
    for (fs::directory_iterator entry(path, error), end; entry != end; entry.increment(error)) ++count;
    return count;
}

/// Writes the lines of one listing. Most of them share their owner, group and minute, which are slow to find.
class LineWriter {
  public:
    LineWriter() { dates_.setLocale("en"); }

    std::string lineOf(const fs::path& path) {
        struct stat facts {};
        lstat(path.c_str(), &facts);
        const long links = S_ISDIR(facts.st_mode) ? std::max(1L, filesinDirectory(path)) : 1;
        return permissions(facts.st_mode) + " " + rightAligned(std::to_string(links), 5) + " " +
               account(owners_, facts.st_uid, getpwuid_r, &passwd::pw_name) + " " +
               account(groups_, facts.st_gid, getgrgid_r, &group::gr_name) + " " +
               rightAligned(std::to_string(facts.st_size), 10) + " " + date(facts.st_mtime) + " " +
               path.filename().native() + "\n";
    }

  private:
    using Known = std::map<long, std::string>;

    /// Clients count the columns: one that has no name shows its number, and "domain users" are one word.
    template <class Find, class Record>
    const std::string& account(Known& known, unsigned id, Find find, char* Record::*name) {
        std::string& text = known[id];
        if (!text.empty()) return text;
        Record record, *found = nullptr;
        char buffer[4096];
        find(id, &record, buffer, sizeof buffer, &found);
        std::string shown = found ? found->*name : std::to_string(id);
        std::ranges::replace(shown, ' ', '_');
        return text = rightAligned(shown, 12);
    }

    const std::string& date(time_t time) {
        std::string& text = minutes_[time / 60];
        if (text.empty()) text = dates_.stringFromDate(NSDate(static_cast<double>(time)));
        return text;
    }

    NSDateFormatter dates_{"MMM dd HH:mm"};
    Known owners_, groups_, minutes_;
};

}  // namespace

std::string createList(const std::string& directory) {
    LineWriter writer;
    std::string lines;
    long count = 0;
    std::error_code error;
    if (!fs::is_directory(directory, error))
        return NSString::precomposed("total 1\r\n" + writer.lineOf(directory));
    for (fs::directory_iterator entry(directory, error), end; entry != end; entry.increment(error)) {
        // A line break in a name would forge another entry.
        const std::string name = entry->path().filename();
        if (name.starts_with('.') || name.find_first_of("\r\n") != name.npos) continue;
        lines += writer.lineOf(entry->path());
        ++count;
    }
    return NSString::precomposed("total " + std::to_string(count) + "\r\n" + lines);
}
