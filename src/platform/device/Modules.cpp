#include "platform/device/Modules.h"

#include <dlfcn.h>

#include <cstdio>
#include <filesystem>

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

}  // namespace

void* functionOfModule(const std::string& module, const char* function) {
    void* const loaded = dlopen(pathOf(module + ".so").c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!loaded) std::fprintf(stderr, "%s can't be loaded: %s\n", module.c_str(), dlerror());
    return loaded ? dlsym(loaded, function) : nullptr;
}
