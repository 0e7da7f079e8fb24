#include "html/view/album/AlbumView.h"

#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/view/preview/FilePreview.h"
#include "html/view/preview/ServerPictures.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/MarkupWriter.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/PopupGeometry.h"
#include "platform/graphics/CGContext.h"
#include "platform/graphics/UIImage.h"

namespace {

constexpr int UsualColumns = 3;
constexpr unsigned White = 0xFFFFFFFF, Black = 0xFF000000, FrameColor = 0xFFFF6E00;

JRef<PhotoInfo*> photoOf(const AttributeSet& markup) {
    const JRef<PhotoInfo*> photo = new PhotoInfo;
    photo->photoId = markup.getAttribute_Str(AttrId, "");
    photo->setIcon(markup.getAttribute_Str(AttrIcon, ""));
    photo->src = markup.getAttribute_Str(AttrSrc, "");
    photo->setCaption(markup.getAttribute_Str(AttrCaption, ""));
    return photo;
}

/// At the height of the place and in its middle; of a picture that is too wide for that the middle is seen.
RectExt drawThumbnail(CGContext& context, const UIImage& image, const RectExt& place) {
    const CGSize own = image.size();
    const CGFloat zoom = place.height / own.height;
    const int width = std::clamp(int(own.width * zoom), 1, place.width);
    const RectExt shown(place.x + (place.width - width) / 2, place.y, width, place.height);
    const CGFloat part = std::min(own.width, width / zoom);
    context.drawImagePart(image, {(own.width - part) / 2, 0, part, own.height}, shown.GetCGRect());
    return shown;
}

}  // namespace

AlbumView::AlbumView(Element* of)
    : View(of),
      columns_(getAttribute(AttrColsize)->parseToInt(UsualColumns)),
      hidesCaptions_(getAttribute(AttrIshidecaption)->equalsIgnoreCase("true")) {
    parseBaseAttribute();
    if (columns_ < 2 || columns_ > 4) columns_ = UsualColumns;
    for (int i = 0; i < element->getElementCount(); ++i) {
        const Element& child = *element->getElement(i);
        if (child.tagId == TagText) continue;
        photos_.push_back(photoOf(*child.getAttributes()));
        if (photos_.back()->getIcon()->length() == 0)
            MarkupNotes::add(child, "a photo of an album needs an \"icon\"");
        photos_.back()->album = this;
    }
}

AlbumView::~AlbumView() {
    ServerPictures::cancel(*this);
}

void AlbumView::childViewOnStart() {
    thumbnails_.lookAgain();
    redrawSelf();
}

void AlbumView::deleteNetRequest() {
    ServerPictures::cancel(*this);
    thumbnails_.forgetRequests();
    View::deleteNetRequest();
}

// ---- The list

int AlbumView::indexOfPhoto(const JRef<String*>& photoId) const {
    for (int i = 0; i < count(); ++i)
        if (photos_[i]->photoId->equalsIgnoreCase(photoId)) return i;
    return -1;
}

void AlbumView::addPhoto(const JRef<PhotoInfo*>& photo, int index) {
    if (index < 0 || index > count()) index = count();
    photos_.insert(photos_.begin() + index, photo);
    photo->album = this;
    thumbnails_.readAgain(ServerPictures::addressOf(*this, photo->getIcon()));
    if (index <= shownIndex_) ++shownIndex_;
    findShown();
    onStyleChanged(true);
}

bool AlbumView::removePhotoAt(int index) {
    if (index < 0 || index >= count()) return false;
    cancelPress();
    photos_.erase(photos_.begin() + index);
    if (index < shownIndex_ || shownIndex_ == count()) --shownIndex_;
    findShown();
    onStyleChanged(true);
    return true;
}

void AlbumView::setShown(int index) {
    shownIndex_ = index;
    shownPhoto_ = photos_[index]->src;
}

void AlbumView::findShown() {
    const auto isShown = [this](const JRef<PhotoInfo*>& photo) { return photo->src->equals(shownPhoto_); };
    if (!shownPhoto_ || (shownIndex_ >= 0 && isShown(photos_[shownIndex_]))) return;
    const auto found = std::ranges::find_if(photos_, isShown);
    if (found != photos_.end()) shownIndex_ = int(found - photos_.begin());
}

// ---- The grid

int AlbumView::rowStep() const {
    return rect.width / columns_ * 3 / 4 + (hidesCaptions_ || !font ? 0 : font->getHeight());
}

RectExt AlbumView::cellOf(int index) const {
    const int width = rect.width / columns_;
    return {index % columns_ * width, index / columns_ * rowStep(), width, width * 3 / 4};
}

SizeExt AlbumView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    font = getCSSFont();
    backgroundImage = getCSSBGImage();
    const std::string icon = ServerPictures::addressOf(*this, getAttribute(AttrDefaulticon));
    defaultIcon_ = ServerPictures::isRemote(icon) ? nullptr : getJImage(icon.c_str(), true);
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : (count() + columns_ - 1) / columns_ * rowStep();
    return {rect.width, rect.height};
}

void AlbumView::paint(Graphics* graphics, const RectExt& area) {
    if (backgroundImage) {
        graphics->drawImage(backgroundImage, area);
    } else {
        graphics->fillRectangle(style.getBackgroundColor(0), area);
    }
    if (cellOf(0).height <= 0) return;
    // Only the rows in sight, so that only their pictures are read.
    const CGRect seen = graphics->getContext()->clipBoundingBox().intersection(area.GetCGRect());
    if (seen.isEmpty()) return;
    const int firstRow = (int(seen.origin.y) - area.y) / rowStep();
    const int lastRow = (int(seen.bottom()) - area.y) / rowStep();
    for (int i = std::max(0, firstRow) * columns_; i < std::min(count(), (lastRow + 1) * columns_); ++i) {
        const RectExt cell = cellOf(i);
        onPaintPhoto(*graphics, i, {area.x + cell.x, area.y + cell.y, cell.width, cell.height});
    }
}

void AlbumView::onPaintPhoto(Graphics& graphics, int index, const RectExt& cell) {
    const PhotoInfo& photo = *photos_[index];
    // The gap above is taken of the picture, so that rows without captions stand apart too.
    const int width = cell.width * 96 / 100, gap = std::max(1, cell.height / 50);
    RectExt place(cell.x + (cell.width - width) / 2, cell.y + gap, width, cell.height - 2 * gap);
    if (place.width <= 0 || place.height <= 0) return;
    const auto& thumbnail =
        thumbnails_.at(ServerPictures::addressOf(*this, photo.getIcon()), place.GetCGRect().size);
    if (thumbnail.image || defaultIcon_) {
        place = drawThumbnail(*graphics.getContext(),
                              thumbnail.image ? *thumbnail.image : *defaultIcon_->getImage(), place);
    } else if (const auto sign =
                   getJImageFromBundle(thumbnail.hasFailed ? "errorimage.png" : "waitimage.png")) {
        graphics.fillRectangle(White, place);
        graphics.drawImage(sign, Utils::getCenterImageRect(place, sign->getWidth(), sign->getHeight()));
    }
    if (isPressed() ? isPressed(index) : index == shownIndex_)
        graphics.drawRoundRect(FrameColor, place, 2, 0, 1);

    const JRef<String*>& caption = photo.getCaption();
    if (hidesCaptions_ || isEmpty(caption)) return;
    const RectExt line(cell.x + cell.width / 100, cell.y + cell.height, cell.width * 98 / 100,
                       font->getHeight());
    const bool fits = font->measureTextWidth(caption, 0, caption->NSLength()) <= line.width;
    graphics.drawSingleLineString(font, caption, line, style.getFontcolor(Black),
                                  fits ? AlignCenter : AlignLeft, AlignMiddle);
}

int AlbumView::partAt(PointExt point) {
    const int width = cellOf(0).width;
    if (rowStep() <= 0 || width <= 0 || point.x < 0 || point.y < 0 || point.x >= width * columns_)
        return NoPart;
    const int index = point.y / rowStep() * columns_ + point.x / width;
    return index < count() ? index : NoPart;
}

// ---- The preview

void AlbumView::onTap(int index) {
    if (index >= count() || !getPage()) return;
    setShown(index);
    previewPhoto();
    readAhead(index + 1);
    readAhead(index - 1);
}

JRef<String*> AlbumView::titleOfShownPhoto() const {
    return newString(std::to_string(shownIndex_ + 1) + "/" + std::to_string(count()));
}

std::shared_ptr<UIImage> AlbumView::standInOfShownPhoto() {
    if (shownIndex_ < 0) return nullptr;
    const auto thumbnail =
        thumbnails_.known(ServerPictures::addressOf(*this, photos_[shownIndex_]->getIcon()));
    return thumbnail || !defaultIcon_ ? thumbnail : defaultIcon_->getImage();
}

void AlbumView::previewPhoto() {
    const PhotoInfo& photo = *photos_[shownIndex_];
    const auto passedOn = [this](const std::string& property, const std::string& usual) {
        const JRef<String*> own = style.get(("preview" + property).c_str());
        const std::string text = isEmpty(own) ? usual : own->str();
        return text.empty() ? "" : property + ":" + text + ";";
    };
    MarkupWriter page;
    page.open("html").open("head").open("title").attribute("show", "false").text(titleOfShownPhoto());
    page.close().close().open("body").attribute("style", "margin:0;padding:0;");
    page.open("filepreview")
        .attribute("src", ServerPictures::addressOf(*this, photo.src))
        .flag("isalbum", true)
        .attribute("caption", photo.getCaption())
        .attribute("style", passedOn("background-color", "#FFFFFF") + passedOn("color", "#000000") +
                                passedOn("font-size", ""));

    auto* event = new OpenPageEvent;
    event->content = page.finish();
    event->isNewPage = true;
    event->appId = getAppId();
    event->referrerId = getPage()->uniqueId;
    event->callerView = this;
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}

void AlbumView::getLargerImage(FilePreview& preview, bool forward) {
    const int step = forward ? 1 : -1, index = shownIndex_ + step;
    if (index < 0 || index >= count()) return;
    setShown(index);
    const PhotoInfo& photo = *photos_[index];
    preview.showPhoto(ServerPictures::addressOf(*this, photo.src), photo.getCaption(), titleOfShownPhoto(),
                      standInOfShownPhoto());
    readAhead(index + step);
    redrawSelf();
}

void AlbumView::readAhead(int index) {
    if (index < 0 || index >= count()) return;
    const std::string address = ServerPictures::addressOf(*this, photos_[index]->src);
    if (ServerPictures::isRemote(address) && ServerPictures::fileOf(*this, address).empty())
        ServerPictures::request(*this, address, ServerPictures::Purpose::ReadAhead);
}

void AlbumView::setNSImageBody(const NSData& data, bool, const JRef<String*>& address, bool mayBeKept) {
    if (mayBeKept) ServerPictures::keep(*this, data, address);
    thumbnails_.arrived(cText(address), data);
}
