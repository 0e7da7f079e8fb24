#include "html/view/capture/camera/CameraView.h"

#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "event/SubmitFormEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/PageLinks.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"
#include "markup/MarkupWriter.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSURL.h"
#include "platform/device/UIScreen.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/MovieStill.h"
#include "platform/media/PictureFile.h"
#include "view/screens/DeviceScreens.h"
#include "view/screens/VideoPlayVC.h"

namespace {

constexpr CGSize LargestThumbnail{600, 450};
constexpr int ThumbnailGapDp = 4;
constexpr double PopupShare = 0.75;  // of the screen's narrow side

/// "(width,height)" of a picture made as large as fits.
std::string sizeInside(const ImageExt& picture, double width, double height) {
    const double zoom = std::min(width / picture.getWidth(), height / picture.getHeight());
    return "(" + std::to_string(std::lround(picture.getWidth() * zoom)) + "," +
           std::to_string(std::lround(picture.getHeight() * zoom)) + ")";
}

}  // namespace

CameraView::CameraView(Element* of) : CaptureField(of, "camera_icon.png") {
    captureFolder = temporaryFolder();
    setMode(getAttribute(AttrMode));
    setPwidth(getAttribute(AttrPwidth));
    setFileName(getAttribute(AttrFilename));
    savesToAlbum = attributes->getAttribute_Bool(AttrSavealbum, false);
    quality = qualityOf(getAttribute(AttrQuality), Normal);
    qualityText_ = quality == Normal ? newString("normal") : getAttribute(AttrQuality);
}

CameraView::~CameraView() = default;

// ---- Settings

void CameraView::setVideoQuality(const JRef<String*>& text) {
    qualityText_ = text;
    quality = qualityOf(text, quality);
}

JRef<String*> CameraView::getPath() const {
    return Utils::getAbsolutionPath(isEmpty(pathText_) ? newString("sys:data/tmp") : pathText_, getPage());
}

void CameraView::setPath(const JRef<String*>& text) {
    pathText_ = text;
    if (isEmpty(text) || !getPage()) return;
    const bool hasScheme = text->str().find(':') != std::string::npos;
    const std::string folder = hasScheme ? Utils::fileOfPage(*getPage(), text, true)
                                         : Utils::allowedPath(cText(Utils::getFilePath(text)), true);
    if (!folder.empty() && NSFileManager::createFolder(folder)) captureFolder = folder;
}

// ---- Value

void CameraView::fetch() {
    const JRef<HtmlPage*> page = livingPage();
    if (CapturedFiles::mayUseCamera(getAppId()))
        Utils::startPickerImageFromCamera(this, page.get(), mode, quality);
}

int CameraView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPickerImage) return 0;
    const std::string path = keep(static_cast<PickerImageEvent&>(event), getAppId());
    if (path.empty()) return 1;
    takeFile(path);
    savedCallback(newString(path));
    return 1;
}

void CameraView::takeFile(const std::string& path) {
    clearInput();
    setFilePath(path);
    holdsMovie_ = path.ends_with(".MOV");
    if (holdsMovie_) return getFistImageFromVideo();
    thumbnail_ = ImageExt::LoadImageFromUIImage(PictureFile::read(path, LargestThumbnail));
}

void CameraView::getFistImageFromVideo() {
    movieStill_ = std::make_unique<MovieStill>(filePath(), [this](const std::shared_ptr<UIImage>& still) {
        thumbnail_ = ImageExt::LoadImageFromUIImage(still);
        redrawSelf();
    });
}

void CameraView::clearInput() {
    movieStill_ = nullptr;
    thumbnail_ = nullptr;
    CaptureField::clearInput();
}

void CameraView::setCacheValue(const KeptValue& kept) {
    if (!kept.files.empty()) return takeFile(kept.files.front());
    clearInput();
    FormControl::setValue(newString(kept.text));  // the markup's
}

void CameraView::putValue(LinkerHashMap& values, const JRef<String*>& key) {
    if (hasContent() || isEmpty(value)) return CaptureField::putValue(values, key);
    // What the markup says holds until something is taken.
    const auto named = SubmitFormEvent::fileOf(value);
    if (named && (named->empty() || FormValues::mayBeNamedByPage(*named, getAppId())))
        return FormValues::putFile(values, key, *named);
    values.put(key, value);
}

// ---- Showing it

void CameraView::paintValue(Graphics& graphics, const RectExt& area) {
    if (!thumbnail_) return paintLine(graphics, Utils::getFileShortName(newString(filePath())), area);
    const int gap = Utils::getPixelByDp(ThumbnailGapDp);
    paintFitted(graphics, thumbnail_, {area.x, gap, area.width, rect.height - 2 * gap});
}

void CameraView::onContentTap() {
    if (!hasContent()) return;
    if (holdsMovie_) return prewVideo();
    if (thumbnail_) showImagePrewPop();
}

void CameraView::prewVideo() {
    if (NSFileManager::fileExistsAtPath(filePath()))
        VideoPlayVC::getInstance()->playVideo(NSURL::fileURLWithPath(filePath()), getPage());
}

void CameraView::showImagePrewPop() {
    MarkupWriter page;
    page.open("html").open("head").open("title").attribute("show", "false").close().close();
    page.open("body").attribute("style", "background-image:url(" + filePath() + ")");

    const CGSize screen = UIScreen::mainScreen().applicationFrame().size;
    const double narrow = std::min(screen.width, screen.height) * PopupShare;
    const double wide = std::max(screen.width, screen.height) * 0.9;  // a panorama stays on the screen
    auto* event = new PopupPageEvent;
    event->content = page.finish();
    event->style = newString("lscreensize:" + sizeInside(*thumbnail_, wide, narrow) +
                             ";vscreensize:" + sizeInside(*thumbnail_, narrow, wide) +
                             ";openanimation:zoom;closeanimation:zoom;");
    const int width =
        std::min(thumbnail_->getWidth(), int(Global::getGlobal()->getCurrentScreenSize().width * 0.7));
    event->rect = {0, 0, width, width * thumbnail_->getHeight() / thumbnail_->getWidth()};
    event->showOverCurrent = 1;
    event->scriptsInPageBelow = true;
    event->openerView = this;
    event->appId = getAppId();
    event->pageId = getPage()->uniqueId;
    EventManager::getInstance()->postEvent(ModuleWindows, event);
}
