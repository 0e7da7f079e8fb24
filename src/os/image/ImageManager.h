// The cache of pictures: those of files are shared as long as somebody shows them; downloaded ones are kept
// on the disk, found by their address, and cleared by number and age.
#pragma once

#include <memory>
#include <string>

#include "os/base/ArrayList.h"
#include "os/base/String.h"

class DataBase;
class UIImage;

/// A shared picture, or the record of a downloaded one.
class ImageData : public Object {
  public:
    JRef<String*> src;               // the file's path, or the picture's address
    std::shared_ptr<UIImage> image;  // shared pictures only
    int count = 0;                   // how many show it
    std::string fileState;           // at the time of reading
    JRef<String*> cacheFile;         // downloaded pictures only: the file with their bytes
    JRef<String*> updateTime;        // and when it was stored, in seconds since 1970
};

class ImageManager : public Object {
  public:
    static ImageManager* getInstance();

    // ---- pictures of files
    /// None when the file is missing or holds no picture. Who shows a picture keeps it when its file changes,
    /// and the next one gets the new picture.
    std::shared_ptr<UIImage> CreateImageFromFile(const JRef<String*>& path);
    /// Index among the shared pictures, or -1.
    int FindBySrc(const JRef<String*>& path) const;
    int FindByUIImage(const UIImage* image) const;
    /// Ends one use of it.
    void ReleaseImage(const std::shared_ptr<UIImage>& image);

    // ---- downloaded pictures
    void createTable();
    /// The stored file of an address, or none. Each server may have another picture there: the app's counts.
    JRef<ImageData*> getImageDataInfo(const JRef<String*>& url, const JRef<String*>& appId = nullptr);
    void insertDataBase(const NSData& data, const JRef<String*>& url, const JRef<String*>& appId = nullptr);
    /// Drops the oldest until so many are left.
    void deleteDataByCount(int count);
    /// Drops those older than this number of days; a text that is no number means 3.
    void deleteDataByTime(const JRef<String*>& days);
    /// Drops what is too old by the settings, and files that no record names.
    void checkFiles();
    /// A list of ImageData, the oldest first.
    JRef<ArrayList*> getAllCacheDatas();

  private:
    ImageManager();
    ~ImageManager() override;
    DataBase* database();
    void forget(const JRef<ImageData*>& record);
    void forgetOldest(int kept);

    ArrayList images_;
    JRef<DataBase*> database_;
    std::string databasePath_;  // where database_ lies: tests move the storage root
};
