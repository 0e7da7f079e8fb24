#include "html/view/native/UIImageViewBridge.h"

#include "event/ViewEvents.h"
#include "html/view/native/EventSender.h"
#include "platform/net/ImageLoader.h"

void UIImageViewBridge::setImageWithURL(const std::string& url, const std::shared_ptr<UIImage>& placeholder,
                                        unsigned options) {
    if (placeholder) setImage(placeholder);
    const unsigned load = ++loadId_;
    ImageLoader::load(url, static_cast<int>(options), this, [this, load](const std::shared_ptr<UIImage>& image) {
        if (load == loadId_) finished(image);
    });
}

void UIImageViewBridge::processDirectNetImage(const std::string& source) {
    setImageWithURL(source, nullptr, Normal);
}

void UIImageViewBridge::finished(const std::shared_ptr<UIImage>& image) {
    const auto self = weak_from_this().lock();
    if (image) setImage(image);
    NetWorkImageShowFinishedEvent event(this, !image);
    sendEvent(moduleview_, event);
}
