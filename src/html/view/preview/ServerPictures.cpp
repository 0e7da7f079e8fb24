#include "html/view/preview/ServerPictures.h"

#include "conn/Http.h"
#include "conn/events/ConnentURLEvent.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "os/image/ImageManager.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "platform/media/PictureFile.h"

static JRef<String*> appOf(View& view) {
    const HtmlPage* page = view.getPage();
    return page ? page->appId : nullptr;
}

std::string ServerPictures::addressOf(View& view, const JRef<String*>& link) {
    HtmlPage* page = view.getPage();
    return page && !isEmpty(link) ? cText(page->getUrlPath(link)) : "";
}

bool ServerPictures::isRemote(const std::string& address) {
    return address.starts_with("http") || address.starts_with("cache@");
}

std::string ServerPictures::fileOf(View& view, const std::string& address) {
    std::string file = address;
    if (isRemote(address)) {
        const JRef<ImageData*> cached =
            ImageManager::getInstance()->getImageDataInfo(newString(address), appOf(view));
        file = cached ? cText(cached->cacheFile) : "";
    }
    if (!file.empty()) file = Utils::allowedPath(file);
    return NSFileManager::fileExistsAtPath(file) ? file : "";
}

void ServerPictures::request(View& view, const std::string& address, Purpose purpose) {
    HtmlPage* page = view.getPage();
    // Nothing is seen of it, so people tap again: the page would open twice.
    const bool isUnderWay =
        purpose == Purpose::PreviewPage && Http::getInstance()->findRequest([&view](const HttpReqInfo& one) {
            return one.pageFlag && one.callerView.get() == &view;
        });
    if (!page || isUnderWay) return;
    auto* event = new ConnentURLEvent(page->appId, RequestUrl);
    event->params->put("url", address.c_str());
    event->params->put("appid", cText(page->appId));
    event->params->put("photoid", address.c_str());
    if (purpose == Purpose::AlbumPhoto) event->params->put("isalbum", "1");
    if (purpose == Purpose::ReadAhead) event->params->put("isReadahead", 1);
    event->page = page;
    event->pageUrl = page->uniqueId;
    event->callerView = &view;
    event->imageRequest = event->background = true;
    event->pageFlag = purpose == Purpose::PreviewPage;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}

bool ServerPictures::keep(View& view, const NSData& answer, const JRef<String*>& address) {
    if (PictureFile::isPicture(answer) && PictureFile::isWhole(answer))
        ImageManager::getInstance()->insertDataBase(answer, address, appOf(view));
    return !fileOf(view, cText(address)).empty();
}

void ServerPictures::cancel(View& view) {
    Http::getInstance()->findRequest([&view](const HttpReqInfo& pending) {
        if (pending.callerView.get() != &view) return false;
        auto* event = new HttpReqEvent(pending.appId, RequestInterrupt);
        event->refId = pending.requestId;
        event->background = true;
        EventManager::getInstance()->postEvent(ModuleConnect, event);
        return false;  // there may be more
    });
}
