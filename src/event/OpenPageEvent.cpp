#include "event/OpenPageEvent.h"

#include "os/utils/AppFiles.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"

OpenPageEvent* OpenPageEvent::ofFile(const JRef<String*>& address, const JRef<String*>& appId) {
    auto* event = new OpenPageEvent();
    JRef<String*> file = address;
    Utils::getPageParameter(file, *event->params);
    file = Utils::withoutQuery(file);
    event->pageUrl = file;
    event->content = Utils::readTxtFile(file);
    event->basePath = Utils::getFileDirectory(file);
    event->url = Utils::getPageLocation(file);
    event->appId = appId;
    event->isNewPage = true;
    event->sessions = new HashMap();  // what an earlier opening was to bring isn't for this one
    return event;
}
