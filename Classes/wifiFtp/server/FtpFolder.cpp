#include "Classes/wifiFtp/server/FtpFolder.h"

#include "os/utils/PrivateFolder.h"
#include "platform/device/UnicodeForms.h"

namespace fs = std::filesystem;

bool FtpFolder::holds(const fs::path& path) const {
    // The address book and what waits to be sent aren't shared.
    const fs::path closed = baseDir_ / fs::path(Utils::privateFolder()).filename();
    if ((path.native() + "/").starts_with(closed.native() + "/")) return false;
    return path == baseDir_ || path.native().starts_with(baseDir_.native() + "/");
}

std::optional<std::string> FtpFolder::pathOf(const std::string& name) const {
    fs::path named =
        fs::path((name.starts_with('/') ? baseDir_ : currentDir_).native() + "/" + name).lexically_normal();
    if (!named.has_filename()) named = named.parent_path();
    if (named == baseDir_) return named;
    if (!holds(named)) return {};

    std::error_code error;
    const fs::path folder = fs::weakly_canonical(named.parent_path(), error);
    if (error || !holds(folder)) return {};
    fs::path path = folder / named.filename();
    // Listings show every name precomposed, however the disk writes it.
    if (const fs::path other = folder / NSString::decomposed(named.filename());
        other != path && !fs::exists(path, error) && fs::exists(other, error))
        path = other;
    if (!holds(fs::weakly_canonical(path, error))) return {};
    return path;
}

bool FtpFolder::changeTo(const std::string& name) {
    std::error_code error;
    const fs::path target = fs::canonical(pathOf(name).value_or(""), error);
    if (!fs::is_directory(target, error)) return false;
    currentDir_ = target;
    return true;
}

std::string FtpFolder::shownDirectory() const {
    return nameOf(currentDir_) + "/";
}
