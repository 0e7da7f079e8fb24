#include "html/view/capture/photos/PhotoUploadView.h"

#include <set>

#include "html/HtmlPage.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/capture/photos/PhotoCollection.h"
#include "html/view/capture/photos/PhotoUploadUIView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/FormView.h"
#include "markup/AttributeSet.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Files.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/device/NSBundle.h"
#include "platform/device/NSFileManager.h"
#include "platform/dialogs/UIActionSheet.h"
#include "platform/graphics/UIImage.h"
#include "view/cache/CacheManager.h"
#include "view/cache/PhotoUpLoadDataManager.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/ScreenUtils.h"

namespace {

using Table = PhotoUpLoadDataManager;

std::set<PhotoUploadView*>& allViews = *new std::set<PhotoUploadView*>;  // pages may go after it

/// A folder is made only for its first photo.
bool isInUse(const std::string& folderName) {
    return std::ranges::any_of(
        allViews, [&](const PhotoUploadView* view) { return view->getFolerName() == folderName; });
}

bool isPhotoFolder(const std::string& name) {
    return NSFileManager::isFolder(Table::pathOfFolder(name));
}

/// Gives the photos that have no row yet theirs: all of them, or none.
bool store(const std::string& folderName, PhotoCollection& photos) {
    std::vector<Table::Row> rows;
    for (const PhotoUpLoadImageAttribute& photo : photos.pics)
        if (!photo.isSavedToDataBase)
            rows.push_back({photo.fileName, photo.fileDescription, photo.imageUrlStr});
    if (!rows.empty() && !Table::getInstance().store(folderName, rows)) return false;
    for (PhotoUpLoadImageAttribute& photo : photos.pics) photo.isSavedToDataBase = true;
    return true;
}

void saveToAlbum(PhotoCollection& photos, const JRef<String*>& appId) {
    // By index: the user may be asked, and the page runs on meanwhile.
    for (int i = 0; i < photos.getCurrentImageCount(); ++i) {
        if (std::exchange(photos.at(i)->isSavedToAlbum, true)) continue;
        const std::string file = photos.at(i)->fullPath;
        CapturedFiles::copyToAlbum(UIImage::imageWithContentsOfFile(file), appId, file);
    }
}

}  // namespace

PhotoUploadView::PhotoUploadView(Element* of) : View(of) {
    parseBaseAttribute();
    allViews.insert(this);
    PhotoUploadView::setDefaultValue();
}

PhotoUploadView::~PhotoUploadView() {
    closeSheet();
    allViews.erase(this);
}

void PhotoUploadView::removeView() {
    closeSheet();
    View::removeView();
}

void PhotoUploadView::closeSheet() {
    if (const auto sheet = sheet_.lock())
        sheet->dismissWithClickedButtonIndex(sheet->cancelButtonIndex(), false);
}

// ---- The folder

std::string PhotoUploadView::newFolderName() const {
    const std::string start = cText(getAppId()) + Utils::getFileNameByCurrentTime(false)->str();
    std::string name = start;
    // Two views of one page are made within the same second, and must not share their photos.
    for (int number = 2; isInUse(name) || isPhotoFolder(name); ++number)
        name = start + "_" + std::to_string(number);
    return name;
}

void PhotoUploadView::useFolder(const std::string& folderName, const char* pathEnd) {
    folderName_ = folderName;
    const std::string folder = Table::pathOfFolder(folderName_);
    photos_ = std::make_shared<PhotoCollection>();
    photos_->folderPath = folder + pathEnd;
    photos_->maxNumber = Utils::parseToInt(getAttribute(AttrNums), PhotoCollection::DefaultMaximum);
    photos_->maxWidth = Utils::getPixelByData(getAttribute(AttrPwidth), false, photos_->maxWidth, false);
    if (isPhotoFolder(folderName_)) {
        for (const Table::Row& row : Table::getInstance().rowsOf(folderName_)) {
            photos_->pics.push_back({.fileName = row.fileName,
                                     .fullPath = folder + "/" + row.fileName,
                                     .fileDescription = row.description,
                                     .imageUrlStr = row.imageUrl,
                                     .isSavedToDataBase = true});
        }
    }
    reloadStrip(0);
}

const std::string& PhotoUploadView::getRootPath() const {
    return photos_->folderPath;
}

bool PhotoUploadView::preLoad(const std::string& folderName) {
    if (!isPhotoFolder(folderName)) return false;
    useFolder(folderName, "/");
    return true;
}

void PhotoUploadView::setDefaultValue() {
    if (photos_) photos_->setEarlier();
    const std::string named = cText(getAttribute(AttrLoad));
    if (isPhotoFolder(named)) {
        useFolder(named, "");
    } else {
        useFolder(newFolderName(), "/");
    }
}

std::optional<KeptValue> PhotoUploadView::getCacheValue() {
    KeptValue kept;
    for (const PhotoUpLoadImageAttribute& photo : photos_->pics) {
        kept.files.push_back(photo.fullPath);
        kept.details.push_back(photo.fileDescription);
        kept.details.push_back(photo.imageUrlStr);
    }
    return kept;
}

/// Whether the field has the draft's photos already.
bool PhotoUploadView::holds(const KeptValue& kept) {
    const auto name = [](const std::string& path) { return path.substr(path.rfind('/') + 1); };
    const KeptValue now = *getCacheValue();
    return now.details == kept.details && std::ranges::equal(now.files, kept.files, {}, name, name) &&
           std::ranges::all_of(now.files, NSFileManager::fileExistsAtPath);
}

void PhotoUploadView::setCacheValue(const KeptValue& kept) {
    if (holds(kept)) return;  // the camera may be open over the field, and goes on with them
    useFolder(newFolderName(), "/");
    for (size_t i = 0; i < kept.files.size() && kept.details.size() >= 2 * (i + 1); ++i)
        add(kept.files[i], kept.details[2 * i], kept.details[2 * i + 1]);
    store(folderName_, *photos_);
    reloadStrip(0);
}

/// A photo that lies elsewhere, as a copy.
void PhotoUploadView::add(const std::string& file, const std::string& description,
                          const std::string& imageUrl) {
    const std::string name = file.substr(file.rfind('/') + 1), folder = Table::pathOfFolder(folderName_);
    std::string path = folder + "/" + name;
    NSFileManager::createFolder(folder);
    CacheManager::placeFile(file, path);
    if (NSFileManager::isMissing(path)) path = file;  // it would be lost
    if (NSFileManager::isMissing(path)) return;
    CapturedFiles::keepFor(getPage(), path);
    photos_->pics.push_back(
        {.fileName = name, .fullPath = path, .fileDescription = description, .imageUrlStr = imageUrl});
}

void PhotoUploadView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    FormView* const form = viewAbove<FormView>(*this);
    const std::string key = cText(getName());
    if (!form || disabled || key.empty()) return;
    for (const PhotoUpLoadImageAttribute& photo : photos_->pics)
        form->addAttachment({photo.fullPath, key, photo.fileDescription, params->size()});
}

// ---- Look

SizeExt PhotoUploadView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : std::max(0, parent ? parent->rect.height : 0);
    return {rect.width, rect.height};
}

void PhotoUploadView::initCssProperties() {
    backgroundColor = style.getBackgroundColor(0);
    backgroundImage = getCSSBGImage();
}

void PhotoUploadView::paint(Graphics* graphics, const RectExt& area) {
    graphics->fillRectangle(backgroundColor, area);
    if (backgroundImage) graphics->drawImage(backgroundImage, area);
}

void PhotoUploadView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    if (!strip_) {
        strip_ = std::make_shared<PhotoUploadUIView>(*this);
        reloadStrip(0);
    }
    if (strip_->superview() != sysView.get()) sysView->addSubview(strip_);
    placeNativeParts();
    strip_->setShowsTipImage(!backgroundColor && !backgroundImage);

    using Marks = PhotoUploadUIView::Marks;
    const auto colorOf = [this](const char* color, const char* opacity, float defaultOpacity) {
        return toUIColor(style.getColor(color, 0xFFFFFFFF))
            .colorWithAlphaComponent(style.getOpacityForKey(opacity, defaultOpacity));
    };
    const Marks::Type shape =
        getAttribute(AttrMarktype)->equalsIgnoreCase("rect") ? Marks::Square : Marks::Round;
    strip_->setMarks({.type = attributes->getAttribute_Bool(AttrMark, true) ? shape : Marks::None,
                      .selectColor = colorOf("mark-current-color", "mark-current-opacity", 1),
                      .normalColor = colorOf("mark-color", "mark-opacity", 0.4F)});
}

void PhotoUploadView::placeNativeParts() {
    if (strip_) strip_->setFrame(sysView->bounds());
}

void PhotoUploadView::reloadStrip(int index) {
    if (strip_) strip_->show(photos_->paths(), index, isUsable());
}

int PhotoUploadView::getCurrentIndex() const {
    return std::min(strip_ ? strip_->getCurrentImageIndex() : 0, photos_->getCurrentImageCount() - 1);
}

// ---- Gathering, viewing and deleting

void PhotoUploadView::runLink(int attributeId) {
    const JRef<View*> kept = this;
    const HtmlPage* page = getPage();
    if (page && page->references() > 0) openLink(getAttribute(attributeId), nullptr);
}

void PhotoUploadView::openCameraUpload(bool choose) {
    if (!isUsable()) return;
    if (!choose) return gather(PhotoScreen::Camera);
    Utils::showInFront(getPage(), [self = WeakRef<PhotoUploadView>(this)] {
        if (self) self->askForSource();
    });
}

void PhotoUploadView::askForSource() {
    BaseViewController* const host = getPage() ? getPage()->getHostWindow() : nullptr;
    if (!host || !sheet_.expired()) return;
    const auto chosen = [self = WeakRef<PhotoUploadView>(this)](int button) {
        if (self && (button == 0 || button == 1))
            self->gather(button == 0 ? PhotoScreen::Camera : PhotoScreen::Album);
    };
    const auto sheet = std::make_shared<UIActionSheet>(
        NSLocalizedString("common.photouploadtitle"), chosen, NSLocalizedString("common.cancel"), "",
        std::vector{NSLocalizedString("common.directCapturing"),
                    NSLocalizedString("common.obtainfromalbum")});
    sheet->showInView(host->view());  // which another app in front covers
    sheet_ = sheet;
}

/// The page may have loaded the same folder again meanwhile, and described its photos.
void PhotoUploadView::take(const std::shared_ptr<PhotoCollection>& gathered) {
    for (const PhotoUpLoadImageAttribute& described : photos_->pics)
        for (PhotoUpLoadImageAttribute& photo : gathered->pics)
            if (photo.fileName == described.fileName) photo.fileDescription = described.fileDescription;
    photos_ = gathered;
}

/// Under the camera the form has been sent and reset, or a record has come with its own photos: what has been
/// taken for it joins them.
void PhotoUploadView::takeRest(PhotoCollection& gathered) {
    for (PhotoUpLoadImageAttribute& photo : gathered.pics) {
        if (photo.isEarlier) continue;
        photo.isSavedToDataBase = true;  // but not where it was taken
        if (std::ranges::count(photos_->pics, photo.fileName, &PhotoUpLoadImageAttribute::fileName) == 0)
            add(photo.fullPath, photo.fileDescription, photo.imageUrlStr);
    }
    if (!store(folderName_, *photos_)) CapturedFiles::tellNotSaved();
}

void PhotoUploadView::gather(PhotoScreen::Kind from) {
    const JRef<View*> kept = this;
    const JRef<HtmlPage*> page = getPage();
    if (from == PhotoScreen::Camera && !CapturedFiles::canUseCamera(getAppId())) return;
    NSFileManager::createFolder(photos_->folderPath);
    photos_->setEarlier();

    // What the user confirms is kept, also when the page has gone or has loaded another folder meanwhile.
    const bool copies = attributes->getAttribute_Bool(AttrSavealbum, false);
    const auto closed = [self = WeakRef<PhotoUploadView>(this), photos = photos_, folder = folderName_,
                         appId = getAppId(), copies](bool isConfirmed) {
        if (self && self->folderName_ == folder)
            self->take(photos);
        else if (self && isConfirmed)
            self->takeRest(*photos);
        if (isConfirmed && !store(folder, *photos)) CapturedFiles::tellNotSaved();
        for (const std::string& path : photos->paths())
            CapturedFiles::keepFor(self ? self->getPage() : nullptr, path);
        if (self) self->reloadStrip(self->getCurrentIndex());
        if (isConfirmed && copies) saveToAlbum(*photos, appId);
        if (self) self->runLink(AttrOnback);
    };
    PhotoScreen::open(from,
                      {.photos = photos_,
                       .closed = closed,
                       .prefersFrontCamera = getAttribute(AttrIsfront)->equals("true")},
                      page.get());
}

void PhotoUploadView::showPhotoView() {
    if (photos_->getCurrentImageCount() == 0) return;
    const auto remove = [self = WeakRef<PhotoUploadView>(this), shown = photos_](int index) {
        if (self && self->photos_ == shown) return self->deletePhoto(index);
        const PhotoUpLoadImageAttribute* photo = shown->at(index);
        if (self && photo) {  // the page may have loaded the same folder again meanwhile
            const std::vector<std::string> now = self->photos_->paths();
            self->deletePhoto(int(std::ranges::find(now, photo->fullPath) - now.begin()));
        }
        shown->remove(index);
    };
    PhotoScreen::open(
        PhotoScreen::Viewer,
        {.photos = photos_, .startIndex = getCurrentIndex(), .canDelete = isUsable(), .deletePhoto = remove},
        getPage());
}

/// Another view has loaded the same folder, and deletes it there.
void PhotoUploadView::keepCopyOf(const std::string& path) {
    for (PhotoUpLoadImageAttribute& photo : photos_->pics) {
        if (photo.fullPath != path) continue;
        if (const auto copy = CacheManager::takeFiles({path}, "data/tmp")) photo.fullPath = copy->front();
        reloadStrip(getCurrentIndex());
    }
}

void PhotoUploadView::deletePhoto(int index) {
    const PhotoUpLoadImageAttribute* photo = photos_->at(index);
    if (!photo || !isUsable()) return;
    for (PhotoUploadView* view : allViews)
        if (view != this) view->keepCopyOf(photo->fullPath);
    Table::getInstance().remove(folderName_, photo->fileName);
    photos_->remove(index);
    reloadStrip(index);
    runLink(AttrOndelete);
}
