// What the scripts of a page keep: sessions, for as long as the app is open, and the values of controls, for
// good.
#include "html/HtmlPage.h"
#include "html/view/core/View.h"
#include "view/cache/CacheManager.h"
#include "view/cache/DatabaseManager.h"
#include "view/window/WinManagerModule.h"

namespace {

JRef<CacheDataInfo*> savedValue(const JRef<String*>& url, const JRef<String*>& key, const JRef<String*>& id) {
    JRef<CacheDataInfo*> row = new CacheDataInfo();
    row->url = url;
    row->key = key;
    row->id = id;
    return row;
}

bool save(const JRef<String*>& url, const JRef<String*>& key, View& control) {
    const JRef<CacheDataInfo*> row = savedValue(url, key, control.getID());
    row->type = control.getCtrlName();
    row->value = control.getCacheValue();
    if (!row->value) return false;  // a password, or a view that has no value
    CacheManager* cache = CacheManager::getInstance();
    return cache->isExist(url, key, row->id) ? cache->upDate(row) : cache->insert(row);
}

}  // namespace

void HtmlPage::setStringSession(const JRef<String*>& name, const JRef<String*>& value) {
    if (const JRef<Window*> app = appWindow()) app->stringSessions->put(name, value);
}

JRef<String*> HtmlPage::getStringSession(const JRef<String*>& name) {
    const JRef<Window*> app = appWindow();
    return app ? jrefCast<String*>(app->stringSessions->get(name)) : nullptr;
}

void HtmlPage::setArraySession(const JRef<String*>& name, const JRef<JsValObj*>& value) {
    if (const JRef<Window*> app = appWindow()) app->arraySessions->put(name, value);
}

JRef<JsValObj*> HtmlPage::getArraySession(const JRef<String*>& name) {
    const JRef<Window*> app = appWindow();
    const JRef<JsValObj*> value = app ? jrefCast<JsValObj*>(app->arraySessions->get(name)) : nullptr;
    return value ? value : JRef<JsValObj*>(new JsValObj());
}

bool HtmlPage::savePageData(const JRef<String*>& key) {
    const JRef<ArrayList*> views = getAllClildViews();
    // In one: a client that is killed meanwhile keeps all old values or all new ones.
    DatabaseManager& database = *CacheManager::getInstance()->getDatabase();
    if (!database.beginTransaction()) return false;
    for (int i = 0; i < views->length(); i++) {
        View& view = *views->at<View*>(i);
        if (view.getCacheValue() && !isEmpty(view.getID())) save(pageUrl, key, view);
    }
    if (database.commitTransaction()) return true;
    database.executeUpdate(newString("rollback"));
    return false;
}

bool HtmlPage::loadPageData(const JRef<String*>& key) {
    const JRef<ArrayList*> rows = CacheManager::getInstance()->query(pageUrl, key, nullptr);
    for (int i = 0; i < rows->length(); i++) {
        const CacheDataInfo& row = *rows->at<CacheDataInfo*>(i);
        const JRef<View*> control = getElementById(row.id, row.type);
        if (control && row.type->equals(control->getCtrlName())) control->setCacheValue(row.value);
    }
    return !rows->isEmpty();
}

bool HtmlPage::removePageData(const JRef<String*>& key) {
    return CacheManager::getInstance()->deleteData(savedValue(pageUrl, key, nullptr));
}

bool HtmlPage::isSavedPageData(const JRef<String*>& key) {
    return CacheManager::getInstance()->isExist(pageUrl, key, nullptr);
}

bool HtmlPage::saveCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    const JRef<View*> control = getElementById(id);
    return control && save(pageUrl, key, *control);
}

bool HtmlPage::loadCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    const JRef<ArrayList*> rows = CacheManager::getInstance()->query(pageUrl, key, id);
    if (rows->isEmpty()) return false;
    const CacheDataInfo& row = *rows->at<CacheDataInfo*>(0);
    const JRef<View*> control = getElementById(row.id, row.type);
    if (control) control->setCacheValue(row.value);
    return bool(control);
}

bool HtmlPage::removeCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    return CacheManager::getInstance()->deleteData(savedValue(pageUrl, key, id));
}

bool HtmlPage::isSavedCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    return CacheManager::getInstance()->isExist(pageUrl, key, id);
}
