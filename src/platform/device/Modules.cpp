#include "platform/device/Modules.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include <cstdio>
#include <filesystem>
#include <map>

#include "platform/device/DamagedFiles.h"

namespace {

/// The programs of tests lie up to two folders deeper than the client's.
std::string pathOf(const std::string& file) {
    std::error_code error;
    std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe", error).parent_path();
    const std::string beside = folder / file;
    for (int up = 0; up < 3; ++up, folder = folder.parent_path())
        if (std::filesystem::exists(folder / file, error)) return folder / file;
    return beside;
}

/// Another one after each installation.
std::string identityOf(const std::string& file) {
    struct stat info;
    if (stat(file.c_str(), &info) != 0) return {};
    return std::to_string(info.st_ino) + " " + std::to_string(info.st_ctim.tv_sec) + "." +
           std::to_string(info.st_ctim.tv_nsec);
}

/// The modules that were built with this program, as they lay beside it when it started.
const std::map<std::string, std::string> ownModules = [] {
    std::map<std::string, std::string> own;
    for (const char* module : {"kestbrowser", "kestcodes", "kestmedia", "kestsound"})
        own[module] = identityOf(pathOf(std::string(module) + ".so"));
    return own;
}();

}  // namespace

void* functionOfModule(const std::string& module, const char* function) {
    const std::string path = pathOf(module + ".so");
    if (const auto own = ownModules.find(module);
        own != ownModules.end() && identityOf(path) != own->second) {
        DamagedFiles::tell("core.updated");
        return nullptr;
    }
    void* const loaded = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!loaded) std::fprintf(stderr, "%s can't be loaded: %s\n", module.c_str(), dlerror());
    return loaded ? dlsym(loaded, function) : nullptr;
}
