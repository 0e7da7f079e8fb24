// What the client remembers between runs in its system database: the values of controls that page scripts
// save under a key, and the files of downloads and document previews.
//
// CacheManager.cpp holds the values, CacheManagerTables.cpp the tables and their rows,
// CacheManagerPreviews.cpp the pages of previews, CacheManagerCleaning.cpp drops what is old or all of it.
// The managers of downloads and previews derive from this class.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/db/DataBase.h"

class DatabaseManager;
class HttpReqInfo;
class NSDateFormatter;
class PreviewDataInfo;

/// One saved value.
class CacheDataInfo : public Object {
  public:
    JRef<String*> url = new String();  // of the page that saved it
    JRef<String*> key = new String();
    JRef<String*> id = new String();    // of the control
    JRef<String*> type = new String();  // the control's name
    JRef<String*> value = new String();
    JRef<String*> updatetime = new String();
    std::vector<std::string> details;
    std::vector<std::string> files;  // whole paths
};

/// What is stored as the kind of a download, and what its id is made of beside the address.
struct DownloadType {
    static constexpr char File[] = "0";
    static constexpr char AppPackage[] = "1";
    static constexpr char FileToOpen[] = "2";
};

/// The file of a download, whole or in part.
class DownLoadDataInfo : public Object {
  public:
    JRef<String*> url = new String();  // for an app package the key that stands for its address
    JRef<String*> downloadType = new String();
    long totalSize = 0;  // bytes of the whole file
    long downloadedSize = 0;
    JRef<String*> updateTime = new String();  // the day of the last record
    JRef<String*> path = new String();
    JRef<String*> fileName = new String();
    JRef<String*> id = new String();  // see DownLoadManager::getUUidString
    JRef<String*> appId = new String();
};

enum CacheTableType { CacheTableDownload = 0, CacheTablePreview = 1 };

class CacheManager : public Object {
  public:
    static CacheManager* getInstance();
    static void releaseInstance();

    static constexpr int64_t SecondsOfDay = 86400;
    /// How long the user lets cached things stay.
    static int cacheDays();

    // ---- Saved values. Rows are found by app, key and id; the page's address is only kept. Without an id
    // all rows of the key are meant. Rows of earlier releases know no app and belong to each.
    bool isExist(const JRef<String*>& appId, const JRef<String*>& key, const JRef<String*>& id);
    /// CacheDataInfos; never missing. Of two with the same id the later one counts.
    JRef<ArrayList*> query(const JRef<String*>& appId, const JRef<String*>& key, const JRef<String*>& id);
    /// Puts the values in place of those that the key has under the same ids, in one: a client that is killed
    /// meanwhile keeps all old ones or all new ones. Each takes its files into a folder of its own, which
    /// goes with the row. False when something couldn't be kept; a value without its files goes altogether.
    /// So do those under the dropped ids.
    bool insert(const JRef<String*>& appId, const JRef<String*>& key,
                const std::vector<JRef<CacheDataInfo*>>& rows, const std::vector<std::string>& dropped = {});
    bool deleteData(const JRef<String*>& appId, const JRef<String*>& key, const JRef<String*>& id);
    /// All that the app has saved.
    bool deleteApp(const JRef<String*>& appId);
    /// Copies of the files, in a new folder below that one of the storage root ("data/tmp"). All of them, or
    /// none.
    static std::optional<std::vector<std::string>> takeFiles(const std::vector<std::string>& files,
                                                             const std::string& folder);
    /// Brings a value's file to the field that has got it back. Where there was no room for a copy in
    /// "data/tmp" it is the saved value's own, which stays.
    static bool placeFile(const std::string& file, const std::string& place);

    // ---- Downloads and previews
    DatabaseManager* getDatabase() const;
    /// These make the tables that are missing; false when that fails.
    bool createTable();
    bool createDownloadTable();
    /// An older table goes with its files: it doesn't know the archives that documents lie in.
    bool createPreviewTable();
    /// DownLoadDataInfos or PreviewDataInfos, by the CacheTableType; null for other numbers.
    JRef<ArrayList*> getAllTableData(int type);
    bool deleteRecord(int type, const JRef<String*>& id);
    bool insertDatabase(const DownLoadDataInfo& row);
    bool upDateDownLoadTable(const JRef<String*>& id, long downloadedSize, long totalSize);
    /// Remembers what a download has got of its file, so that it can go on later.
    void processDownloadCache(const JRef<HttpReqInfo*>& request);

    // ---- Pages of previews. The folders end with a slash.
    static std::string getTextCacheDirPath() { return previewFolder("text"); }
    static std::string getImgCacheDirPath() { return previewFolder("img"); }
    static std::string getZipCacheDirPath() { return previewFolder("zip"); }
    static std::string getExcelCacheDirPath() { return previewFolder("excel"); }
    /// Keeps a page that has come, unless it is kept already, and names its file in the record. False when
    /// the disk has no room for it.
    bool processPreviewCache(PreviewDataInfo& page);
    /// Another day may bring another document.
    static bool isOfToday(const PreviewDataInfo& page);
    /// The kept page that the record asks for, or none.
    JRef<PreviewDataInfo*> getPreviewCacheDataInfo(const PreviewDataInfo& page);
    /// All that is kept of that page, of one type or of any: the last day first, and of one day the oldest.
    JRef<ArrayList*> getKeptPreviews(const PreviewDataInfo& page, const JRef<String*>& type);
    /// One that was read from the table, with its file.
    void deletePreview(const PreviewDataInfo& row);

    // ---- Cleaning. Files of running downloads and of jobs that are still to be sent stay.
    /// Drops what the last run has left in data/tmp, before anything else starts.
    static void cleanTemporaryFiles();
    /// Drops what is older than the settings allow. Once in each run.
    void cleanStaleData();
    /// Drops everything but the saved values, and the files that the controls of open forms hold.
    void cleanData(const std::vector<std::string>& valuesOfForms = {});
    /// Whether more than those days have passed since the time; with 0 everything is old. A text that is no
    /// time never is.
    static bool isStale(const JRef<String*>& time, const NSDateFormatter& formatter);

  protected:
    CacheManager();
    static JRef<DownLoadDataInfo*> downloadOf(const JRef<ArrayList*>& row);
    JRef<ArrayList*> getAllDownloadCacheData(const JRef<ArrayList*>& rows);

  private:
    static constexpr char DraftFolder[] = "data/drafts";  // of the saved values' files
    /// Takes a value's files into a folder of their own, which joins those of the draft, and answers them as
    /// they are stored. None when there is no room for them.
    static std::optional<std::string> keepFiles(const std::vector<std::string>& files,
                                                std::set<std::string>& folders);
    static std::string previewFolder(const char* kind);
    /// The folders that the saved values of such rows have; none when that can't be told.
    std::optional<std::set<std::string>> foldersOfValues(const std::string& condition,
                                                         const SqlValues& values);
    bool deleteRows(const std::string& condition, const SqlValues& values);
    /// Removes those folders that such rows don't have any more.
    void dropFolders(const std::set<std::string>& folders, const std::string& condition,
                     const SqlValues& values);
    bool insertCacheDB(const PreviewDataInfo& page);
    /// Rows whose file has gone are dropped on the way.
    JRef<ArrayList*> getAllPreviewCacheData(const JRef<ArrayList*>& rows);
    void cleanRecords(const NSDateFormatter* staleOnly);
    /// What a row of an earlier release names: files in folders that are cleaned.
    static void findOldFiles(CacheDataInfo& row);
    /// Gives those rows files of their own.
    void takeOldFiles();
    void cleanPageData();
    void cleanForgottenFiles();
};
