// The shared folder as one FTP client sees it: "/" is its top, and no name leads out of it.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

class FtpFolder {
  public:
    explicit FtpFolder(const std::string& baseDir) : baseDir_(baseDir), currentDir_(baseDir) {}

    /// The file that a client's name means, which need not exist; none when it lies outside. A link at the
    /// name's end stays, so that the link is deleted or moved and not what it leads to.
    std::optional<std::string> pathOf(const std::string& name) const;
    /// The name, from the top, of a path that pathOf has given.
    std::string nameOf(const std::string& path) const { return path.substr(baseDir_.native().size()); }
    bool isRoot(const std::string& path) const { return baseDir_ == path; }

    bool changeTo(const std::string& name);
    /// Stays where it is at the top.
    bool changeToParent() { return isRoot(currentDir_) || changeTo(".."); }
    /// With a slash at both ends.
    std::string shownDirectory() const;

  private:
    bool holds(const std::filesystem::path& path) const;

    std::filesystem::path baseDir_, currentDir_;
};
