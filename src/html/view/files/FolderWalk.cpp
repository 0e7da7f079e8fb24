#include "html/view/files/FolderWalk.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <sstream>

#include "os/files/FileInformation.h"
#include "os/utils/Paths.h"
#include "view/screens/HandedDocuments.h"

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

FolderWalk::FolderWalk(const std::string& path, const std::string& filter) : filter_(lowerCase(filter)) {
    std::erase(filter_, ' ');  // as in "png | jpg"
    if (!filter_.empty()) filter_ = "|" + filter_ + "|";
    const std::string root = Utils::rootPath() + "/", allowed = Utils::allowedPath(path);
    if (allowed.starts_with(root) && FileInformation("", true).isFolder(newString(allowed))) {
        std::istringstream names(allowed.substr(root.size()));
        for (std::string name; std::getline(names, name, '/');) levels_.push_back(name);
    }
    getFiles();
}

void FolderWalk::getFiles() {
    HandedDocuments::keepChanged();
    entries_ = offeredIn(pathOf(""));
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
    std::vector<Entry> offered;
    std::error_code error;
    std::filesystem::directory_iterator file(Utils::allowedPath(folder), error);
    for (; !error && file != std::filesystem::directory_iterator(); file.increment(error)) {
        const std::string name = file->path().filename();
        std::error_code gone;
        // A link may lead out of the root.
        if (name.starts_with('.') || (file->is_symlink(gone) && Utils::allowedPath(file->path()).empty()))
            continue;
        const bool isFolder = file->is_directory(gone);
        if (isFolder || filter_.empty() || isFilterFile(name)) offered.push_back({name, isFolder});
    }
    std::ranges::sort(offered, {}, &Entry::name);
    return offered;
}

std::string FolderWalk::titleOf(const Entry& entry) const {
    if (!entry.isFolder) return entry.name;
    return entry.name + "(" + std::to_string(offeredIn(pathOf(entry.name)).size()) + ")";
}

std::string FolderWalk::detailOf(const Entry& entry) const {
    const FileInformation file(pathOf(entry.name).c_str(), entry.isFolder);
    return file.getCreateTime()->str() + " " + sizeText(file.length());
}
