#include "html/view/files/FolderWalk.h"

#include <cstdio>
#include <sstream>

#include "os/base/ArrayList.h"
#include "os/files/FileInformation.h"
#include "os/utils/Paths.h"

namespace {
std::string sizeText(long bytes) {
    constexpr double Kilobyte = 1024, Megabyte = Kilobyte * Kilobyte;
    const double length = static_cast<double>(std::max(0L, bytes));
    char text[32];
    std::snprintf(text, sizeof text, "%.1f%s", length / (length < Megabyte ? Kilobyte : Megabyte),
                  length < Megabyte ? "KB" : "MB");
    return text;
}

std::string lowerCase(const std::string& text) {
    return newString(text)->toLowerCase()->str();
}
}  // namespace

FolderWalk::FolderWalk(const std::string& path, const std::string& filter)
    : filter_(filter.empty() ? "" : "|" + lowerCase(filter) + "|") {
    const std::string root = Utils::rootPath() + "/", allowed = Utils::allowedPath(path);
    if (allowed.starts_with(root) && FileInformation("", true).isFolder(newString(allowed))) {
        std::istringstream names(allowed.substr(root.size()));
        for (std::string name; std::getline(names, name, '/');) levels_.push_back(name);
    }
    getFiles();
}

std::string FolderWalk::shownPath() const {
    std::string path = "/";
    for (size_t i = 1; i < levels_.size(); ++i) path += levels_[i] + "/";
    return path;
}

std::string FolderWalk::pathOf(const std::string& name) const {
    return Utils::rootPath() + shownPath() + name;
}

void FolderWalk::enter(const std::string& folder) {
    levels_.push_back(folder);
    getFiles();
}

void FolderWalk::leaveTo(size_t level) {
    if (level + 1 < levels_.size()) levels_.resize(level + 1);
    getFiles();
}

bool FolderWalk::isFilterFile(const std::string& name) const {
    const size_t dot = name.rfind('.');
    return dot != std::string::npos &&
           filter_.find("|" + lowerCase(name.substr(dot + 1)) + "|") != std::string::npos;
}

std::vector<FolderWalk::Entry> FolderWalk::offeredIn(const std::string& folder) const {
    ArrayList found;
    FileInformation(folder.c_str(), true).listFiles("*", found, false);
    std::vector<Entry> offered;
    for (int i = 0; i < found.length(); ++i) {
        const FileInformation& file = *found.at<FileInformation*>(i);
        const std::string path = cText(file.getPath());
        const std::string name = path.substr(path.rfind('/') + 1);
        // A link may lead out of the root.
        if (name.empty() || Utils::allowedPath(path).empty()) continue;
        if (file.isFolderFlag() || filter_.empty() || isFilterFile(name))
            offered.push_back({name, file.isFolderFlag(), {}, {}});
    }
    return offered;
}

void FolderWalk::getFiles() {
    entries_ = offeredIn(pathOf(""));
    for (Entry& entry : entries_) {
        const std::string path = pathOf(entry.name);
        const FileInformation file(path.c_str(), entry.isFolder);
        entry.title =
            entry.isFolder ? entry.name + "(" + std::to_string(offeredIn(path).size()) + ")" : entry.name;
        entry.detail = file.getCreateTime()->str() + " " + sizeText(file.length());
    }
}
