// Which picture the client shows while it starts.
#include "os/base/DateTime.h"
#include "os/db/DataBase.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/StoredPaths.h"
#include "os/utils/Text.h"
#include "platform/device/Language.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSUserDefaults.h"
#include "platform/device/UIDevice.h"
#include "platform/device/UIScreen.h"

namespace {

/// The newest picture that the server announced for now.
JRef<String*> announcedPicture() {
    DataBase database;
    if (!database.open(newString("system.db3"), false) ||
        !database.isTableExit(newString("StartupInfoTab"))) {
        return nullptr;
    }
    const int64_t now = DateTime::getCurrentTimeSeconds();
    const JRef<ArrayList*> rows = database.executeQuery(
        "select filename from StartupInfoTab where starttime < ? and endtime > ? order by updatetime desc;",
        {now, now});
    if (rows->length() < 2) return nullptr;
    const auto* name = rows->at<ArrayList*>(0)->at<ByteStream*>(0);
    if (!name || !Utils::isSingleName(name->c_str())) return nullptr;
    return Utils::getSysFilePath(("sys:data/startupimg/" + std::string(name->c_str()) + ".png").c_str());
}

std::string shippedPicture() {
    if (UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad)
        return Language::picture("defaultimg_en.jpg", "defaultimg.jpg");
    if (UIScreen::mainScreen().coveredByStatusBar() == 0) return "defaultimg.jpg";
    return UIScreen::mainScreen().bounds().size.height < 568 ? "defaultimgfor480.jpg"
                                                             : "defaultimgfor568.jpg";
}

}  // namespace

void Utils::forgetAnnouncedPictures() {
    DataBase database;
    if (!database.open(newString("system.db3"), false) || !database.isTableExit(newString("StartupInfoTab")))
        return;
    database.executeUpdate("delete from StartupInfoTab;");
    NSFileManager::removeItem(Utils::rootPath() + "/data/startupimg");
}

JRef<String*> Utils::getStartupimgPath() {
    const std::string chosen =
        NSUserDefaults::standardUserDefaults().stringForKey("DEFAULTIMAGEFORPROGROMSTARTRUNNING");
    // The last one is the waiting picture of an app that opens in place of the desktop.
    for (const JRef<String*>& picture : {newString(chosen), storedPath(newString(chosen), {"apps", "data"}),
                                         announcedPicture(), getSysFilePath("data/sys/Default.png")}) {
        if (!isEmpty(picture) && isFileExist(picture)) return picture;
    }
    return newString(shippedPicture());
}
