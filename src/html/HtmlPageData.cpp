// What the scripts of a page keep: sessions, for as long as the app is open, and the values of controls, for
// good.
#include <map>
#include <set>

#include "html/FoundFields.h"
#include "html/HtmlPage.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/files/InputFileView.h"
#include "html/view/form/FormValues.h"
#include "html/view/form/HiddenView.h"
#include "html/view/group/PlaceInGroup.h"
#include "markup/HtmlIds.h"
#include "os/net/UrlUtil.h"
#include "platform/device/NSFileManager.h"
#include "view/cache/CacheManager.h"
#include "view/window/WinManagerModule.h"

namespace {

std::string kindAndName(const JRef<String*>& ctrlName, const std::string& name) {
    return kindInDraft(ctrlName) + "\n" + name;
}

/// The draft that was loaded last. What a script builds later gets nothing by itself: it may be for another
/// record.
struct LoadedDraft {
    JRef<String*> key;
    std::set<std::string> left = {};  // by kind and name: for tabs whose file hadn't come by then
    WeakRef<HtmlDocument> document;   // that it was loaded into: a page that begins anew has new tabs
};

std::string kindAndName(const CacheDataInfo& row) {
    return kindAndName(row.type, row.id->str());
}

/// Whether a tab whose file hasn't come may have another field of that name in drafts. The id of a tab stands
/// in those that are made of a field's "name".
bool mayBeInTabToCome(const std::string& name, View& root) {
    return std::ranges::any_of(viewsBelow<PageControlView>(root), [&name](PageControlView* tab) {
        return tab->awaitsFile() && (isEmpty(tab->getID()) || !name.starts_with('\n'));
    });
}

constexpr char AsInMarkup[] = "markup";

/// A hidden field of the page's own files: unless a script sets it, it says what belongs to this version of
/// the page, such as the form's number. In markup that a script or a server has made it may say what only the
/// draft knows.
bool isConstant(const HtmlPage& page, const View& view) {
    if (!dynamic_cast<const HiddenView*>(&view) || isEmpty(page.pageUrl)) return false;
    const HtmlDocument* document = view.element->getDocument();
    const auto* tab = viewAbove<PageControlView>(view);
    const auto* place = page.findState<PlaceInGroup>();
    const bool isFile = !UrlUtil::isOnNetwork(page.pageUrl->str()) && !(place && place->isGiven);
    return (document == page.document.get() && isFile) || (tab && tab->isFileOfApp(document));
}

JRef<CacheDataInfo*> rowOf(const HtmlPage& page, View& view, const std::string& name, const KeptValue& kept) {
    JRef<CacheDataInfo*> row = new CacheDataInfo();
    row->url = page.pageUrl;
    row->id = newString(name);
    row->type = view.getCtrlName();
    row->value = newString(kept.text);
    row->details = kept.details;
    row->files = kept.files;
    if (isConstant(page, view) && kept.files.empty() && view.value->equals(view.defaultValue))
        row->details = {AsInMarkup};
    return row;
}

/// With files of the field's own, unless it still has them: those of the draft go with its row.
KeptValue keptValue(const HtmlPage& page, const View& view, const CacheDataInfo& row) {
    KeptValue kept{row.value->str(), row.files, row.details};
    // Earlier releases wrote the path of a photo or a signature, which may lie in a folder of the page's
    // choice.
    if (row.type->equals("camera") || row.type->equals("handsign")) {
        const bool isFile = kept.files.empty() && FormValues::mayBeNamedByPage(kept.text, page.appId) &&
                            NSFileManager::fileExistsAtPath(kept.text);
        if (isFile) kept.files = {kept.text};
        if (kept.text.starts_with('/')) kept.text.clear();
    }
    const auto* file = dynamic_cast<const InputFileView*>(&view);
    if (!kept.files.empty() && !(file && file->holds(kept)))
        kept.files = CacheManager::takeFiles(kept.files, "data/tmp").value_or(kept.files);
    return kept;
}

void bringBack(const HtmlPage& page, const View& view, Field& field, const CacheDataInfo& row,
               const KeptValue& kept) {
    const bool isOfPage = row.url && row.url->equals(page.pageUrl) && isConstant(page, view);
    if (isOfPage && kept.details == std::vector<std::string>{AsInMarkup})
        field.setDefaultValue();
    else
        field.setCacheValue(kept);
}

/// Under which the page's values are stored.
JRef<String*> ownKey(const HtmlPage& page, const JRef<String*>& key) {
    const auto* place = page.findState<PlaceInGroup>();
    return place && !isEmpty(key) ? newString(key->str() + place->keyEnd) : key;
}

/// A page outside any group also removes what side pages have saved: it may be the answer to their form, or
/// the first page, which clears up behind a visitor.
bool removeSaved(const HtmlPage& page, const JRef<String*>& key, const JRef<String*>& id) {
    CacheManager& cache = *CacheManager::getInstance();
    bool isRemoved = cache.deleteData(page.appId, ownKey(page, key), id);
    if (page.findState<PlaceInGroup>() || isEmpty(key)) return isRemoved;
    for (const char* end : PlaceInGroup::SideKeyEnds)
        isRemoved &= cache.deleteData(page.appId, newString(key->str() + end), id);
    return isRemoved;
}

/// Also where the draft holds nothing for such a field.
void noteDraft(View* below, const JRef<String*>& key, void (InputFileView::*note)(const std::string&)) {
    if (!below) return;
    for (InputFileView* each : viewsBelow<InputFileView>(*below)) (each->*note)(cText(key));
}

/// Of several alike, as the lines of an order, one may have been removed. The others have moved up, and the
/// last numbers mean nothing any more.
std::vector<std::string> numbersLeftOver(const HtmlPage& page, const JRef<String*>& key,
                                         const FieldNames& names) {
    std::set<std::string> stored;
    const JRef<ArrayList*> rows = CacheManager::getInstance()->query(page.appId, key, nullptr);
    for (int i = 0; i < rows->length(); ++i) {
        const CacheDataInfo& row = *rows->at<CacheDataInfo*>(i);
        if (row.url->equals(page.pageUrl)) stored.insert(row.id->str());
    }
    std::vector<std::string> found;
    for (const auto& [name, count] : names) {
        std::string last;
        for (int number = count + 1; stored.contains(last = name + "\n" + std::to_string(number)); ++number)
            found.push_back(last);
    }
    return found;
}

}  // namespace

void HtmlPage::setStringSession(const JRef<String*>& name, const JRef<String*>& value) {
    const JRef<Window*> app = appWindow();
    if (!app) return;
    app->stringSessions->put(name, value);
    if (app->openedFor->containsKey(name)) app->openedFor->put(name, value);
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
    ++savedDrafts;
    noteDraft(rootView.get(), key, &InputFileView::noteSave);
    FieldNames names;
    std::vector<JRef<CacheDataInfo*>> rows;
    for (const FoundField& each : fieldsBelow(rootView.get(), &names)) {
        const auto kept = each.name.empty() ? std::nullopt : each.field->getCacheValue();
        if (kept) rows.push_back(rowOf(*this, *each.view, each.name, *kept));
    }
    std::vector<std::string> dropped = numbersLeftOver(*this, ownKey(*this, key), names);
    auto* draft = findState<LoadedDraft>();
    const bool isLoaded = draft && draft->document == document.get() && draft->key && draft->key->equals(key);
    std::erase_if(dropped, [&](const std::string& name) {
        // What no field has taken since the load is for one that hasn't come.
        const auto isIts = [&name](const std::string& left) {
            return left.substr(left.find('\n') + 1) == name;
        };
        return isLoaded ? std::ranges::any_of(draft->left, isIts)
                        : rootView && mayBeInTabToCome(name, *rootView);
    });
    if (isLoaded)
        for (const auto& row : rows) draft->left.erase(kindAndName(*row));
    return CacheManager::getInstance()->insert(appId, ownKey(*this, key), rows, dropped);
}

bool HtmlPage::loadPageData(const JRef<String*>& key) {
    noteDraft(rootView.get(), key, &InputFileView::noteLoad);
    const JRef<ArrayList*> rows = CacheManager::getInstance()->query(appId, ownKey(*this, key), nullptr);
    auto& draft = state<LoadedDraft>();
    draft = {key, {}, document.get()};
    for (int i = 0; i < rows->length(); i++) draft.left.insert(kindAndName(*rows->at<CacheDataInfo*>(i)));
    if (!rootView) return !rows->isEmpty();
    for (AwaitingRole* each : viewsBelow<AwaitingRole>(*rootView)) each->forgetAwaited();
    bringBackFields(rows, *rootView);
    return !rows->isEmpty();
}

void HtmlPage::bringBackFields(const JRef<ArrayList*>& rows, View& part) {
    std::map<std::string, JRef<CacheDataInfo*>> values;
    for (int i = 0; i < rows->length(); i++) {
        const JRef<CacheDataInfo*> row = rows->at<CacheDataInfo*>(i);
        values[kindAndName(*row)] = row;
    }
    if (values.empty()) return;
    auto& left = state<LoadedDraft>().left;
    // Which of several alike it is only the whole page tells.
    for (const FoundField& each : fieldsBelow(rootView.get())) {
        const View* above = each.view.get();
        while (above && above != &part) above = above->parent;
        const auto value = values.find(kindAndName(each.view->getCtrlName(), each.name));
        if (!above || value == values.end() || left.erase(value->first) == 0) continue;
        const CacheDataInfo& row = *value->second;
        bringBack(*this, *each.view, *each.field, row, keptValue(*this, *each.view, row));
    }
}

void HtmlPage::tabHasCome(View& tab) {
    const auto* draft = findState<LoadedDraft>();
    if (!draft || draft->document != document.get() || draft->left.empty()) return;
    bringBackFields(CacheManager::getInstance()->query(appId, ownKey(*this, draft->key), nullptr), tab);
}

std::vector<std::string> HtmlPage::heldFiles() {
    std::vector<std::string> files;
    const auto add = [&files](const std::vector<std::string>& some) {
        files.insert(files.end(), some.begin(), some.end());
    };
    findMember([&add](const HtmlPage& page) {  // all pages of a group
        for (const FoundField& each : fieldsBelow(page.rootView.get())) {
            if (const auto kept = each.field->getCacheValue()) add(kept->files);
            add({each.view->getValue()->str()});
        }
        return false;
    });
    return files;
}

bool HtmlPage::removePageData(const JRef<String*>& key) {
    return removeSaved(*this, key, nullptr);
}

bool HtmlPage::isSavedPageData(const JRef<String*>& key) {
    return CacheManager::getInstance()->isExist(appId, ownKey(*this, key), nullptr);
}

bool HtmlPage::saveCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    ++savedDrafts;
    const JRef<View*> control = getElementById(id);
    noteDraft(control.get(), key, &InputFileView::noteSave);
    auto* field = dynamic_cast<Field*>(control.get());
    if (!field) noteScriptFault("Nothing is kept: this page has no field \"" + id->str() + "\"");
    const auto kept = field ? field->getCacheValue() : std::nullopt;
    return kept && CacheManager::getInstance()->insert(appId, ownKey(*this, key),
                                                       {rowOf(*this, *control, id->str(), *kept)});
}

bool HtmlPage::loadCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    noteDraft(getElementById(id).get(), key, &InputFileView::noteLoad);
    const JRef<ArrayList*> rows = CacheManager::getInstance()->query(appId, ownKey(*this, key), id);
    if (rows->isEmpty()) return false;
    const CacheDataInfo& row = *rows->at<CacheDataInfo*>(rows->length() - 1);
    const JRef<View*> control = getElementById(row.id, row.type);
    auto* field = dynamic_cast<Field*>(control.get());
    if (!field) return false;
    // Pages hand values over so, also to fields of another kind, but none that the user sees can show a tick.
    const std::string kind = kindInDraft(row.type);
    if ((kind == "checkbox" || kind == "radio") && !takesTick(*control)) return false;
    bringBack(*this, *control, *field, row, keptValue(*this, *control, row));
    return true;
}

bool HtmlPage::removeCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    return removeSaved(*this, key, id);
}

bool HtmlPage::isSavedCtrlData(const JRef<String*>& key, const JRef<String*>& id) {
    return CacheManager::getInstance()->isExist(appId, ownKey(*this, key), id);
}
