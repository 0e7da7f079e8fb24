#include "html/js/data/JSFileValue.h"

#include "event/Alerts.h"
#include "html/PageFiles.h"
#include "html/PageLinks.h"
#include "html/js/data/JSDateValue.h"
#include "html/js/engine/ScriptErrors.h"
#include "os/db/DataBase.h"
#include "os/files/FileBatch.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Paths.h"
#include "view/download/DownLoadManager.h"

/// The path that a script means. What lies outside the storage root is no path for anybody.
static JRef<String*> resolve(ScriptCall& call, ScriptArgument link) {
    const JRef<String*> text = UrlUtil::withPlainScheme(link.text());
    return text->startsWith("file:") ? text->substring(5) : Utils::getAbsolutionPath(text, call.page());
}

static JSFileValue* construct(ScriptCall& call) {
    if (call.count() == 1 || call.count() == 2) {
        auto* value = new JSFileValue(new FileInformation(resolve(call, call[0]), call[1].truth()));
        value->isNamed = !Utils::isNameless(call.page(), call[0].text(), value->file->getPath()->str());
        value->hasPath = !isEmpty(call[0].text()) || value->file->isFolderFlag();
        return value;
    }
    Utils::showAlert(AlertError, newString("JS objcect Error"),
                     newString("File Object Constructor parameters Error!"));
    return new JSFileValue(new FileInformation("", false));
}

/// The folder itself, then everything in it; files that are there already are replaced. True when all of it
/// arrived.
static bool copyFolder(FileInformation& folder, const JRef<String*>& to) {
    FileInformation target(to, true);
    if (isEmpty(target.getPath())) return false;
    ArrayList entries;
    FileBatch files;
    bool isWhole = folder.listPathsIncludeFolderAndFile(entries, true);
    isWhole = (target.exists() || target.Mkdir()) && isWhole;
    for (int i = 0; i < entries.length(); i++) {
        const JRef<String*> entry = entries.at<String*>(i);
        if (DataBase::isLog(entry->str())) continue;  // its database brings it along, if it still needs one
        const JRef<String*> place = folder.getCopyToFilePath(folder.getPath(), target.getPath(), entry);
        const bool isThere = folder.isFolder(entry) && folder.isFolder(place);
        isWhole = (isThere || folder.loopCopyFilesWhileIsFolder(entry, place, files)) && isWhole;
    }
    return files.putInPlace() && isWhole;
}

/// Where a file goes, in a folder that is made for it. None when the script lacks the name: the next file
/// would replace this one there.
static JRef<String*> placeFor(const FileInformation& file, ScriptCall& call) {
    if (call[0].isUndefined() || call[0].isNull()) {
        noteScriptFault("A file needs its new path: this one is undefined or null");
        return nullptr;
    }
    const JRef<String*> to = resolve(call, call[0]);
    if (!file.isFolderFlag() && file.exists()) FileInformation(to, false).mkdirs();
    return to;
}

static bool copyTo(JSFileValue& value, ScriptCall& call) {
    const JRef<String*> to = placeFor(*value.file, call);
    if (!to) return false;
    if (!value.file->isFolderFlag()) return value.file->copyTo(to);
    return value.file->isFolder(value.file->getPath()) && copyFolder(*value.file, to);
}

/// A downloaded file leaves the list of downloads too.
static bool deleteFile(JSFileValue& value) {
    if (!value.isNamed) return false;
    const JRef<String*> path = value.file->getPath();
    const bool isDeleted = value.file->deleteFile();
    if (!path->startsWith((Utils::rootPath() + "/data/download/").c_str()) || value.file->exists())
        return isDeleted;
    ArrayList& files = DownLoadManager::getInstance()->downloaded();
    for (int i = files.length() - 1; i >= 0; i--) {
        if (files.at<DownLoadInfo*>(i)->path->equals(path)) files.removeAt(i);
    }
    return isDeleted;
}

/// The object of a folder keeps the old path.
static bool renameTo(JSFileValue& value, ScriptCall& call) {
    if (!value.isNamed) return false;
    const JRef<String*> to = placeFor(*value.file, call);
    if (!to) return false;
    return value.file->isFolderFlag() ? value.file->copyDirectoryTo(to, true) : value.file->renameTo(to);
}

static bool exists(JSFileValue& value) {
    return value.hasPath && value.file->exists();
}

static int64_t length(JSFileValue& value) {
    return value.hasPath ? value.file->length() : 0;
}

static JRef<String*> filter(ScriptCall& call) {
    const JRef<String*> text = call[0].text();
    return isEmpty(text) ? newString("*") : text;
}

static ScriptValue list(JSFileValue& value, ScriptCall& call) {
    ArrayList paths;
    value.file->listPath(filter(call), paths, false);
    return ScriptValue::texts(&paths);
}

static ScriptValue listFiles(JSFileValue& value, ScriptCall& call) {
    ArrayList files;
    ScriptValue::List objects;
    value.file->listFiles(filter(call)->c_str(), files, false);
    for (int i = 0; i < files.length(); i++) {
        objects.push_back(JSFileValue::fileClass_.of(new JSFileValue(files.at<FileInformation*>(i))));
    }
    return objects;
}

const ScriptClass JSFileValue::fileClass_{
    .name = "File",
    .construct = construct,
    .constructorArguments =
        "(path, isFolder?) // new File('sys:data/plan.pdf'); with true its calls work on a whole folder",
    .properties = {{"objName", 0, ScriptProperty::ReadOnly, "file"}},
    .methods = {{"isFolder() -> boolean",
                 [](JSFileValue& value) { return value.file->isFolder(value.file->getPath()); }},
                {"getParent() -> text", [](JSFileValue& value) { return value.file->getParent(); }},
                {"exists() -> boolean", exists},
                {"length() -> number", length},
                {"deleteFile() -> boolean", deleteFile},
                {"mkdir() -> boolean", [](JSFileValue& value) { return value.file->Mkdir(); }},
                {"mkdirs() -> boolean // the folders above it, and itself if it is one",
                 [](JSFileValue& value) { return value.file->mkdirs(); }},
                {"createFile() -> boolean", [](JSFileValue& value) { return value.file->createFile(); }},
                {"renameTo(path) -> boolean // the whole new path; a file there is replaced", renameTo},
                {"copyTo(path) -> boolean // new File('res:plan.pdf').copyTo('sys:data/plan.pdf'); a file "
                 "there is replaced",
                 copyTo},
                {"list(pattern?) -> text[] // whole paths. The pattern is a regular expression: list('jpg$')",
                 list},
                {"listFiles(pattern?) -> File[]", listFiles},
                {"getFilePath() -> text", [](JSFileValue& value) { return value.file->getPath(); }},
                {"getFileName() -> text", [](JSFileValue& value) { return value.file->getShortFilename(); }},
                {"getModifiedDate() -> Date or null",
                 [](JSFileValue& value) -> ScriptValue {
                     if (!value.file->exists()) return nullptr;
                     return JSDateValue::dateClass_.of(new JSDateValue(value.file->getModefiedDate()));
                 }}},
};
