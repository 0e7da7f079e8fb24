#include "platform/device/NSBundle.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "platform/device/Language.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/TextTable.h"

namespace fs = std::filesystem;

namespace {

/// The nearest folder "resources" beside the program or above it: installed or in a build tree.
std::string findResources() {
    std::error_code error;
    fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
    for (; !folder.empty(); folder = folder.parent_path()) {
        if (fs::is_directory(folder / "resources" / "texts", error)) return (folder / "resources").string();
        if (folder == folder.root_path()) break;
    }
    return {};
}

using Paths = std::set<std::pair<int, std::string>>;  // how deep each lies

/// False when a part of the folder can't be read.
bool findFiles(const std::string& folder, Paths& paths) {
    std::error_code error;
    fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        // The files of apps are their own, also in a copy beside the shipped ones: a picture there must not
        // stand in for one of the client.
        std::error_code none;
        if (entry->is_directory(none) && (entry->path().filename() == "apps" ||
                                          NSFileManager::fileExistsAtPath(entry->path() / "config.xml")))
            entry.disable_recursion_pending();
        paths.emplace(entry.depth(), entry->path().string());
    }
    return !error;
}

void addFiles(const std::string& folder, std::unordered_map<std::string, std::string>& files) {
    Paths paths;
    if (!findFiles(folder, paths)) findFiles(folder, paths);  // a disk may fail once
    // The highest of several wins: who changes a file may keep the old one in a folder beside it.
    for (const auto& [depth, path] : paths) files.emplace(path.substr(path.rfind('/') + 1), path);
}

}  // namespace

NSBundle& NSBundle::mainBundle() {
    static NSBundle bundle;
    return bundle;
}

NSBundle::NSBundle() : folder_(findResources()) {
    index();
}

void NSBundle::setExtraFolder(const std::string& folder) {
    extraFolder_ = folder;
    while (extraFolder_.size() > 1 && extraFolder_.ends_with('/')) extraFolder_.pop_back();
    index();
}

void NSBundle::index() {
    std::unordered_map<std::string, std::string> own;
    if (!folder_.empty()) addFiles(folder_, own);
    files_.clear();
    if (!extraFolder_.empty()) addFiles(extraFolder_, files_);
    // A deployment's picture stands in for the shipped one of double density, too, which would go before it.
    for (const auto& [name, path] : files_) {
        const size_t dot = std::min(name.rfind('.'), name.size());
        own.erase(name.substr(0, dot) + "@2x" + name.substr(dot));
    }
    info_ = PropertyList::dictionary();
    // A deployment's file need not name what stays as it is, such as the version.
    for (const auto* files : {&own, &files_}) {
        const auto file = files->find("Vantro-Info.plist");
        const PropertyList info = file == files->end() ? PropertyList() : PropertyList::read(file->second);
        for (const auto& [key, value] : info.entries()) info_.set(key, value);
    }
    files_.merge(own);
    textLanguage_.clear();
}

std::optional<std::string> NSBundle::pathForResource(const std::string& name, const std::string& type) const {
    const std::string file = type.empty() ? name : name + "." + type;
    if (file.find('/') == std::string::npos) {
        const auto known = files_.find(file);
        return known == files_.end() ? std::nullopt : std::optional(known->second);
    }
    if (("/" + file + "/").find("/../") != std::string::npos) return std::nullopt;  // pages name files too
    for (const std::string& folder : {extraFolder_, folder_}) {
        const std::string path = folder + "/" + file;
        if (!folder.empty() && NSFileManager::fileExistsAtPath(path)) return path;
    }
    return std::nullopt;
}

std::vector<std::string> NSBundle::contentsOfFolder(const std::string& folder) const {
    std::set<std::string> names;
    for (const std::string& base : {extraFolder_, folder_}) {
        if (base.empty()) continue;
        const auto found = NSFileManager::contentsOfFolder(base + "/" + folder);
        if (found) names.insert(found->begin(), found->end());
    }
    return {names.begin(), names.end()};
}

const std::unordered_map<std::string, std::string>& NSBundle::texts() const {
    const std::string language = Language::spoken();
    if (textLanguage_ == language) return texts_;
    textLanguage_ = language;
    texts_.clear();
    // What a deployment's own language leaves out is said in English.
    std::vector<std::string> languages{language};
    if (!NSFileManager::contentsOfFolder(folder_ + "/texts/" + language))
        languages.insert(languages.begin(), "en");
    for (const std::string& words : languages) {
        for (const std::string& base : {folder_, extraFolder_}) {  // later texts replace earlier ones
            const std::string folder = base + "/texts/" + words;
            if (base.empty()) continue;
            for (const std::string& name :
                 NSFileManager::contentsOfFolder(folder).value_or(std::vector<std::string>())) {
                if (!name.ends_with(".strings")) continue;
                const std::string file = folder + "/" + name;
                if (const int line = readTextTable(NSFileManager::readFile(file).view(), texts_))
                    std::fprintf(stderr, "%s, line %d: no \"key\" = \"text\"; stands here\n", file.c_str(),
                                 line);
            }
        }
    }
    return texts_;
}

std::string NSBundle::localizedStringForKey(const std::string& key, const std::string& value) const {
    const auto known = texts().find(key);
    return known != texts().end() ? known->second : value.empty() ? key : value;
}

bool NSBundle::hasText(const std::string& key) const {
    return texts().count(key) > 0;
}
