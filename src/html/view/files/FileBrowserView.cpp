#include "html/view/files/FileBrowserView.h"

#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/device/NSURL.h"
#include "platform/web/UIWebView.h"

FileBrowserView::FileBrowserView(Element* of) : View(of) {
    parseBaseAttribute();
}

SizeExt FileBrowserView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    // No higher than its body: the content scrolls, not the page around it.
    const JRef<View*> body = getIsCurrentViewInBodyOrLeftOrRightContainer();
    const int room = body ? body->rect.height : int(Global::getGlobal()->getCurrentScreenSize().height);
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : room;
    return {rect.width, rect.height};
}

void FileBrowserView::createSysView() {
    View::createSysView();
    placeWebView();
}

void FileBrowserView::paint(Graphics*, const RectExt&) {
    webView_ ? placeWebView() : openView();
}

void FileBrowserView::openView() {
    webView_ = std::make_shared<UIWebView>();
    webView_->setScalesPageToFit(true);
    placeWebView();
    const std::string address = cText(getPath(getAttribute(AttrSrc), nullptr));
    NSURLRequest request;
    request.url = address.starts_with('/') ? NSURL::fileURLWithPath(address).absoluteString() : address;
    if (!address.empty()) webView_->loadRequest(request);
}

void FileBrowserView::placeWebView() {
    if (!webView_ || !sysView) return;
    webView_->setFrame(CGRect(0, 0, rect.width, rect.height));
    if (webView_->superview() != sysView.get()) sysView->addSubview(webView_);
}
