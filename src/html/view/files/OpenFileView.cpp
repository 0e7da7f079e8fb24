#include "html/view/files/OpenFileView.h"

#include "markup/MarkupWriter.h"
#include "os/files/FileInformation.h"
#include "os/global/ResMng.h"
#include "os/utils/Files.h"
#include "os/utils/Images.h"
#include "os/utils/Paths.h"
#include "view/download/DownLoadManager.h"

namespace {

constexpr char RootToken[] = "\\";

JRef<String*> realFolder(const JRef<String*>& folder) {
    return folder->equals(RootToken) ? Utils::GetRootPath() : folder;
}

void openTitledPage(MarkupWriter& page, const char* titleKey) {
    page.open("html").open("head").open("title").text(ResMng::getResVal(titleKey)).close().close();
    page.open("body");
}

/// The way up and a row for each entry; a tap on a folder opens a page of that kind again.
void addFolderRows(MarkupWriter& page, const JRef<String*>& folder, const char* kind) {
    const auto addRow = [&](const JRef<String*>& icon, const std::string& caption,
                            const JRef<String*>& path) {
        page.open("item").attribute("style", "height:25").attribute("icon", icon).attribute("iconwidth", 16);
        page.attribute("caption", caption).attribute("isfileview", kind).attribute("filepath", path).close();
    };
    addRow(Utils::getIcoName("up"), "...", OpenFileView::getParentDirectory(folder));
    ArrayList entries;
    FileInformation(folder, true).listFiles("*", entries, false);
    for (int i = 0; i < entries.length(); ++i) {
        const FileInformation& entry = *entries.at<FileInformation*>(i);
        const JRef<String*>& path = entry.getPath();
        const JRef<String*> icon = entry.isFolderFlag()
                                       ? Utils::getIcoName("dir")
                                       : Utils::getIcoName(Utils::getFileExtByString(path)->c_str());
        addRow(icon, path->str().substr(path->str().rfind('/') + 1), path);
    }
}

}  // namespace

JRef<String*> OpenFileView::getParentDirectory(const JRef<String*>& path) {
    const size_t slash = path->str().rfind('/');
    return newString(slash == std::string::npos || slash == 0 ? RootToken : path->str().substr(0, slash));
}

JRef<String*> OpenFileView::getPageXml(const JRef<String*>& folder, View*) {
    MarkupWriter page;
    openTitledPage(page, "item.choose");
    return page.open("filebrowserselect").attribute("path", realFolder(folder)).finish();
}

JRef<String*> OpenFileView::getDownloadFilePathXml(const JRef<String*>& fileName,
                                                   const JRef<String*>& folder) {
    DownLoadManager::getInstance()->saveAsFolder = realFolder(folder);
    MarkupWriter page;
    openTitledPage(page, "common.save");
    page.open("input").attribute("type", "text").flag("isoav", true).attribute("name", "filename");
    page.optionalAttribute("value", fileName).close();
    for (const auto& [command, key] :
         {std::pair("script:savefile", "common.save"), std::pair("script:cancelsavefile", "common.cancel")}) {
        page.open("input").attribute("type", "button").attribute("onclick", command);
        page.attribute("value", ResMng::getResVal(key)).close();
    }
    addFolderRows(page, realFolder(folder), "2");
    return page.finish();
}

JRef<String*> OpenFileView::getSkimFileSelectorXml(const JRef<String*>& folder) {
    MarkupWriter page;
    openTitledPage(page, "item.choose");
    addFolderRows(page, realFolder(folder), "3");
    return page.finish();
}

JRef<String*> OpenFileView::getFileBrowserXml(const JRef<String*>& path) {
    MarkupWriter page;
    openTitledPage(page, "common.openfile");
    page.attribute("style", "padding:0;margin:0;").open("filebrowser").attribute("src", path).close().close();
    return page.open("menubar").attribute("show", "false").finish();
}
