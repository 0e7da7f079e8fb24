#include "html/view/text/UIImageViewBridge.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "html/view/core/native/EventSender.h"
#include "os/net/UrlUtil.h"

std::string UIImageViewBridge::addressToFetch(View& view, const JRef<String*>& link) {
    if (isEmpty(link) || link->equals("none")) return {};
    HtmlPage* page = view.getPage();
    const std::string address = cText(page ? page->getUrlPath(link->trim()) : link);
    return UrlUtil::isOnNetwork(address) ? address : std::string();
}

void UIImageViewBridge::setImageWithURL(const std::string& url, const std::shared_ptr<UIImage>& placeholder,
                                        unsigned options) {
    url_ = url;
    options_ = options;
    const auto self = std::static_pointer_cast<UIImageView>(shared_from_this());
    const auto* view = dynamic_cast<View*>(moduleview_.get());
    const HtmlPage* page = view ? view->getPage() : nullptr;
    ImageLoader::setImageWithURL(
        self, UrlUtil::withPlainScheme(url), placeholder, static_cast<int>(options),
        [this](const std::shared_ptr<UIImage>& image) {
            NetWorkImageShowFinishedEvent event(this, !image);
            sendEvent(moduleview_, event);
        },
        page ? cText(page->appId) : "");
}

void UIImageViewBridge::askAgain() {
    if (mayStillCome) setImageWithURL(url_, image(), options_);
}

bool UIImageViewBridge::isAwaited() const {
    const auto* view = dynamic_cast<const View*>(moduleview_.get());
    const HtmlPage* page = view ? view->getPage() : nullptr;
    return !page || page->life() == HtmlPage::Life::Coming || page->life() == HtmlPage::Life::Awake;
}
