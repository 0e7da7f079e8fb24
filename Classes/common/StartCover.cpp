#include "Classes/common/StartCover.h"

#include "conn/Http.h"
#include "conn/request/HttpReqInfo.h"
#include "platform/loop/RunLoop.h"

std::shared_ptr<StartCover> StartCover::put(UIView& over, const std::shared_ptr<UIImage>& picture) {
    const auto cover = std::make_shared<StartCover>(picture);
    cover->setFrame(over.bounds());
    cover->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    cover->setContentMode(UIViewContentMode::ScaleAspectFill);
    cover->setUserInteractionEnabled(true);
    over.addSubview(cover);
    cover->goWhenNothingComes();
    return cover;
}

/// A first page on a server may never come, and then the user needs the settings.
void StartCover::goWhenNothingComes() {
    RunLoop::main().callAfter(1, this, [this] {
        const auto asksForPage = [](const HttpReqInfo& request) { return request.requestType == RequestUrl; };
        if (superview() && Http::getInstance()->findRequest(asksForPage)) return goWhenNothingComes();
        removeFromSuperview();
    });
}
