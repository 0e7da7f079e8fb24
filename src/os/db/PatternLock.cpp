#include "os/db/PatternLock.h"

#include "os/db/DataBase.h"
#include "os/utils/Dates.h"
#include "os/utils/Text.h"

bool Utils::ispatterntimeout(const JRef<String*>& leftAt) {
    DataBase system;
    if (!system.open(newString("system.db3"), true)) return false;
    const JRef<ArrayList*> rows = system.executeQuery("select timeout from PqPasswordTable;");
    if (rows->length() < 2) return false;
    const int minutes = parseToInt(rows->at<ArrayList*>(0)->at<ByteStream*>(0)->toString(), -1);
    return gettimeTimeInterval(gettimestring()) - gettimeTimeInterval(leftAt) >= minutes * int64_t(60);
}
