#include "html/view/notices/NetConnentView.h"

#include "conn/HttpResponseProgressInfo.h"
#include "os/global/ResMng.h"
#include "platform/device/UIApplication.h"
#include "platform/dialogs/ProgressIndicator.h"
#include "platform/views/UIWindow.h"

NetConnentView::~NetConnentView() {
    hide();
}

void NetConnentView::processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info) {
    if (!info) return;
    const std::string caption = cText(info->text);
    if (info->kind == ProgressStarted) {
        show(caption.empty() ? ResMng::getResVal("http.conserver")->str() : caption);
    } else if (info->kind == ProgressEnded) {
        hide();
    } else if (info->kind == ProgressCaption && box_ && !caption.empty()) {
        box_->setLabelText(caption);
    }
}

void NetConnentView::show(const std::string& caption) {
    if (!box_) box_ = ProgressIndicator::showInView(UIApplication::sharedApplication().keyWindow());
    if (!box_) return;
    box_->setLabelText(caption);
    // A script that forgets to end the wait must not lock the user out. Only by the button: who is impatient
    // taps where "Send" was, and would send once more.
    box_->setCancelled([this] { hide(); }, ProgressIndicator::Cancel::ByButton);
}

void NetConnentView::hide() {
    if (const auto box = std::exchange(box_, nullptr)) {
        box->setCancelled(nullptr);
        box->hide(true);
    }
}
