// A storage root of its own for each test that touches files or databases, gone when the test ends.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

class StorageRoot : public testing::Test {
  public:
    StorageRoot() {
        char name[] = "/tmp/kest-root-XXXXXX";
        folder_ = mkdtemp(name);
        NSFileManager::setDocumentsFolder(folder_);
        NSFileManager::createFolder(root());
    }
    ~StorageRoot() override {
        NSFileManager::removeItem(folder_);
        NSFileManager::setDocumentsFolder("");  // the next test may need none, and would make it anew
    }

    /// The path of something below the root: file("data/db/a.db").
    static std::string file(const std::string& path) { return root() + "/" + path; }
    static std::string root() { return Utils::rootPath(); }
    /// Writes a file with all its folders.
    static std::string write(const std::string& path, std::string_view content) {
        const std::string full = file(path);
        NSFileManager::createFolder(full.substr(0, full.rfind('/')));
        EXPECT_TRUE(NSFileManager::writeFile(full, content)) << full;
        return full;
    }
    static std::string read(const std::string& path) {
        return std::string(NSFileManager::readFile(file(path)).view());
    }

  private:
    std::string folder_;
};
