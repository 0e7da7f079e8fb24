#include "html/view/preview/Preview.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/files/BrowseView.h"
#include "html/view/preview/ServerPictures.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"
#include "os/utils/PopupGeometry.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr int TitleRoom = 48, BelowBar = 30;
constexpr int DimmedPercent = 35;
constexpr unsigned Black = 0xFF000000, White = 0xFFFFFFFF, PressedFill = 0xFF262626;
}  // namespace

int Preview::getPreferredSpan(int axis) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    return axis == 0 ? int(screen.width) : axis == 1 ? int(screen.height) - TitleRoom : 0;
}

SizeExt Preview::setSize(int, int, int, int) {
    rect.width = getPreferredSpan(0);
    rect.height = getPreferredSpan(1);
    return {rect.width, rect.height};
}

RectExt Preview::areaOf(int part) const {
    const int width = rect.width / 2, height = rect.width * 9 / 64;
    return {part == NextPart ? width : 0, rect.height - height - BelowBar, width, height};
}

CGRect Preview::imageArea() const {
    return {0, 0, CGFloat(rect.width), CGFloat(areaOf(PreviousPart).y)};
}

JRef<String*> Preview::linkOf(int part) const {
    return getAttribute(part == NextPart ? AttrNextpage : AttrPrevpage);
}

void Preview::createSysView() {
    const bool isFirst = !sysView;
    View::createSysView();
    if (!sysView) return;
    if (!browseView_) return isFirst ? load() : void();
    browseView_->setFrame(imageArea());
    sysView->addSubview(browseView_);
}

// ---- The picture

void Preview::load() {
    const HtmlPage* page = getPage();
    if (!page) return;
    const JRef<String*> link = UrlUtil::withPlainScheme(getAttribute(AttrSrc));
    if (link->startsWith("imgdata:")) return showImage(UIImage::imageWithData(page->responseData));
    const std::string address = ServerPictures::addressOf(*this, link);
    isLoading_ = ServerPictures::isRemote(address);
    if (isLoading_) return ServerPictures::request(*this, address, ServerPictures::Purpose::Plain);
    if (const JRef<ImageExt*> image = getJImage(address.c_str(), true)) showImage(image->getImage());
}

void Preview::setImageBody(const JRef<ByteStream*>& body) {
    const JRef<ImageExt*> image = ImageExt::LoadImageFromData(body);
    showImage(image ? image->getImage() : nullptr);
}

void Preview::setNSImageBody(const NSData& data, bool, const JRef<String*>&, bool) {
    const auto image = UIImage::imageWithData(data);
    mayStillCome_ = !image && (data.isNil() || data.length() > 0);
    showImage(image);
}

void Preview::childViewOnStart() {
    if (!std::exchange(mayStillCome_, false)) return;
    load();
    redrawSelf();
}

void Preview::showImage(const std::shared_ptr<UIImage>& image) {
    isLoading_ = false;
    redrawSelf();
    if (!image || !sysView) return;
    if (browseView_) return browseView_->SetImage(image);
    browseView_ = std::make_shared<BrowseView>(imageArea(), image);
    sysView->addSubview(browseView_);
}

void Preview::paint(Graphics* graphics, const RectExt& area) {
    graphics->fillRectangle(Black, area);
    if (!browseView_) {
        JRef<String*> text = isLoading_ ? ResMng::getResVal("common.imgloading") : getAttribute(AttrAlt);
        if (isEmpty(text)) text = ResMng::getResVal("common.readimgfail");
        const JRef<Font*> font =
            ResMng::getFont(style.getFontStyle(0), style.getFontsize(Palette::DetailSize, false));
        graphics->drawString(font, WrappedText::within(*font, text, area.width, area.height), area,
                             style.getFontcolor(White), AlignCenter | AlignMiddle);
    }
    for (const int part : {PreviousPart, NextPart}) {
        if (isPressed(part)) graphics->fillRectangle(PressedFill, areaOf(part));
        const JRef<ImageExt*> sign =
            getJImageFromBundle(part == NextPart ? "attachbrowser_next.png" : "attachbrowser_prev.png");
        if (!sign) continue;
        if (isEmpty(linkOf(part))) sign->setAlpha(DimmedPercent);
        graphics->drawImage(sign,
                            Utils::getCenterImageRect(areaOf(part), sign->getWidth(), sign->getHeight()));
    }
}

// ---- The buttons

int Preview::partAt(PointExt point) {
    for (const int part : {PreviousPart, NextPart})
        if (areaOf(part).contains(point.x, point.y) && !isEmpty(linkOf(part))) return part;
    return DeadPart;
}

int Preview::handlePenUpEvent(PenUpEvent& event) {
    const int part = isPressed() ? partAt(pointOf(event)) : DeadPart;
    cancelPress();
    if (part != DeadPart) {
        ServerPictures::request(*this, ServerPictures::addressOf(*this, linkOf(part)),
                                ServerPictures::Purpose::PreviewPage);
    }
    return 1;
}
