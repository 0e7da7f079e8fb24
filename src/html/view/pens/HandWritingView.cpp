#include "html/view/pens/HandWritingView.h"

#include <filesystem>

#include "html/view/capture/CapturedFiles.h"
#include "html/view/pens/HandWritingScreen.h"
#include "markup/HtmlIds.h"
#include "os/image/ImageExt.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/StoredPaths.h"
#include "platform/device/NSFileManager.h"
#include "platform/graphics/UIImage.h"
#include "platform/screens/UIViewController.h"
#include "view/cache/CacheManager.h"
#include "view/cache/HandWritingDataManager.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr char FreeDrawing[] = "drawing";
constexpr char Unnamed[] = ".new";

std::set<const HandWritingView*>& fields = *new std::set<const HandWritingView*>;  // pages may go after it

/// Never that of the whole picture, which a page may have named "1.png".
std::string nameOfCharacter(size_t index, const std::string& picturePath) {
    const std::string name = std::to_string(index) + ".png";
    return picturePath.ends_with("/" + name) ? "_" + name : name;
}

/// Of a path that a page may have written: empty unless it names a handwriting.
std::string checked(const JRef<String*>& path) {
    return cText(Utils::storedPath(path, {"data/handwriting"}));
}

}  // namespace

HandWritingView::HandWritingView(Element* of) : CaptureBox(of) {
    fields.insert(this);
    preLoad(getAttribute(AttrLoad)->str());
}

HandWritingView::~HandWritingView() {
    fields.erase(this);
    Utils::dismissLater(screen_);
}

void HandWritingView::removeView() {
    Utils::dismissLater(screen_);  // nobody would take what is written now
    CaptureBox::removeView();
}

// ---- The folder

std::string HandWritingView::pathOf(const std::string& fileName) const {
    return HandWritingDataManager::pathOfFolder(folderName_) + "/" + fileName;
}

std::string HandWritingView::pathOfCharacter(size_t index) const {
    return pathOf(nameOfCharacter(index, filePath()));
}

std::set<std::string> HandWritingView::foldersInUse() {
    std::set<std::string> names;
    for (const HandWritingView* field : fields) names.insert(field->folderName_);
    // A field may have been emptied for the next one, or its page closed, and the app still has the path.
    WinManagerModule* windows = WinManagerModule::instance();
    for (int i = 0; windows && i < windows->getWindows().length(); ++i)
        for (const std::string& file : windows->windowAt(i)->capturedFiles)
            names.insert(std::filesystem::path(file).parent_path().filename());
    return names;
}

bool HandWritingView::preLoad(const std::string& folder) {
    const std::string path = HandWritingDataManager::pathOfFolder(folder);
    if (path.empty() || !NSFileManager::isFolder(path)) return false;
    folderName_ = folder;
    const auto record = HandWritingDataManager::getInstance().recordOf(folder);
    pen.isTuYaMode = record.isDoodle;
    take(checked(newString(record.fullImagePath)));
    return true;
}

void HandWritingView::createImageFolder() {
    if (!folderName_.empty()) return;
    const std::string stem = cText(getAppId()) + Utils::getFileNameByCurrentTime(false)->str();
    folderName_ = stem;
    for (int count = 2; NSFileManager::isFolder(HandWritingDataManager::pathOfFolder(folderName_)); ++count)
        folderName_ = stem + "_" + std::to_string(count);
    NSFileManager::createFolder(HandWritingDataManager::pathOfFolder(folderName_));
}

void HandWritingView::removeFilesBut(const std::vector<std::string>& kept) const {
    const std::string folder = HandWritingDataManager::pathOfFolder(folderName_);
    if (folder.empty()) return;
    for (const std::string& file : NSFileManager::contentsOfFolder(folder).value_or(kept))
        if (std::ranges::find(kept, file) == kept.end()) {
            makeRoomAt(pathOf(file), this);  // another field may have loaded this folder, too
            Utils::deleteFile(pathOf(file).c_str());
        }
}

HandWritingView::Images HandWritingView::smallImages() const {
    Images images;
    while (const auto image = UIImage::imageWithContentsOfFile(pathOfCharacter(images.size())))
        images.push_back(image);
    return images;
}

void HandWritingView::removeAllSmallImage() {
    const size_t count = folderName_.empty() ? 0 : smallImages().size();
    for (size_t i = 0; i < count; ++i) Utils::deleteFile(pathOfCharacter(i).c_str());
}

std::string HandWritingView::nameOfFullImage() const {
    const std::string named = getAttribute(AttrFilename)->str();
    if (Utils::isSingleName(named)) return named;
    return Utils::getFileNameByCurrentTime(true)->str() + "_" + CapturedFiles::deviceMark() + ".png";
}

bool HandWritingView::saveFullImageWithImage(const std::shared_ptr<UIImage>& fullImage,
                                             const Images& characters) {
    // A script may have reset the form meanwhile, or loaded another record, which stays as it is.
    const std::string shown = folderName_;
    if (folderName_ != writtenFolder_) folderName_.clear();
    createImageFolder();
    // They take their names when all are written, or the old picture would be left with new characters.
    std::vector<std::string> files;
    const std::string picture = nameOfFullImage(), path = pathOf(picture);
    const auto write = [&](const std::shared_ptr<UIImage>& image, const std::string& name) {
        files.push_back(name);
        return CapturedFiles::writePng(image, pathOf(name + Unnamed));
    };
    bool isWritten = true;
    for (const auto& character : characters)
        isWritten = isWritten && write(character, nameOfCharacter(files.size(), path));
    isWritten = isWritten && write(fullImage, picture);
    // Without its row the picture wouldn't be found again.
    if (isWritten && !HandWritingDataManager::getInstance().store(folderName_, {path, pen.isTuYaMode})) {
        CapturedFiles::tellNotSaved();
        isWritten = false;
    }
    if (isWritten) makeRoomAt(path, this);
    for (const std::string& file : files) {
        const std::string fresh = pathOf(file + Unnamed);
        isWritten ? NSFileManager::takeName(fresh, pathOf(file)) : NSFileManager::removeItem(fresh);
    }
    if (!isWritten) {
        folderName_ = shown;
        return false;
    }
    removeFilesBut(files);
    take(path);
    return true;
}

// ---- The value

void HandWritingView::take(const std::string& path) {
    // Not by its path: with a fixed name the picture that is shared there would be the old one.
    fullImage_ =
        path.empty() ? nullptr : ImageExt::LoadImageFromUIImage(UIImage::imageWithContentsOfFile(path));
    fullImage_ ? setFilePath(path) : CaptureBox::clearInput();
}

void HandWritingView::clearInput() {
    take("");
    removeFilesBut({});
}

void HandWritingView::setDefaultValue() {
    folderName_.clear();
    if (!preLoad(getAttribute(AttrLoad)->str())) take("");
}

std::optional<KeptValue> HandWritingView::getCacheValue() {
    if (filePath().empty()) return KeptValue();
    KeptValue kept{pen.isTuYaMode ? FreeDrawing : "", {filePath()}};
    for (size_t i = 0; NSFileManager::fileExistsAtPath(pathOfCharacter(i)); ++i)
        kept.files.push_back(pathOfCharacter(i));
    return kept;
}

void HandWritingView::setCacheValue(const KeptValue& kept) {
    if (holds(kept)) return;
    folderName_.clear();
    take("");
    if (kept.files.empty()) return;
    createImageFolder();
    for (const std::string& file : kept.files)
        CacheManager::placeFile(file, pathOf(file.substr(file.rfind('/') + 1)));
    const std::string& picture = kept.files.front();
    std::string path = pathOf(picture.substr(picture.rfind('/') + 1));
    if (NSFileManager::isMissing(path)) path = picture;
    pen.isTuYaMode = kept.text == FreeDrawing;
    HandWritingDataManager::getInstance().store(folderName_, {path, pen.isTuYaMode});
    take(path);
    if (!NSFileManager::isMissing(path)) setFilePath(path);  // also when it can't be read now
}

void HandWritingView::paintValue(Graphics& graphics, const RectExt& area) {
    paintFitted(graphics, fullImage_, area);
}

void HandWritingView::fetch() {
    const std::shared_ptr<UIViewController> controller = Screens::make(ScreenId::HandWriting);
    auto* const screen = dynamic_cast<HandWritingScreen*>(controller.get());
    if (!screen) return;
    createImageFolder();
    writtenFolder_ = folderName_;
    screen->setSourceCtrl(*this);
    Utils::presentOnTop(controller, getPage());
    screen_ = controller;
}
