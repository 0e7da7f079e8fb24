// The register of file downloads: the unfinished ones, with the part of each file that has come so far, and
// the files in the download folder. The connection layer does the work and reports here; a download that was
// broken off goes on from its part, also in a later run of the client.
//
// DownLoadManager.cpp keeps the lists, DownLoadManagerPage.cpp shows them as a page and acts on its rows.
#pragma once

#include "view/cache/CacheManager.h"

class HttpResponseProgressInfo;

enum DownloadTaskState {
    DownloadRunning = 1,
    DownloadFinished = 2,
    DownloadInterrupted = 3  // its part is remembered
};

/// One unfinished download, or one downloaded file.
class DownLoadInfo : public Object {
  public:
    long totalSize = 0;  // bytes
    long currentSize = 0;
    int state = DownloadRunning;
    JRef<String*> name = new String();  // as the user sees it, and in the download folder
    JRef<String*> path = new String();  // of the part, or of the whole file
    bool visible = true;
    int number = -1;  // names it in lists; while its request runs, the number of that request
    JRef<ByteStream*> url = new ByteStream();
    JRef<String*> key = new String();  // of an unfinished one, see RequestFields::keyOfDownload
    bool hasCachedPart = false;        // the part is remembered in the download table
    JRef<String*> id = new String();
    bool isActive = false;  // its request runs
    bool isPausedByUser = false;
    JRef<String*> appId = new String();
};

class DownLoadManager : public CacheManager {
  public:
    static DownLoadManager* getInstance();
    static void releaseInstance();

    /// DownLoadInfos: the unfinished downloads in the order of their start, and the files, oldest first.
    ArrayList& downloading() { return downloading_; }
    ArrayList& downloaded() { return downloaded_; }
    /// Reads the unfinished ones from the table, the files from their folder.
    void loadDataBaseData();
    /// Again each time that the files are listed: they come and go by other ways, too.
    void loadData();
    static void checkCacheDirectory();
    /// 0 to 30000, then 0 again.
    int getId();

    /// The id of a download: its key and DownloadType in one.
    static JRef<String*> getUUidString(const JRef<String*>& key, const char* type);
    /// Where a new download's bytes go; null for an unknown type.
    static JRef<String*> getCacheFilePath(const JRef<String*>& key, const char* type);
    /// What is remembered of a download, with the size that its file has now. Null when the file has gone.
    JRef<DownLoadDataInfo*> getCacheFile(const JRef<String*>& id, bool useFileLength);
    /// Forgets a download and its part.
    void deleteData(const JRef<String*>& id);

    /// Takes a download on, or finds the one that there is.
    JRef<DownLoadInfo*> downLoadNewFile(const JRef<String*>& fileName, const JRef<String*>& key);
    /// The unfinished download with that id, or null.
    JRef<DownLoadInfo*> findDownloading(const JRef<String*>& id) const;
    /// A download has stopped with so many bytes.
    JRef<DownLoadInfo*> setDownLoadStates(const JRef<String*>& id, long size);
    /// Its file is whole, and lies in the download folder or where a script wanted it.
    void downloadComplete(const JRef<String*>& id, const std::string& file);
    /// A file that is fetched only to be opened has come further.
    void showOpenFileDownLoading(const JRef<HttpReqInfo*>& request,
                                 const JRef<HttpResponseProgressInfo*>& progress);
    /// The user has closed the list: running downloads don't bring it back.
    void continueInBackground();
    /// After the caches were cleared: unfinished downloads stay listed, and those whose part has gone begin
    /// anew.
    void clearAllUnfinishedTask();

    // ---- The page that lists them
    JRef<String*> reWriteXml();
    /// "downloading", "downloaded", or "null" before any was chosen.
    JRef<String*> getCurrentTabName() const;
    /// Removes a downloaded file. Numbers are texts as commands bring them; unknown ones change nothing.
    void processRemoveFileAndTask(const JRef<String*>& number);
    void processRemoveFileAndTask(const JRef<String*>& number, const JRef<String*>& tabName);
    /// The path of the downloaded file that is to be shown; none when there is none of that number.
    JRef<String*> processOpenFile(const JRef<String*>& number) const;
    /// The downloaded file that is to be copied; none when there is none of that number.
    JRef<DownLoadInfo*> processSaveFile(const JRef<String*>& number) const;
    /// Shows the list of downloads unless it is there, and lets the download go on.
    void checkIsDownloadingAndShow(const JRef<String*>& id);

  private:
    DownLoadManager();
    void reloadPage();

    ArrayList downloading_, downloaded_;
    int nextNumber_ = 0;
    JRef<String*> currentTabName_;
};

namespace Utils {
/// Removes the downloaded files, from the disk and from the manager's list.
void clearDownload();
}  // namespace Utils
