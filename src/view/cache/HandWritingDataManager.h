// The folders of handwriting fields below data/handwriting, and the table that knows the picture of each.
#pragma once

#include <set>
#include <string>

class HandWritingDataManager {
  public:
    struct Record {
        std::string fullImagePath;
        bool isDoodle = false;
    };

    static HandWritingDataManager& getInstance();
    /// Without a slash at its end; empty for a name that isn't one plain part of a path.
    static std::string pathOfFolder(const std::string& folderName);

    /// Empty when there is none. Pages can write the table: the path is still to be checked.
    Record recordOf(const std::string& folderName);
    /// In place of the folder's earlier record.
    bool store(const std::string& folderName, const Record& record);
    /// Removes what is older than caches may get, except for the folders that fields have in use.
    void clearCacheForDays(const std::set<std::string>& inUse = {});
};
