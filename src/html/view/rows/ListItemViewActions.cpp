// What a tap on the row of an "item" element does.
#include "conn/ConnectDelegate.h"
#include "conn/PreviewDataInfo.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/files/OpenFileView.h"
#include "html/view/rows/AppEntryPage.h"
#include "html/view/rows/ListItemView.h"
#include "markup/AttributeSet.h"
#include "os/base/DateTime.h"
#include "os/files/FileInformation.h"
#include "os/global/AppDataInfo.h"
#include "os/graphics/Graphics.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "view/screens/kestViewController.h"

namespace {

constexpr char AlbumFolder[] = "data/tmp/album";
constexpr const char* RootToken = OpenFileView::RootToken;
constexpr int PhotoDirectory = 1;

/// Page markup may name one below the storage root. A place outside the client's own, such as the folder
/// above that root, leads to the top.
JRef<String*> reachableFolder(const JRef<String*>& path, const JRef<String*>& appId) {
    std::string folder = UrlUtil::withPlainScheme(path->str());
    while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
    if (folder.starts_with("res:") || folder.starts_with("sys:"))
        folder = cText(Utils::getAbsolutionPathByappid(newString(folder), appId));
    else if (!folder.starts_with('/'))
        folder = Utils::rootPath() + "/" + folder;
    const std::string allowed = path->equals(RootToken) ? "" : Utils::allowedPath(folder);
    return newString(allowed.empty() ? RootToken : allowed);
}

OpenPageEvent* pageEvent(const HtmlPage& from, const JRef<String*>& markup) {
    auto* event = new OpenPageEvent();
    event->basePath = from.pageFolder;
    event->referrerId = from.uniqueId;
    event->content = markup;
    return event;
}

}  // namespace

bool ListItemView::isOwnPart(Part icon) const {
    return RowView::isOwnPart(icon) || !isEmpty(getAttribute(icon == Icon ? AttrClickicon : AttrClickricon));
}

void ListItemView::onTap(int part) {
    if (!getPage()) return;
    if (isAppEntry()) return openAppInfoView();
    RowView::onTap(part);
}

void ListItemView::execAction() {
    if (openFilePage()) return;
    if (isSkimLink_) {
        const JRef<String*> folder = getPath(href, nullptr);
        if (FileInformation(folder, true).exists()) openPage(OpenFileView::getFileBrowserXml(folder), true);
    } else if (isPreviewRow()) {
        return sendHttpRequest();
    } else if (!isEmpty(href)) {
        openLink(href, getTarget());
        return;
    }
    showMenuOfName();
}

void ListItemView::showMenuOfName() {
    HtmlPage* page = getPage();
    if (!page || isEmpty(name)) return;
    ArrayList menus;
    page->getViews(menus, TagContextmenu);
    for (int i = 0; i < menus.length(); ++i) {
        View* menu = menus.at<View*>(i);
        if (menu->getAttribute(AttrId)->equals(name)) return menu->showMenuFor(this);
    }
}

void ListItemView::sendHttpRequest() {
    const JRef<PreviewDataInfo*> request = newPreviewRequest();
    // A caption without an extension names a folder within an archive.
    const bool isFolder = getAttribute(AttrCaption)->indexOf('.') < 0;
    request->url = getAttribute(isFolder ? AttrUrl : AttrPath);
    if (isFolder) request->previewPath = getAttribute(AttrPath);
    sendPreviewRequest(request);
}

void ListItemView::openAppInfoView() {
    const JRef<AppDataInfo*> app = ConnectDelegate::current()->serverApp(getAttribute(AttrAppId));
    // The new page takes the place of this one.
    if (app) EventManager::postEvent(ModuleWindows, pageEvent(*getPage(), AppEntryPage::markupOf(*app)));
}

// ---- Rows of file pages

void ListItemView::openPage(const JRef<String*>& markup, bool isNewPage) {
    OpenPageEvent* event = pageEvent(*getPage(), markup);
    event->isNewPage = isNewPage;
    event->appId = getAppId();
    EventManager::getInstance()->handleEvent(ModuleWindows, event);
}

bool ListItemView::openFilePage() {
    const JRef<String*> kind = getAttribute(AttrIsfileview);
    const bool isChooser = kind->equals("1"), isSaveAs = kind->equals("2"), isSkim = kind->equals("3");
    if (!isChooser && !isSaveAs && !isSkim) return false;
    if (const int directory = attributes->getAttribute_Int(AttrDirectory, 0); isChooser && directory > 0) {
        if (directory == PhotoDirectory) pickPhoto();
        return true;
    }
    const JRef<String*> path = attributes->getAttribute_Str(AttrFilepath, RootToken);
    if (Utils::getFileShortName(path)->indexOf('.') >= 0) return true;  // a file
    const JRef<String*> folder = reachableFolder(path, getAppId());
    if (isSaveAs) {
        EventManager::postEvent(ModuleWindows,
                                pageEvent(*getPage(), OpenFileView::saveElsewhere(*getPage(), folder)));
    } else {
        openPage(
            isChooser ? OpenFileView::getPageXml(folder, this) : OpenFileView::getSkimFileSelectorXml(folder),
            false);
    }
    return true;
}

void ListItemView::pickPhoto() {
    Utils::createFolder(AlbumFolder);
    kestViewController::getInstance()->startImagePicker(this, getPage(), PickFromLibrary, 1);
}

int ListItemView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventPickerImage) return 0;
    handlePhotoEvent(static_cast<PickerImageEvent&>(event));
    return 1;
}

void ListItemView::handlePhotoEvent(PickerImageEvent& event) {
    Utils::createFolder(AlbumFolder);
    const std::string wanted = std::string(AlbumFolder) + "/Photo" + DateTime().toString()->str() + ".png";
    const JRef<String*> path = Utils::getFileName(Utils::getFilePath(wanted.c_str()));
    if (!Graphics::ImageToFileByPNG(dynamic_cast<ImageExt*>(event.image.get()), path))
        Utils::showAlertTexts(AlertError, "common.tip", "rows.photonotsaved");
}
