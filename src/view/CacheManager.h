// What the client keeps in its system database between runs. So far: the values of controls that page scripts
// save under a key.
#pragma once

#include "os/ArrayList.h"
#include "os/String.h"
#include "os/db/DataBase.h"

/// One saved value.
class CacheDataInfo : public Object {
  public:
    JRef<String*> url = new String();  // of the page that saved it
    JRef<String*> key = new String();
    JRef<String*> id = new String();    // of the control
    JRef<String*> type = new String();  // the control's name
    JRef<String*> value = new String();
    JRef<String*> updatetime = new String();
};

/// Rows are found by key and id; the page's address is only kept. Without an id all rows of the key are
/// meant.
class CacheManager : public Object {
  public:
    static CacheManager* getInstance();
    static void releaseInstance();

    bool isExist(const JRef<String*>& url, const JRef<String*>& key, const JRef<String*>& id);
    /// CacheDataInfos; never missing.
    JRef<ArrayList*> query(const JRef<String*>& url, const JRef<String*>& key, const JRef<String*>& id);
    bool insert(const JRef<CacheDataInfo*>& row);
    bool upDate(const JRef<CacheDataInfo*>& row);
    bool deleteData(const JRef<CacheDataInfo*>& row);

  private:
    CacheManager();
    DataBase database_;
};
