#include "html/view/files/FileBrowserView.h"

#include "conn/ConnectDelegate.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSURL.h"
#include "view/window/PageFaults.h"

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

void FileBrowserView::removeView() {
    View::removeView();
    if (webView_) webView_->endPage();
}

void FileBrowserView::paint(Graphics* graphics, const RectExt& area) {
    if (offer_ != Nothing) return paintOffer(*graphics, area);
    webView_ ? placeWebView() : openView();
}

/// Of a file that somebody has sent: itself, or the folder that came with it. Empty for any other.
static std::string placeAmongForeign(const std::string& file) {
    for (const char* shared : {"/data/download/", "/data/push/"}) {
        const std::string folder = Utils::rootPath() + shared;
        if (file.starts_with(folder)) return file.substr(0, file.find('/', folder.size()));
    }
    return "";
}

void FileBrowserView::openView() {
    webView_ = std::make_shared<UIWebView>();
    webView_->setScalesPageToFit(true);
    webView_->setDelegate(this);
    placeWebView();
    const std::string address = cText(getPath(getAttribute(AttrSrc), nullptr));
    if (address.starts_with('/')) {
        if (!Utils::isFileExist(newString(address))) return offer(Missing);
        file_ = address;
    }
    // A download or a letter may come from anybody, and a link is enough to carry off what it has read. Only
    // what lies in one folder of these has come together.
    const std::string place = placeAmongForeign(file_);
    const bool isFromOutside = !place.empty();
    if (isFromOutside) webView_->confineTo(place);
    const auto site = NSURL::URLWithString(address);
    const OaSetInfo& server = *Global::getGlobal()->getServerOf(getAppId());
    const auto isAt = [&](const JRef<String*>& host) { return host->equalsIgnoreCase(site->host().c_str()); };
    const bool isOwn = site && !site->host().empty() ? isAt(server.ip_) || isAt(server.bcshost_)
                                                     : !file_.empty() && !isFromOutside;
    shareSession(*webView_, getAppId(), isOwn);
    NSURLRequest request;
    request.url = address.starts_with('/') ? NSURL::fileURLWithPath(address).absoluteString() : address;
    if (!address.empty()) webView_->loadRequest(request);
}

void FileBrowserView::placeWebView() {
    if (!webView_ || !sysView) return;
    webView_->setFrame(CGRect(0, 0, rect.width, rect.height));
    if (webView_->superview() != sysView.get()) sysView->addSubview(webView_);
}

void FileBrowserView::webViewDidMeetFile(UIWebView&, const std::string& url) {
    if (offer_ == Nothing && file_.empty()) openFileOfWebPage(*this, url);
}

void FileBrowserView::webViewDidKeepPage(UIWebView&) {
    reportMissingPage(getAppId());
}

bool FileBrowserView::webViewMayComeFrom(const std::string& origin, const std::string& url, bool) {
    return isOfServer(origin, *Global::getGlobal()->getServerOf(getAppId())) ||
           !leadsToServices(origin, url, getAppId());
}

// ---- Files that no browser shows

void FileBrowserView::webViewDidFailLoad(UIWebView&, const std::string&) {
    if (!file_.empty()) offer(OtherPrograms);
}

void FileBrowserView::offer(Offer offered) {
    offer_ = offered;
    webView_->setHidden(true);
    redrawSelf();
}

void FileBrowserView::paintOffer(Graphics& graphics, const RectExt& area) {
    const int margin = Utils::getPixelByDp(Palette::Margin),
              height = Utils::getPixelByDp(Palette::TouchHeight);
    const JRef<Font*> plain = ResMng::getFont(0, Palette::BodySize);
    RectExt line(area.x + margin, area.y + area.height / 2 - height, area.width - 2 * margin, height);
    graphics.drawSingleLineString(plain,
                                  ResMng::getResVal(offer_ == Missing ? "files.missing" : "files.notshown"),
                                  line, Palette::SecondaryText, AlignCenter, AlignMiddle);
    if (offer_ == Missing) return;
    line.y += height;
    graphics.drawSingleLineString(plain, ResMng::getResVal("files.openelsewhere"), line,
                                  isPressed() ? Palette::AccentPressed : Palette::Accent, AlignCenter,
                                  AlignMiddle);
}

void FileBrowserView::onTap(int) {
    ConnectDelegate::current()->openFileByOtherApp(newString(file_), nullptr);
}
