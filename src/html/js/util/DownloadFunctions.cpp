// Functions of "util" that list, start and remove downloads.
#include "conn/events/DownloadEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/js/client/JSDownloadInfoValue.h"
#include "html/js/engine/JsCallBack.h"
#include "html/js/util/UtilTables.h"
#include "html/js/window/JSWindowValue.h"
#include "os/utils/Files.h"
#include "view/download/DownLoadManager.h"
#include "view/screens/HandedDocuments.h"

namespace {

bool isOnDisk(const DownLoadInfo& file) {
    if (isEmpty(file.path)) return false;
    return Utils::isFileExist(file.path) ||
           Utils::isFileExist(newString("/data/download/" + Utils::getFileShortName(file.name)->str()));
}

/// "1": the unfinished downloads, "2": those and the files, anything else: the files. The newest first.
ScriptValue downloadInfos(ScriptCall& call) {
    const JRef<String*> kind = call.text(0, 1);
    DownLoadManager& manager = *DownLoadManager::getInstance();
    ScriptValue::List infos;
    const auto add = [&infos](const ArrayList& downloads, bool onlyIfOnDisk) {
        for (int i = downloads.length() - 1; i >= 0; --i) {
            DownLoadInfo* download = downloads.at<DownLoadInfo*>(i);
            if (onlyIfOnDisk && !isOnDisk(*download)) continue;
            infos.push_back(JSDownloadInfoValue::downloadInfoClass_.of(new JSDownloadInfoValue(download)));
        }
    };
    if (kind->equals("1") || kind->equals("2")) add(manager.downloading(), false);
    if (!kind->equals("1")) {
        HandedDocuments::keepChanged();
        manager.loadData();
        add(manager.downloaded(), true);
    }
    return infos;
}

/// download(address, path, onSuccess, onFailure, showsProgress)
void download(HtmlPage& page, ScriptCall& call) {
    const JRef<JsCallBack*> caller = new JsCallBack;
    caller->script = call.script();
    caller->payload = page.getUrlPath(call[1].text());
    caller->okFunction = call[2].function();
    caller->cancelFunction = call[3].function();

    auto* event = new DownloadEvent(DownloadEvent::Purpose::Script, page.appId, call[0].text());
    event->charset = isEmpty(page.charset) ? newString("utf-8") : page.charset;
    event->background = call.count() >= 5 && !call[4].truth();
    event->isUnasked = event->background && JSWindowValue::isRepeating(page);
    event->callbackRecord = caller;
    event->pageId = page.uniqueId;
    EventManager::getInstance()->postEvent(ModuleLogic, event);
}

bool clearDownloads(ScriptCall&) {
    HandedDocuments::keepChanged(false);  // what was changed elsewhere goes, too
    Utils::clearDownload();
    return true;
}

}  // namespace

UtilTable downloadFunctions() {
    return {
        {"getDownloadInfos(kind?) -> DownloadInfo[] // '1': unfinished ones, '2': all; without it the "
         "finished, whose url may be missing. What was fetched to a path of your own isn't there: ask new "
         "File(path).exists()",
         downloadInfos},
        {"download(address, path?, done(path)?, failed()?, showsProgress?) // "
         "util.download('http://acme.example/prices.csv', 'sys:data/acme/prices.csv', show). It replaces "
         "what is there. Without a path the file goes to sys:data/download, each time under a new name, "
         "such as (1)prices.csv. A box covers the page until the file has come. Who closes it ends the "
         "download: for large files, or several, let showsProgress be false, and give failed(), as the "
         "user hears of no failure then. What has broken off begins anew: for films on phones take a link "
         "with `download:`, which goes on where it stopped, and find the file by getDownloadInfos()",
         download},
        {"clearDownload() -> true // removes the downloads of all apps, and the documents that the user has "
         "changed",
         clearDownloads},
    };
}
