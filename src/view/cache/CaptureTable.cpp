#include "view/cache/CaptureTable.h"

#include "os/base/Texts.h"
#include "platform/loop/NSDate.h"
#include "view/cache/CacheManager.h"

CaptureTable::CaptureTable(const char* name)
    : exists_(database_.open(newString("system.db3"), true) && database_.isTableExit(newString(name))) {}

bool CaptureTable::beginWriting(const char* createStatement) {
    exists_ = exists_ || database_.executeUpdate(createStatement);
    return begin();
}

CaptureTable::Rows CaptureTable::query(const char* sql, const SqlValues& values) {
    if (!exists_) return {};
    const JRef<ArrayList*> answer = database_.executeQuery(sql, values);
    Rows rows;
    for (int i = 0; i < answer->length() - 1; ++i) {  // the last one names the columns
        const ArrayList& columns = *answer->at<ArrayList*>(i);
        std::vector<std::string>& row = rows.emplace_back();
        for (int column = 0; column < columns.length(); ++column)
            row.push_back(textOf(columns.at<Object*>(column)));
    }
    return rows;
}

bool CaptureTable::update(const char* sql, const SqlValues& values) {
    return exists_ && database_.executeUpdate(sql, values);
}

int64_t CaptureTable::now() {
    return static_cast<int64_t>(NSDate::date().timeIntervalSince1970());
}

int64_t CaptureTable::staleBefore() {
    return now() - CacheManager::cacheDays() * CacheManager::SecondsOfDay;
}
