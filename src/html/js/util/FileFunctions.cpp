// Functions of "util" for text files, folders, the databases of apps, and caches.
#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/js/data/JSDateBaseValue.h"
#include "html/js/data/JSDbValue.h"
#include "html/js/util/UtilTables.h"
#include "os/global/Global.h"
#include "os/utils/Apps.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "view/cache/DatabaseManager.h"

namespace {

bool writeFile(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> path = newString(writablePath(page, call[0])), text = call[1].text();
    if (isEmpty(path)) return false;
    Utils::createFolder(Utils::getFileDirectory(path)->c_str());
    // Who writes true means the same, and would lose all that is there.
    if (call.count() == 3 && (call[2].integer(0) == 1 || call[2].text()->equals("true")))
        return Utils::appendwriteTxtFile(path, text);
    // The byte-order mark lets editors tell the encoding.
    const bool isMarked = path->endsWith(".txt") || path->endsWith(".TXT");
    return Utils::writeTxtFile(path, isMarked ? newString("\xEF\xBB\xBF" + text->str()) : text);
}

bool deleteFolder(HtmlPage& page, ScriptCall& call) {
    const std::string path = writablePath(page, call[0]);
    return !Utils::isNameless(&page, call[0].text(), path) && !path.empty() &&
           Utils::deleteFolder(path.c_str());
}

/// Here "sys:" too means the app's folder.
ScriptValue absolutePath(HtmlPage& page, ScriptCall& call) {
    if (call.count() == 0) return {};
    std::string link = call[0].text()->str();
    const std::string scheme = link.substr(0, 4);
    if (scheme != "res:" && scheme != "sys:") return "";
    for (size_t at; (at = link.find(scheme)) != std::string::npos;) link.erase(at, scheme.size());
    return Utils::getAppPath(page.appId)->str() + "/" + link;
}

/// An app's databases bear its id, or a beginning of the name in front of its "@". A longer beginning could
/// be the id of another enterprise's app, and "system" is the client's own.
bool isOwnDatabase(const HtmlPage& page, const JRef<String*>& name) {
    if (isEmpty(name) || name->equals("system")) return false;
    return name->indexOf('@') >= 0 ? name->equals(page.appId) : page.appId->startsWith(name);
}

ScriptValue appDatabase(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> name = call[0].text()->toLowerCase();
    DataBase* database =
        isOwnDatabase(page, name) ? DatabaseManager::getInstance()->openDataBase(name) : nullptr;
    return database ? JSDateBaseValue::dataBaseClass_.of(new JSDateBaseValue(database)) : nullptr;
}

/// Only one that is open already.
ScriptValue openedDatabase(HtmlPage& page, ScriptCall& call) {
    const JRef<String*> name = newString(cText(call.text(0, 1)))->toLowerCase();
    DataBase* database = isOwnDatabase(page, name) ? DatabaseManager::getInstance()->getAppDb(name) : nullptr;
    if (!database || !database->checkDB()) return nullptr;
    const JRef<JSDbValue*> value = new JSDbValue(&page);
    value->setDataBase(database);
    return JSDbValue::dbClass_.of(value);
}

bool cleanCache(HtmlPage& page) {
    postCommand(page, newString("script:clearallcache"));
    return true;
}

}  // namespace

UtilTable fileFunctions() {
    return {
        {"readFile(path) -> text // of a file that isn't UTF-8 it guesses the encoding: have tables saved as "
         "'CSV UTF-8'. Not for photos: md5 and base64Encode get the same few bytes of each",
         [](HtmlPage& page, ScriptCall& call) {
             // It may come from an old Chinese editor. An empty one may still hold its mark.
             return Utils::inUtf8(Utils::readTxtFile(newString(readablePath(page, call[0]))));
         }},
        {"writeFile(path, text, 1?) -> boolean // with 1 the text is added at the end. A new .txt "
         "file begins with a byte order mark",
         writeFile},
        {"deleteFolder(path) -> boolean // util.deleteFolder('sys:data/myapp'). Of 'sys:data/myapp/' + id an "
         "empty id leaves nothing",
         deleteFolder},
        {"getAbsolutePath(link) -> text // of a 'res:' or 'sys:' link, below the folder of this app",
         absolutePath},
        {"getAppPath() -> text // the folder of this app",
         [](HtmlPage& page) { return Utils::getAppPath(page.appId); }},
        {"getAppDb(name) -> DataBase or null // util.getAppDb(util.getAppId()). All pages share it and what "
         "one of them has begun there: what others write before its commit is lost if that never comes. "
         "Each statement waits for the disk, so write many rows in one transaction. A shorter name, such as "
         "'stock', is shared by all apps whose ids begin so",
         appDatabase},
        {"getDB(name) -> DB or null // the same, if getAppDb has opened it", openedDatabase},
        {"cleanCache() -> true // empties the client's caches", cleanCache},
        {"setPageDataClearDay(days) -> boolean // how long savePageData keeps the values of all apps: what "
         "is older goes at the client's start; 0, as at first: until they are removed",
         [](ScriptCall& call) { return Global::getGlobal()->setPageDataClearDay(call[0].integer(0)); }},
        {"getPageDataClearDay() -> text",
         [](ScriptCall&) { return std::to_string(Global::getPageDataClearDay()); }},
    };
}
