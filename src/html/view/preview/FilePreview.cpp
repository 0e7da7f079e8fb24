#include "html/view/preview/FilePreview.h"

#include <cmath>

#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/preview/PreviewManager.h"
#include "html/view/album/AlbumView.h"
#include "html/view/core/Option.h"
#include "html/view/menus/PopupMenu.h"
#include "html/view/preview/PreviewBar.h"
#include "html/view/preview/ServerPictures.h"
#include "html/view/preview/signatureViewController.h"
#include "markup/AttributeSet.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/utils/Images.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSURL.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIFont.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/NSTimer.h"
#include "platform/media/PictureFile.h"
#include "platform/views/Display.h"
#include "platform/web/UIWebView.h"

namespace {

constexpr int MostListedPages = 200;
constexpr CGFloat PhotoDetail = 2;  // how far a photo can be enlarged before it blurs
constexpr unsigned White = 0xFFFFFFFF, Black = 0xFF000000;

/// The first and the last of the pages that the chooser offers.
std::pair<int, int> listedPages(int current, int total) {
    if (total <= MostListedPages || current < MostListedPages) return {1, std::min(total, MostListedPages)};
    return {current - (MostListedPages / 2 - 1), current + std::min(MostListedPages / 2, total - current)};
}

/// The album that has opened the page, if it is still there.
AlbumView* albumOf(const HtmlPage* page) {
    return page ? dynamic_cast<AlbumView*>(page->callerView.get()) : nullptr;
}

/// Servers hand on the text of a document as its author has saved it.
std::string textOfPage(const std::string& file) {
    return Utils::inUtf8(Utils::readTxtFile(newString(file)))->str();
}

/// A page of text that the pen can write on, also below a short one.
std::shared_ptr<UIImage> paintedPage(const std::string& text, CGSize room) {
    constexpr CGFloat Margin = Palette::Margin, Head = 48, Sharpness = 2, MostPixels = 16000;
    const UIFont font = UIFont::systemFontOfSize(Palette::BodySize);
    const CGFloat width = room.width - 2 * Margin, lines = sizeWithFont(text, font, {width, 1e6}).height;
    const CGRect page(0, 0, room.width, std::max(Head + std::ceil(lines) + Margin, room.height));
    CGBitmapContext paper(page.size, std::min(Sharpness, MostPixels / page.size.height), true);
    paper.setFillColor(UIColor::whiteColor());
    paper.fillRect(page);
    paper.setFillColor(toUIColor(Palette::Text));
    paper.drawText(text, {Margin, Head, width, std::ceil(lines)}, font);  // below the button that closes
    return paper.makeImage();
}

}  // namespace

FilePreview::FilePreview(Element* of)
    : View(of),
      isAlbum_(attributes->getAttribute_Bool(AttrIsalbum, false)),
      isPenEditing_(attributes->getAttribute_Bool(AttrPdfedit, false)),
      previewType_(getAttribute(AttrPreviewtype)->trim()),
      dataType_(getAttribute(AttrDatatype)),
      caption_(getAttribute(AttrCaption)),
      currentPage_(std::max(1, attributes->getAttribute_Int(AttrCurpage, 1))),
      totalPages_(std::max(1, attributes->getAttribute_Int(AttrTotalpage, 1))) {
    // A picture is seen alone at first: a tap brings the bar and the way out.
    barShown = isPenEditing_ || content() != Content::Picture;
    if (HtmlPage* page = getPage()) page->setIsPreViewPage(true);
}

FilePreview::~FilePreview() {
    if (captionTimer) captionTimer->invalidate();
    if (reading_) reading_->cancel();
}

// ---- Layout

FilePreview::Content FilePreview::content() const {
    if (isAlbum_ || isType(PreviewType::Image)) return Content::Picture;
    const bool isSigned = isPenEditing_ && !attributes->getAttribute_Bool(AttrPdfeditreadonly, false);
    if (isType(PreviewType::Text)) return isSigned ? Content::Picture : Content::Text;
    return isType(PreviewType::Sheet) && dataType_->equals("1") ? Content::WebPage : Content::None;
}

SizeExt FilePreview::setSize(int availableWidth, int availableHeight, int, int) {
    const int screenHeight = int(Global::getGlobal()->getCurrentScreenSize().height);
    rect.width = availableWidth;
    rect.height = availableHeight > 0 ? std::min(availableHeight, screenHeight) : screenHeight;
    // The page's table shows the sheet; this only turns its pages.
    if (isType(PreviewType::Sheet) && content() == Content::None)
        rect.height = totalPages_ > 1 ? Utils::getPixelByDp(PreviewBar::HeightDp) : 0;
    return {rect.width, rect.height};
}

void FilePreview::createSysView() {
    const bool isFirst = !sysView;
    View::createSysView();
    if (!sysView) return;
    if (browseView_) {
        sysView->insertSubview(browseView_, 0);
        browseView_->setFrame(sysView->bounds());
    } else if (isFirst) {
        source_ = ServerPictures::addressOf(*this, getAttribute(AttrSrc));
        loadPreviewImg();
    }
    drawOperatBtn();
    drawCaption();
    placePicker();
}

void FilePreview::paint(Graphics* graphics, const RectExt& area) {
    if (!host_ && getPage() && getPage()->getHostWindow())
        host_ = std::make_unique<signatureViewController>(*getPage()->getHostWindow());
    const unsigned background = isAlbum_ ? style.getBackgroundColor(0) : 0;
    graphics->fillRectangle(background >> 24 ? background : White, area);
    if (browseView_ || attributes->getAttribute_Bool(AttrPagebar, false)) return;
    graphics->drawString(ResMng::getFont(1, Palette::DetailSize), ResMng::getResVal("common.imgloading"),
                         area, style.getFontcolor(Black), AlignCenter | AlignMiddle);
}

// ---- Content

void FilePreview::loadPreviewImg() {
    if (content() != Content::Picture) return drawPreFile();
    const std::string file = ServerPictures::fileOf(*this, source_);
    if (isType(PreviewType::Text) && !isAlbum_)
        return showImage(paintedPage(textOfPage(source_), rect.GetCGRect().size));
    if (!isAlbum_ && !file.empty()) return showImage(UIImage::imageWithContentsOfFile(file));
    if (!image_) {
        const std::string icon = ServerPictures::addressOf(*this, getAttribute(AttrIconsrc));
        AlbumView* album = albumOf(getPage());
        // The album has read its thumbnail already, which may be a whole photo.
        showImage(album ? album->standInOfShownPhoto()
                        : PictureFile::read(ServerPictures::fileOf(*this, icon), sysView->bounds().size));
    }
    if (!file.empty()) return readPhoto(file);
    if (!ServerPictures::isRemote(source_)) return isAlbum_ ? photoArrived(nullptr) : void();
    using enum ServerPictures::Purpose;
    ServerPictures::request(*this, source_, isAlbum_ ? AlbumPhoto : Plain);
}

void FilePreview::readPhoto(const std::string& file) {
    if (reading_) reading_->cancel();
    const CGFloat side = std::max(rect.width, rect.height);  // the device may turn
    reading_ = PictureFile::readLater(file, {side, side}, PictureFile::Fit::Inside,
                                      PhotoDetail * Display::main().pixelScale(),
                                      [this](const std::shared_ptr<UIImage>& photo) { photoArrived(photo); });
}

void FilePreview::showPhoto(const std::string& address, const JRef<String*>& caption,
                            const JRef<String*>& title, const std::shared_ptr<UIImage>& standIn) {
    if (reading_) reading_->cancel();
    source_ = address;
    caption_ = caption;
    if (HtmlPage* page = getPage()) page->setName(title);
    standIn ? showImage(standIn) : showNothing();
    loadPreviewImg();
}

void FilePreview::setImageBody(const JRef<ByteStream*>& body) {
    if (const JRef<ImageExt*> image = ImageExt::LoadImageFromData(body)) showImage(image->getImage());
}

void FilePreview::setNSImageBody(const NSData& data, bool, const JRef<String*>& address, bool mayBeKept) {
    const bool isShown = cText(address) == source_;
    if (isAlbum_ && mayBeKept && ServerPictures::keep(*this, data, address) && isShown)
        return readPhoto(ServerPictures::fileOf(*this, source_));
    if (isShown) photoArrived(UIImage::imageWithData(data));
}

void FilePreview::photoArrived(std::shared_ptr<UIImage> photo) {
    // Without anything to see no swipe would lead on.
    if (!photo && !browseView_) photo = UIImage::imageNamed("errorimage.png");
    if (!isAlbum_ || !photo || !browseView_) return showImage(photo);
    image_ = enlarged(photo);
    browseView_->sharpen(image_);  // its stand-in may have been enlarged already
}

void FilePreview::showImage(const std::shared_ptr<UIImage>& image) {
    if (!image) return;
    image_ = isAlbum_ ? enlarged(image) : image;
    drawPreFile();
}

/// A photo is at least as large as its place.
std::shared_ptr<UIImage> FilePreview::enlarged(const std::shared_ptr<UIImage>& photo) const {
    const CGSize size = photo->size();
    const double zoom = std::min(rect.width / size.width, rect.height / size.height);
    return zoom > 1 ? Utils::imageZoom(photo, std::max(1, int(size.width * zoom)), 0) : photo;
}

void FilePreview::showNothing() {
    image_ = nullptr;
    setDrawing(false);
    if (const auto shown = std::exchange(browseView_, nullptr)) shown->removeFromSuperview();
    redrawSelf();
}

template <class Shown>
void FilePreview::makeBrowseView(const Shown& shown) {
    browseView_ = std::make_shared<BrowseView>(sysView->bounds(), shown);
    browseView_->setCtrl(WeakRef<BrowseViewOwner>(this));
    browseView_->setImgFilePreviewMode(content() != Content::WebPage);
    sysView->insertSubview(browseView_, 0);
    applyPenStyle();
    redrawSelf();
}

void FilePreview::drawPreFile() {
    if (!sysView) return;
    if (content() == Content::Picture) {
        browseView_ ? browseView_->SetImage(image_) : makeBrowseView(image_);
        using enum BrowseView::Fill;  // a text may have been painted for a wider screen
        browseView_->setFillsWidth(!isPenEditing_ ? None : isType(PreviewType::Text) ? All : Narrow);
    } else if (content() == Content::Text) {
        const std::string text = textOfPage(source_);  // none on a page of pictures
        browseView_ ? browseView_->setContent(text) : makeBrowseView(text);
    } else if (const std::string file = ServerPictures::fileOf(*this, source_);
               content() == Content::WebPage && !file.empty()) {
        NSURLRequest request;
        request.url = NSURL::fileURLWithPath(file).absoluteString();
        browseView_ ? browseView_->setRequest(request) : makeBrowseView(request);
    }
}

// ---- Turning pages

int FilePreview::turnBy(int step) {
    if (!isAlbum_) return step < 0 || canGetNextPage() ? turnTo(currentPage_ + step) : 0;
    if (captionTimer) captionTimer->invalidate();
    captionShown = false;
    drawCaption();
    AlbumView* album = albumOf(getPage());
    if (album) album->getLargerImage(*this, step > 0);
    if (browseView_) browseView_->setPageDirection(0);  // at either end nothing has come in
    return 1;
}

int FilePreview::turnTo(int pageNumber) {
    if (pageNumber < 1 || pageNumber > totalPages_ || pageNumber == currentPage_) return 0;
    sendHttpRequest(pageNumber, previewType_);
    return 1;
}

void FilePreview::sendHttpRequest(int pageNumber, const JRef<String*>& type) {
    const HtmlPage* page = getPage();
    if (!page) return;
    const JRef<PreviewDataInfo*> request = new PreviewDataInfo();
    request->url = getAttribute(AttrUrl);  // no link: the "(1)" of an archive's entry is no style
    request->pageNum = newString(std::to_string(pageNumber));
    request->isSignature = isPenEditing_;
    request->isReadonly = attributes->getAttribute_Bool(AttrPdfeditreadonly, false);
    request->appId = getAppId();
    request->previewType = type;
    request->pageUrl = page->uniqueId;
    request->callerView = this;
    request->fileName = getAttribute(AttrFilename);
    request->extra = dynamic_cast<HashMap*>(page->params->get(newString("previewparam")).get());
    PreviewManager::getInstance()->processPreviewRequest(request);
}

void FilePreview::setPrewFilePath(const JRef<String*>& dataType, const JRef<String*>& file,
                                  const JRef<String*>& pageNum, const JRef<String*>& /*appId*/) {
    const int before = std::exchange(currentPage_, std::max(1, pageNum->parseToInt(currentPage_)));
    source_ = ServerPictures::addressOf(*this, file);
    dataType_ = dataType;
    if (!sysView) return;
    if (browseView_) {
        browseView_->setPageDirection(currentPage_ == before ? 0 : currentPage_ > before ? 1 : 2);
        browseView_->clear(UIColor::clearColor());
    }
    const std::shared_ptr<UIImage> shown = image_;
    loadPreviewImg();
    // Rather nothing than the page before under the new number, where it could be signed.
    if (shown && image_ == shown) showNothing();
    drawOperatBtn();
}

void FilePreview::showPopMenu() {
    const auto [first, last] = listedPages(currentPage_, totalPages_);
    ArrayList options;
    for (int i = 0; i <= last - first; ++i) {
        const JRef<String*> number = newString(std::to_string(first + i));
        // The page knows the names of its sheets by their numbers.
        const JRef<Object*> sheet =
            content() == Content::None && getPage() ? getPage()->params->get(number) : nullptr;
        const JRef<Option*> option = new Option;
        option->caption = sheet ? newString(textOf(sheet.get()))
                                : newString(ResMng::getResVal("common.di")->str() + number->str() +
                                            ResMng::getResVal("common.ye")->str());
        option->value = newString(std::to_string(first + i - 1));
        option->display = true;
        option->selected = first + i == currentPage_;
        options.addElement(option);
    }
    PopupMenu menu;
    menu.title = getAttribute(AttrTitle);
    menu.headerStyle = "margin:1;background-color:rgb(247,247,247);border-size:0";
    EventManager::getInstance()->postEvent(
        ModuleWindows,
        PopupMenu::request(*this, menu.markup(options), Utils::getPopPageRect(totalPages_, false)));
}

int FilePreview::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPopupFinish) return 0;
    const View* row = static_cast<PopupFinishEvent&>(event).sourceView.get();
    if (row) turnTo(row->getAttribute(AttrValue)->parseToInt(-1) + 1);
    return 1;
}
