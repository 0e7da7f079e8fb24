#include "html/js/window/JSLogValue.h"

#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"

static bool isFromToday(const std::string& path) {
    static std::string lastDay;  // of a line: at midnight the disk's clock may be another
    const NSDateFormatter day("yyyy-MM-dd");
    const std::string today = day.stringFromDate(NSDate::date());
    if (std::exchange(lastDay, today) == today) return true;
    const auto changed = NSFileManager::modificationDate(path);
    return !changed || day.stringFromDate(*changed) == today;
}

static ScriptValue writeLine(JSLogValue&, ScriptCall& call) {
    if (call.count() != 2) return call.fail();
    const std::string time = NSDateFormatter("YYYY-MM-dd hh:mm:ss:SSS").stringFromDate(NSDate::date());
    const std::string line =
        time + "    [" + call[0].text()->str() + "]    " + call[1].text()->str() + "\r\n";
    std::printf("%s", line.c_str());

    const std::string path = Utils::getSysFilePath("sys:vantroLog.txt")->str();
    if (!isFromToday(path)) NSFileManager::removeItem(path);
    const std::string byteOrderMark = NSFileManager::fileExistsAtPath(path) ? "" : "\xEF\xBB\xBF";
    NSFileManager::appendToFile(path, byteOrderMark + line);
    return {};
}

const ScriptClass JSLogValue::logClass_{
    .name = "Log",
    .methods = {{"i(tag, text) // Log.i('save', 'done') writes a line into vantroLog.txt", writeLine}},
};
