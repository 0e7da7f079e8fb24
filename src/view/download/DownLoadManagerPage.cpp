// The list of downloads as a page of the client, and what its rows do.
#include "conn/ConnectDelegate.h"
#include "os/base/HashMap.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Images.h"
#include "os/utils/Paths.h"
#include "os/utils/Text.h"
#include "platform/device/NSFileManager.h"
#include "view/download/DownLoadManager.h"

namespace {

/// A row for each visible entry. The state is that of its tab, not the entry's own.
std::string rows(const ArrayList& entries, const char* style, int state) {
    std::string markup;
    for (int i = 0; i < entries.length(); ++i) {
        const DownLoadInfo& entry = *entries.at<DownLoadInfo*>(i);
        if (!entry.visible) continue;
        const auto add = [&markup](const char* name, const std::string& value) {
            markup += std::string(" ") + name + "=\"" + value + "\"";
        };
        const std::string number = std::to_string(entry.number);
        markup += std::string("<trans") + style;
        add("id", number);
        add("name", number);
        add("icon", Utils::getIcoName(Utils::getFileExtByString(entry.name)->c_str())->str());
        add("filename", Utils::escapexml(entry.name)->str());
        add("cb", std::to_string(entry.currentSize));
        add("tb", std::to_string(entry.totalSize));
        add("state", std::to_string(state));
        markup += " />";
    }
    return markup;
}

/// The downloaded file with that number, or none.
DownLoadInfo* find(const ArrayList& entries, const JRef<String*>& number) {
    const int wanted = Utils::parseToInt(number, -1);
    for (int i = 0; i < entries.length() && wanted >= 0; ++i)
        if (entries.at<DownLoadInfo*>(i)->number == wanted) return entries.at<DownLoadInfo*>(i);
    return nullptr;
}

}  // namespace

JRef<String*> DownLoadManager::getCurrentTabName() const {
    return currentTabName_ ? currentTabName_ : newString("null");
}

JRef<String*> DownLoadManager::reWriteXml() {
    loadData();
    HashMap values;
    values.put("downloading", rows(downloading_, " style=\"margin:0;\"", DownloadRunning).c_str());
    values.put("downloadingCount", std::to_string(downloading_.length()).c_str());
    values.put("downloaded", rows(downloaded_, "", DownloadFinished).c_str());
    values.put("downloadTabName", getCurrentTabName()->c_str());
    return Utils::processHtmlFile(ResMng::getXmlVal("downloadmanager", "xhtml"), values);
}

void DownLoadManager::reloadPage() {
    ConnectDelegate::current()->reloadDownloadScreen();
}

void DownLoadManager::processRemoveFileAndTask(const JRef<String*>& number, const JRef<String*>& tabName) {
    currentTabName_ = tabName;
    processRemoveFileAndTask(number);
}

void DownLoadManager::processRemoveFileAndTask(const JRef<String*>& number) {
    if (find(downloading_, number)) return;
    const JRef<DownLoadInfo*> file = find(downloaded_, number);
    if (!file) return;
    downloaded_.remove(file);
    Utils::deleteFile(file->path->c_str());
    reloadPage();
}

JRef<String*> DownLoadManager::processOpenFile(const JRef<String*>& number) const {
    const DownLoadInfo* file = find(downloaded_, number);
    return file ? file->path : nullptr;
}

JRef<DownLoadInfo*> DownLoadManager::processSaveFile(const JRef<String*>& number) const {
    return find(downloaded_, number);
}

void DownLoadManager::checkIsDownloadingAndShow(const JRef<String*>& id) {
    ConnectDelegate::current()->showDownloads();
    if (const JRef<DownLoadInfo*> task = findDownloading(id)) task->isPausedByUser = false;
}
