// The photos that upload views keep: a folder below data/camera for each view, and for each photo that the
// user has confirmed a row of PhotoUploadInfoTab in system.db3. Pages can write that table, so only plain
// names of it ever become paths.
#pragma once

#include <string>
#include <vector>

class PhotoUpLoadDataManager {
  public:
    struct Row {
        std::string fileName;
        std::string description;
        std::string imageUrl;
    };

    static PhotoUpLoadDataManager& getInstance();
    /// The whole path, without a slash at its end; empty for a name that is not one plain component.
    static std::string pathOfFolder(const std::string& folderName);

    /// In the order in which they were stored.
    std::vector<Row> rowsOf(const std::string& folderName);
    /// All of them, or none.
    bool store(const std::string& folderName, const std::vector<Row>& rows);
    /// The photo's row. Its file stays.
    static void forget(const std::string& folderName, const std::string& fileName);
    /// The photo's row and its file.
    void remove(const std::string& folderName, const std::string& fileName);
    /// Removes the photos that are older than caches may get, and the folders that hold no stored photo then.
    void clearCacheForDays();
};
