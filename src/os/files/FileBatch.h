// Many files that come into being together, as a folder is copied or a new client brings its own. The disk is
// waited for once, not for each, and no file has its name before it is whole.
#pragma once

#include <string>
#include <utility>
#include <vector>

class FileBatch {
  public:
    FileBatch() = default;
    FileBatch(const FileBatch&) = delete;
    /// What hasn't taken its name goes.
    ~FileBatch();

    /// False when the copy can't be made. The target's folder must be there. A copy is as old as it is,
    /// unless it shall tell which version of the file it is.
    bool copy(const std::string& from, const std::string& to, bool keepsDate = false);
    /// The copies take their names, over what is there. False when one could not.
    bool putInPlace();

  private:
    std::vector<std::pair<std::string, std::string>> copies_;  // where they lie, and their names
};
