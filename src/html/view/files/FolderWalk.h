// A place among the folders of the storage root, with what is offered there. It never leaves the root.
#pragma once

#include <string>
#include <vector>

class FolderWalk {
  public:
    struct Entry {
        std::string name;
        bool isFolder;
    };

    /// A path that is no folder below the root starts at the root. The filter is extensions between "|";
    /// an empty one offers every file.
    FolderWalk(const std::string& path, const std::string& filter);

    /// "/" and the name of each folder below it.
    const std::vector<std::string>& getPathShortcut() const { return levels_; }
    const std::vector<Entry>& entries() const { return entries_; }
    /// A folder's with the number of what it offers: "docs(3)".
    std::string titleOf(const Entry& entry) const;
    /// Date and size.
    std::string detailOf(const Entry& entry) const;
    /// From the root, with a slash at both ends.
    std::string shownPath() const;
    std::string pathOf(const std::string& name) const;

    void enter(const std::string& folder);
    /// Goes back to one of the levels.
    void leaveTo(size_t level);

  private:
    void getFiles();
    std::vector<Entry> offeredIn(const std::string& folder) const;
    bool isFilterFile(const std::string& name) const;

    std::vector<std::string> levels_ = {"/"};
    std::vector<Entry> entries_;
    std::string filter_;  // in lower case, with "|" at both ends; empty without one
};
