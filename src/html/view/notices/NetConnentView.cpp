#include "html/view/notices/NetConnentView.h"

#include "conn/HttpResponseProgressInfo.h"
#include "html/HtmlPage.h"
#include "os/global/ResMng.h"
#include "view/progress/ProgressManager.h"

void NetConnentView::processHttpResponseProgressInfo(const JRef<HttpResponseProgressInfo*>& info) {
    if (!info) return;
    constexpr auto kind = ProgressManager::ByScript::NetConnectView;
    ProgressManager& boxes = *ProgressManager::getInstance();
    HtmlPage* const page = info->page.get();
    const std::string caption = cText(info->text);
    if (info->kind == ProgressStarted) {
        boxes.show(false, page, kind);  // a script that forgets to end the wait must not lock the user out
        boxes.setMessage(caption.empty() ? ResMng::getResVal("http.conserver")->str() : caption, page, kind);
    } else if (info->kind == ProgressEnded) {
        boxes.hiddenProgressDialog(page, kind);
    } else if (info->kind == ProgressCaption && !caption.empty()) {
        boxes.setMessage(caption, page, kind);
    }
}
