// What the client drops of its caches at its start and when the user clears them.
#include <filesystem>

#include "logic/LogicClient.h"
#include "os/base/DateTime.h"
#include "view/cache/DatabaseManager.h"
#include "view/cache/HandWritingDataManager.h"
#include "view/cache/PhotoUpLoadDataManager.h"
#include "view/download/DownLoadManager.h"

class Caches : public LogicClient {
  public:
    /// A downloaded part with its row; false when either has gone.
    void remember(const std::string& name, int daysAgo) {
        DownLoadDataInfo row;
        row.id = row.url = newString(name);
        row.downloadType = newString(DownloadType::File);
        row.totalSize = 100;
        row.path = newString(write("data/downloadcache/normal/" + name, "part"));
        CacheManager::getInstance()->insertDatabase(row);
        DateTime day;
        day.addSeconds(-daysAgo * 86400);
        DatabaseManager::getInstance()->executeUpdate(
            newString("update download set updatetime=? where uuid=?"), {day.toDateString(), name});
    }
    bool isRemembered(const std::string& name) {
        return DownLoadManager::getInstance()->getCacheFile(newString(name), true) &&
               !read("data/downloadcache/normal/" + name).empty();
    }
};

TEST_F(Caches, TheStartDropsWhatIsTooOld) {
    start();
    settings().savecacheDays_ = newString("3");
    remember("young", 2);
    remember("old", 3);
    write("data/sys/pagedataday.plist",
          "<plist version=\"1.0\"><dict><key>days</key><integer>1</integer></dict></plist>");
    const std::string others = write("apps/other/config.xml", "x"), photo = write("data/camera/a.jpg", "x");
    for (const std::string& value : {others, photo, root() + "/data/camera/../../apps/other/config.xml"})
        DatabaseManager::getInstance()->executeUpdate(
            newString("insert into PageDataInfoTab(key,id,type,value,updatetime) "
                      "values('k',?,'camera',?,'2001-01-01 00:00:00')"),
            {value, value});
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_TRUE(isRemembered("young"));
    EXPECT_FALSE(isRemembered("old"));
    EXPECT_FALSE(NSFileManager::fileExistsAtPath(photo));
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(others));
    EXPECT_TRUE(CacheManager::getInstance()->query(nullptr, newString("k"), nullptr)->isEmpty());
    settings().savecacheDays_ = newString("0");
    const std::string attached = write("data/mailed/mail-1/plan.txt", "x");
    CacheManager::getInstance()->cleanStaleData();
    EXPECT_FALSE(isRemembered("young"));
    EXPECT_TRUE(NSFileManager::fileExistsAtPath(attached)) << "the draft may still be open";
}

// Each change of its own waits for the disk, and the first page for all of them: after a holiday, thousands.
TEST_F(Caches, WhatHasGrownOldMeanwhileGoesInOne) {
    start();
    write("data/sys/pagedataday.plist",
          "<plist version=\"1.0\"><dict><key>days</key><integer>1</integer></dict></plist>");
    const auto execute = [](const std::string& sql) {
        return DatabaseManager::getInstance()->executeUpdate(newString(sql));
    };
    PhotoUpLoadDataManager::getInstance().store("visit", {{"a.jpg", "", ""}});
    HandWritingDataManager::getInstance().store("visit", {"a.png", false});
    const std::string numbers =
        "with recursive n(i) as (select 1 union all select i+1 from n where i<300) insert into ";
    for (const std::string rows :
         {"PageDataInfoTab(key,id,type,value,updatetime) select 'k','f'||i,'text','x','2001-01-01 00:00:00'",
          "PhotoUploadInfoTab(foldername,filename,updateSecond) select 'visit'||i,'a.jpg',1",
          "HandWritingInfoTab(foldername,filename,updateSecond) select 'visit'||i,'a.png',1"}) {
        ASSERT_TRUE(execute(numbers + rows + " from n")) << rows;
        const std::string database = file("data/db/system.db3");
        DataBase::bringHome(database);
        CacheManager::getInstance()->cleanStaleData();
        EXPECT_LT(NSFileManager::fileSize(database + "-wal").value_or(0), 400'000u) << rows;
    }
    EXPECT_TRUE(CacheManager::getInstance()->query(nullptr, newString("k"), nullptr)->isEmpty());
    EXPECT_TRUE(PhotoUpLoadDataManager::getInstance().rowsOf("visit7").empty());
    EXPECT_EQ(PhotoUpLoadDataManager::getInstance().rowsOf("visit").size(), 1u);
}

TEST_F(Caches, AnOldValueWithoutAnIdLeavesTheYoungOnesOfItsKey) {
    start();
    write("data/sys/pagedataday.plist",
          "<plist version=\"1.0\"><dict><key>days</key><integer>1000000</integer></dict></plist>");
    const JRef<CacheDataInfo*> young = new CacheDataInfo();
    young->id = newString("young");
    CacheManager& cache = *CacheManager::getInstance();
    ASSERT_TRUE(cache.insert(newString(""), newString("k"), {young}));
    DatabaseManager::getInstance()->executeUpdate(
        newString("insert into PageDataInfoTab(key,type,value,updatetime) "
                  "values('k','text','x','2001-01-01 00:00:00'),('k','text','x','some day')"));
    const auto left = [&] {
        cache.cleanStaleData();
        return cache.query(nullptr, newString("k"), nullptr)->length();
    };
    EXPECT_EQ(left(), 3);
    Global::getGlobal()->setPageDataClearDay(1);
    EXPECT_EQ(left(), 2);
}

TEST_F(Caches, APartThatGrowsEachDayOutlivesTheDaysOfItsBeginning) {
    startConnected();
    settings().savecacheDays_ = newString("3");
    const std::string download = "script:download.notes.*UTF-8.*a.txt.*http://any.host/handbook.txt";
    standin::Rule broken;
    broken.when = {{"cmd", "DOWNLOAD"}};
    broken.cut = 100;
    server.addRule(broken);
    send(download);
    DatabaseManager::getInstance()->executeUpdate(newString("update download set updatetime = '2001-01-01'"));
    for (const auto& entry : std::filesystem::directory_iterator(file("data/downloadcache/normal")))
        last_write_time(entry, entry.last_write_time() - std::chrono::days(9));
    send(download);
    CacheManager::getInstance()->cleanStaleData();
    server.reset();
    send(download);
    EXPECT_EQ(server.requests("DOWNLOAD").at(0)["range"], "bytes=200-");
    EXPECT_FALSE(read("data/download/handbook.txt").empty() && read("data/download/a.txt").empty());
}

TEST_F(Caches, ClearingThemLeavesARunningDownloadWhole) {
    startConnected();
    remember("young", 0);
    write("data/download/mine.txt", "x");
    standin::Rule slow;
    slow.when = {{"cmd", "DOWNLOAD"}};
    slow.pace = 2000;
    slow.body = std::string(2000, 'a') + "end";
    server.addRule(slow);
    auto* event = new ExecuteScriptEvent(
        newString("script:download.notes.*UTF-8.*a.txt.*http://any.host/handbook.txt"));
    EventManager::getInstance()->postEvent(ModuleLogic, event);
    RunLoop::main().runWhile([&] { return DownLoadManager::getInstance()->downloading().isEmpty(); }, 120);
    send("script:clearallcache");
    EXPECT_FALSE(isRemembered("young"));
    EXPECT_EQ(read("data/download/mine.txt"), "x");
    EXPECT_EQ(read("data/download/a.txt").size() + read("data/download/handbook.txt").size(), 2003u);
}

TEST_F(Caches, ClearingThemSetsABrokenOffDownloadBackToItsBeginning) {
    startConnected();
    standin::Rule broken;
    broken.when = {{"cmd", "DOWNLOAD"}};
    broken.cut = 100;
    server.addRule(broken);
    send("script:download.notes.*UTF-8.*a.txt.*http://any.host/handbook.txt");
    const JRef<DownLoadInfo*> task = DownLoadManager::getInstance()->downloading().at<DownLoadInfo*>(0);
    ASSERT_TRUE(task);
    EXPECT_EQ(task->currentSize, 100);
    send("script:clearallcache");
    EXPECT_EQ(DownLoadManager::getInstance()->downloading().length(), 1);
    EXPECT_EQ(task->currentSize, 0);
}
