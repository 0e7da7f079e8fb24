#include "html/preview/PreviewCtrlInfo.h"

#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "html/preview/PreviewManager.h"
#include "html/preview/PreviewPages.h"
#include "html/view/core/View.h"
#include "markup/HtmlIds.h"
#include "os/global/ResMng.h"
#include "view/window/PageCallBack.h"

namespace {

void tellOutdated() {
    Utils::showToast(ResMng::getResVal("connection.keptdocument"), 3);
}

void fetchAhead(const PreviewDataInfo& shown, int number, bool tells) {
    const JRef<PreviewDataInfo*> request = new PreviewDataInfo();
    request->url = shown.url;
    request->pageNum = newString(std::to_string(number));
    request->appId = shown.appId;
    request->pageUrl = shown.pageUrl;
    request->charset = shown.charset;
    request->previewType = shown.previewType;
    request->extra = shown.extra;
    request->formEvent = shown.formEvent;
    request->isReadahead = true;
    request->showLoading = tells;
    PreviewManager::getInstance()->processPreviewRequest(request);
}

void fetchNeighbours(const PreviewDataInfo& shown) {
    const auto is = [&shown](const char* type) { return shown.previewType->equals(type); };
    if (shown.isSignature || !(is(PreviewType::Text) || is(PreviewType::Image) || is(PreviewType::Sheet)))
        return;
    const int number = shown.pageNum->parseToInt(0);
    if (number > 1) fetchAhead(shown, number - 1, false);
    if (number < shown.totalPage->parseToInt(0)) fetchAhead(shown, number + 1, true);
}

}  // namespace

PreviewCtrlInfo* PreviewCtrlInfo::getInstance() {
    static PreviewCtrlInfo instance;
    return &instance;
}

void PreviewCtrlInfo::drawPreviewWindow(const JRef<PreviewDataInfo*>& page) {
    const JRef<View*> view = page->callerView.get();
    // It was closed meanwhile, or taken out of its page while a script still holds it.
    if (page->callerView.isGone() || (view && !view->getPage())) return;
    auto* inPlace = dynamic_cast<PreviewPageRole*>(view.get());
    const bool isSheet = page->previewType->equals(PreviewType::Sheet);
    const bool isSheetData = isSheet && page->dataType->equals("0");
    // The list that a row stands in stays below its preview.
    const bool isRow = view && (view->getTagType() == TagListitem || view->getTagType() == TagItem);
    if (isRow) return openPage(*page, true, view->getPage()->uniqueId);

    if (view && (isSheetData || (inPlace && !isSheet && !inPlace->showsType(page->previewType))))
        openPage(*page, false, view->getPage()->uniqueId);
    else if (inPlace) {
        inPlace->setPrewFilePath(page->dataType, page->previewFile, page->pageNum, page->appId);
        if (page->isOutdated) tellOutdated();
    } else
        openPage(*page, page->targetFlag != 0, page->pageUrl);
    fetchNeighbours(*page);
}

void PreviewCtrlInfo::openPage(const PreviewDataInfo& page, bool isNewPage, const JRef<String*>& referrerId) {
    auto* event = new OpenPageEvent();
    event->content = getHtmlPageXhtml(page, *event->params);
    if (page.extra) event->params->put(newString("previewparam"), page.extra);
    if (page.formEvent) {
        const JRef<PreviewedForm*> kept = new PreviewedForm();
        kept->form = page.formEvent;
        event->params->put(newString(PreviewedForm::Parameter), kept);
    }
    event->isNewPage = isNewPage;
    event->sourceModule = ModuleConnect;  // a server has answered: another page may have come since
    event->appId = page.appId;
    event->referrerId = referrerId;
    if (page.isOutdated) event->opened = new PageCallBack(tellOutdated);
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

JRef<String*> PreviewCtrlInfo::getHtmlPageXhtml(const PreviewDataInfo& page, HashMap& map) {
    if (page.previewType->equals(PreviewType::Archive)) return PreviewPages::ofArchive(page);
    if (!page.previewType->equals(PreviewType::Sheet) || page.isRendered())
        return PreviewPages::ofDocument(page);
    return PreviewPages::ofSheetData(page, map);
}
