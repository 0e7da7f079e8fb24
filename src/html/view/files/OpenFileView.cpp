#include "html/view/files/OpenFileView.h"

#include "conn/PreviewDataInfo.h"
#include "event/EventManager.h"
#include "event/OpenPageEvent.h"
#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "html/css/SkinManager.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/TopLevelContainerView.h"
#include "html/view/files/FileBrowserSelectView.h"
#include "markup/HtmlIds.h"
#include "markup/MarkupWriter.h"
#include "os/files/FileInformation.h"
#include "os/global/ResMng.h"
#include "os/utils/Files.h"
#include "os/utils/Images.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "platform/device/NSFileManager.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/Window.h"

namespace {

// Of the page that saves a copy of a download.
constexpr char NameField[] = "filename", FolderField[] = "folder", SourceField[] = "source";

JRef<String*> fieldOf(HtmlPage& page, const char* name) {
    const JRef<ArrayList*> fields = page.getElementsByName(newString(name));
    return fields && !fields->isEmpty() ? fields->at<View*>(0)->getValue() : nullptr;
}

JRef<String*> realFolder(const JRef<String*>& folder) {
    return folder->equals(OpenFileView::RootToken) ? Utils::GetRootPath() : folder;
}

void openTitledPage(MarkupWriter& page, const char* titleKey) {
    page.open("html").open("head").open("title").attribute("show", "false").close().close();
    OpenFileView::addHeader(page, ResMng::getResVal(titleKey));
    page.open("body");
}

/// The way up and a row for each entry; a tap on a folder opens a page of that kind again.
void addFolderRows(MarkupWriter& page, const JRef<String*>& folder, const char* kind) {
    page.open("div").attribute("style", "padding:0 10dp;background-color:#ffffff");
    const auto addRow = [&](const JRef<String*>& icon, const std::string& caption,
                            const JRef<String*>& path) {
        page.open("item").attribute("style", "height:44dp;color:#26323f");
        page.attribute("icon", icon).attribute("iconwidth", 28);
        page.attribute("caption", caption).attribute("isfileview", kind).attribute("filepath", path).close();
    };
    addRow(Utils::getIcoName("up"), "...", OpenFileView::getParentDirectory(folder));
    HandedDocuments::keepChanged();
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
    page.close();
}

/// What the skin of "filebrowser" says about the chooser's title.
void addChooserTitle(MarkupWriter& page, const JRef<SkinInfo*>& skin) {
    const auto skinned = [&](const char* key, const JRef<String*>& otherwise = nullptr) {
        const JRef<String*> text = skin ? skin->style.get(key) : nullptr;
        return isEmpty(text) ? otherwise : text;
    };
    std::string style;
    if (skin) {
        if (const JRef<String*> overlay = skin->style.getTitleOverlayImage(); !isEmpty(overlay))
            style = "overlay:url(" + overlay->str() + ");";
        // Without a colour of its own the bar looks like the app's other ones.
        if (const JRef<String*> color = skinned("title-background-color"))
            style += "background-color:" + color->str() + ";";
    }
    page.open("header").open("titlebar").attribute("style", style);
    page.attribute("title", skinned("title-title", ResMng::getResVal("item.choose")));
    page.attribute("caption", skinned("title-caption", ResMng::getResVal("common.titleback")))
        .optionalAttribute("icon", skinned("title-icon"))
        .optionalAttribute("clickicon", skinned("title-clickicon"));
    page.flag("hidericon", true).attribute("iconhref", "script:close").close().close();
}

}  // namespace

JRef<String*> OpenFileView::getParentDirectory(const JRef<String*>& path) {
    const size_t slash = path->str().rfind('/');
    return newString(slash == std::string::npos || slash == 0 ? RootToken : path->str().substr(0, slash));
}

JRef<String*> OpenFileView::getPageXml(const JRef<String*>& folder, const JRef<String*>& filter,
                                       HtmlPage* from) {
    MarkupWriter page;
    page.open("html").open("head").open("title").attribute("show", "false").close().close();
    addChooserTitle(
        page, from ? SkinManager::getInstance()->getControlSkinInfo(TagFilebrowser, from->appId) : nullptr);
    page.open("body").attribute("style", "background-color:rgb(232,232,232);margin:0;padding:0;");
    page.open("filebrowserselect").attribute("path", realFolder(folder));
    return page.optionalAttribute("filter", filter).finish();
}

JRef<String*> OpenFileView::getPageXml(const JRef<String*>& folder, View* view) {
    return getPageXml(folder, nullptr, view ? view->getPage() : nullptr);
}

JRef<String*> OpenFileView::getDownloadFilePathXml(const JRef<String*>& fileName, const JRef<String*>& folder,
                                                   const JRef<String*>& source) {
    MarkupWriter page;
    openTitledPage(page, "common.save");
    page.open("div").attribute("style", "padding:8dp");
    page.open("input").attribute("type", "text").flag("isoav", true).attribute("name", NameField);
    page.optionalAttribute("value", fileName).close().close();
    page.open("div").attribute("style", "padding:0 8dp 8dp 8dp");
    for (const auto& [command, key] :
         {std::pair("script:savefile", "common.save"), std::pair("script:cancelsavefile", "common.cancel")}) {
        page.open("input").attribute("type", "button").attribute("onclick", command);
        page.attribute("style", "margin:0 8dp 0 0");
        page.attribute("value", ResMng::getResVal(key)).close();
    }
    for (const auto& [name, value] :
         {std::pair(FolderField, realFolder(folder)), std::pair(SourceField, source)}) {
        page.open("input").attribute("type", "hidden");
        page.attribute("name", name).attribute("value", value).close();
    }
    addFolderRows(page.close(), realFolder(folder), "2");
    return page.finish();
}

JRef<String*> OpenFileView::saveElsewhere(HtmlPage& page, const JRef<String*>& folder) {
    return getDownloadFilePathXml(fieldOf(page, NameField), folder, fieldOf(page, SourceField));
}

bool OpenFileView::saveCopy(HtmlPage& page) {
    const JRef<String*> folder = fieldOf(page, FolderField), name = fieldOf(page, NameField);
    if (isEmpty(folder) || !Utils::isSingleName(name)) return false;
    const std::string from = Utils::allowedPath(cText(fieldOf(page, SourceField)));
    const std::string to = Utils::allowedPath(folder->str() + "/" + name->str(), true);
    return !from.empty() && !to.empty() && NSFileManager::copyItem(from, to);
}

JRef<String*> OpenFileView::getSkimFileSelectorXml(const JRef<String*>& folder) {
    MarkupWriter page;
    openTitledPage(page, "item.choose");
    addFolderRows(page, realFolder(folder), "3");
    return page.finish();
}

void OpenFileView::addHeader(MarkupWriter& page, const JRef<String*>& title) {
    page.open("header").open("titlebar").attribute("title", title);
    page.attribute("iconhref", "script:close").flag("hidericon", true).close().close();
}

JRef<String*> OpenFileView::getFileBrowserXml(const JRef<String*>& path) {
    MarkupWriter page;
    openTitledPage(page, "common.openfile");
    return page.attribute("style", "padding:0;margin:0;").open("filebrowser").attribute("src", path).finish();
}

static void openNow(HtmlPage& from, const JRef<String*>& markup, View* view, const JRef<Object*>& object) {
    auto* event = new OpenPageEvent;
    event->content = markup;
    event->isNewPage = true;
    event->appId = from.appId;
    event->basePath = from.pageFolder;
    event->referrerId = from.uniqueId;
    event->callerView = view;
    if (object) event->params->put(newString(FileChoiceKey), object);
    EventManager::getInstance()->handleEvent(ModuleWindows, event);
    const JRef<Window*> window = from.appWindow();
    const int top = window ? window->getActivePageIndex() : -1;
    if (top < 0 || top == window->getPageIndex(&from)) return;  // it couldn't be opened
    auto* body = dynamic_cast<TopLevelContainerView*>(from.getSingleView(TagBody).get());
    if (PageControlView* shown = body ? body->shownPageView() : nullptr) shown->keepsContent = true;
    HtmlPage* chooser = window->pageAt(top);
    PageGuests::add(&from, chooser, [chooser] { chooser->closePage(); });
}

void OpenFileView::open(HtmlPage& from, const JRef<String*>& markup, View* view, Object* object) {
    // A page whose scripts ask while it loads would come in over it.
    Utils::showInFront(&from, [page = WeakRef<HtmlPage>(&from), markup, asker = WeakRef<View>(view),
                               object = JRef<Object*>(object)] {
        if (page) openNow(*page.get(), markup, asker.get(), object);
    });
}

JRef<String*> OpenFileView::getPreviewZipFileXhtml(const JRef<String*>& list,
                                                   const PreviewDataInfo& request) {
    const JRef<DomElement*> root = DomParser::parseXmlText(list);
    const JRef<ArrayList*> entries = root ? root->selectChildNodes("item") : nullptr;
    if (!entries || entries->isEmpty()) return newString("");
    MarkupWriter rows;
    const auto openRow = [&](const char* type, const JRef<String*>& caption, const JRef<String*>& link) {
        rows.open("listitem")
            .attribute("type", "oneline")
            .attribute("style", "background-color:#ffffff;label-size:0");
        rows.attribute("icon", Utils::getIcoName(type)).attribute("caption", caption).attribute("href", link);
    };
    openRow("up", newString("..."), newString("script:close"));
    rows.close();
    for (int i = 0; i < entries->length(); ++i) {
        const DomElement& entry = *entries->at<DomElement*>(i);
        const JRef<String*> type = entry.getAttribute("type");
        openRow(type->c_str(), entry.getAttribute("caption"), request.url);
        rows.attribute("path", entry.getAttribute("path"))
            .flag("ispreview", true)
            .attribute("urltype", type)
            .close();
    }
    return rows.finish();
}
