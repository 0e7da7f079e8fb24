// The reference for page authors keeps up with the code. The list of script classes is written from the
// binder's tables: UPDATE_DOCS=1 test_docs writes it anew.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>

#include "html/ViewTable.h"
#include "html/js/ScriptTable.h"
#include "html/js/client/JSApplicationValue.h"
#include "html/js/client/JSPluginManagerValue.h"
#include "html/js/client/JSPushInfoValue.h"
#include "html/js/client/JSPushRecords.h"
#include "html/js/client/JSUaaManagerValue.h"
#include "html/js/controls/bars/JSMenuBarValue.h"
#include "html/js/controls/bars/JSTabBarValue.h"
#include "html/js/controls/charts/JSCanvasValue.h"
#include "html/js/controls/files/JSFileSetValue.h"
#include "html/js/controls/group/JSHtmlGroupValue.h"
#include "html/js/controls/lists/JSListValue.h"
#include "html/js/controls/maps/JSMapRecords.h"
#include "html/js/data/JSCacheValue.h"
#include "html/js/data/JSLocalCacheValue.h"
#include "html/js/dom/JSDocumentValue.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/net/JSFormCallBackValue.h"
#include "html/js/net/JSResponseInfoValue.h"
#include "html/js/sound/JSAudioPlayerValue.h"
#include "html/js/sound/JSRecordValue.h"
#include "html/js/util/JSUtilValue.h"
#include "html/js/window/JSLogValue.h"
#include "html/js/window/JSWindowValue.h"
#include "markup/HtmlConst.h"
#include "platform/device/NSFileManager.h"
#include "platform/device/NSRegularExpression.h"
#include "support/SourceFolder.h"

namespace {

namespace fs = std::filesystem;
using Texts = std::vector<std::string>;

struct Entry {
    const ScriptClass* scriptClass;
    std::string origin;  // how a script gets such an object; what stands in `` there its pages contain
};

// No table names the classes of these two lists: rows hand their objects out.
const Entry onEveryPage[] = {
    {&JSWindowValue::windowClass_, "The global object: its members stand alone, without `window.`"},
    {&JSDocumentValue::documentClass_, "`document`"},
    {&JSUtilValue::utilClass_, "`util`, `Util`"},
    {&JSLogValue::logClass_, "`Log`"},
    {&JSLocalCacheValue::localCacheClass_, "`localCache`"},
    {&JSPluginManagerValue::pluginManagerClass_, "`PluginManager`"},
    {&JSUaaManagerValue::uaaManagerClass_, "`UaaManager`"},
};
const Entry handedOut[] = {
    {&JSElementValue::elementClass_,
     "What all elements have, and the whole of those without a class of their own. Scripts don't reach "
     "p, p2, pre, menu, marqueelist and jiugong: give the id to a block around them"},
    {&JSStyleValue::styleClass_, "`document.getElementById('total').style`"},
    {&JSHtmlGroupValue::htmlGroupClass_,
     "The `<htmlgroup>` that a page stands in, from `util.getHtmlGroupById`"},
    {&JSTabBarCellValue::tabClass_, "A tab of a `<tabbar>`"},
    {&JSMenuCellValue::menuClass_, "A menu of a `<menubar>`"},
    {&JSFileItemValue::fileItemClass_, "A file of a `<fileset>`"},
    {&JSDataProviderValue::dataProviderClass_, "The data of a `<list>`, from `getDataProvider`"},
    {&JSListItemObjValue::itemClass_, "An item of a `<list>`"},
    {&JSRectValue::rectClass_, "`getClientRect` of a `<canvas>`"},
    {&AddrInfo::scriptClass_, "An address that a map has found"},
    {&JSResponseInfoValue::responseInfoClass_, "What the functions of `util.setRegister` get"},
    {&JSFormCallBackValue::formResultClass_, "What the functions `success` and `fail` of a `<form>` get"},
    {&JSCacheValue::cacheClass_, "`document.cache`"},
    {&JSRecordValue::recordClass_, "`util.getRecord()`"},
    {&JSAudioPlayerValue::audioPlayerClass_, "`util.getAudioPlayer()`"},
    {&JSApplicationValue::applicationInfoClass_, "What is known about an app"},
    {&JSPNSPushInfoValue::pnsPushInfoClass_, "A message that has arrived"},
    {&JSPushChannelInfoValue::pushChannelInfoClass_, "A channel of push messages"},
};

std::string read(const std::string& path) {
    return std::string(NSFileManager::readFile(path).view());
}

/// What the expression's first group finds.
Texts found(const std::string& text, const char* expression) {
    Texts groups;
    for (const auto& match : NSRegularExpression::create(expression)->matches(text))
        groups.push_back(match.groups[1]);
    return groups;
}

std::string joined(const Texts& texts) {
    std::string all;
    for (const std::string& text : texts) all += (all.empty() ? "" : ", ") + text;
    return all;
}

/// "Util|util" is one member with two names.
std::string member(std::string names) {
    for (size_t bar; (bar = names.find('|')) != std::string::npos;) names.replace(bar, 1, "` = `");
    return "`" + names + "`";
}

/// A bar would end the column, and markup would take effect.
std::string cell(std::string_view note) {
    std::string text;
    for (const char c : note) text += c == '|' ? "\\|" : c == '<' ? "&lt;" : std::string(1, c);
    return text;
}

std::string tagOf(int tag, const char* type) {
    if (tag == TagText) return "<a";
    return "<" + HtmlConst::tagName(_HTMLID(tag))->str() +
           (type ? " type=\"" + std::string(type) + "\"" : "");
}

// ---- Which page of the apps that come along shows a method

const std::vector<std::pair<fs::path, std::string>>& shownPages() {
    static const auto pages = [] {
        std::vector<std::pair<fs::path, std::string>> all;
        for (const char* folder : {"/resources/apps/gallery@lumenwise/pages", "/resources/apps"})
            for (const auto& file : fs::recursive_directory_iterator(sourcePath(folder)))
                if (file.path().extension() == ".xhtml" || file.path().extension() == ".js")
                    all.emplace_back(file.path(), read(file.path()));
        std::ranges::stable_sort(all, {}, [](const auto& page) {
            const bool isGallery = page.first.string().find("/pages/") != std::string::npos;
            return (isGallery ? "a" : "b") + page.first.string();
        });
        return all;
    }();
    return pages;
}

/// The page calls the method, and names the class or what hands its objects out.
bool shows(const std::string& page, const ScriptMethod& method, const Entry& entry, const Texts& origins) {
    const std::string call(method.signature.call.substr(0, method.signature.call.find('(') + 1));
    const bool standsAlone = entry.scriptClass == &JSWindowValue::windowClass_;
    for (size_t at = 0; (at = page.find(call, at)) != std::string::npos; at++) {
        const char before = at ? page[at - 1] : ' ';
        if (standsAlone ? !isalnum(before) && before != '.' : before == '.')
            return standsAlone || std::ranges::any_of(origins, [&](const std::string& origin) {
                       return page.find(origin) != std::string::npos;
                   });
    }
    return false;
}

std::string exampleOf(const ScriptMethod& method, const Entry& entry) {
    const Texts origins = found(entry.origin, "`([^`]+?)[>()]*`");
    for (const auto& [path, text] : shownPages()) {
        if (!shows(text, method, entry, origins)) continue;
        const std::string link = fs::relative(path, sourcePath("/docs/authors"));
        return "[" + (path.parent_path().filename() / path.stem()).string() + "](" + link + ")";
    }
    return {};
}

/// Of the table of properties, or of calls.
struct Row {
    std::string name, type, note;

    std::string text() const { return name + " | " + type + " | " + note + " |\n"; }
};

Row rowOf(const ScriptMethod& method, const Entry& entry, const std::string& before = "") {
    const ScriptSignature& signature = method.signature;
    for (const std::string_view type : {"text", "number", "boolean"})
        if (signature.result == type && !method.function.gives.empty()) {
            EXPECT_EQ(method.function.gives, type) << entry.scriptClass->name << "." << signature.name;
        }
    const std::string note = cell(signature.note), example = exampleOf(method, entry);
    std::string names(signature.name);
    names.replace(names.rfind('|') + 1, std::string::npos, before + std::string(signature.call));
    return {member(names), std::string(signature.result),
            note + (note.empty() || example.empty() ? "" : " · ") + example};
}

/// Without a type it has no effect.
Row rowOf(const ScriptProperty& property) {
    const bool isWritten = property.access == ScriptProperty::Enumerable && property.write;
    const bool isRead = property.read || property.read.text;
    const ScriptSignature& signature = property.signature;
    Row row{member(std::string(signature.name)), {}, isWritten ? "" : "read only"};
    const std::string type(signature.result.empty() ? property.read.gives : signature.result);
    const bool isUnused = type == "undefined" || type == "null" || signature.note == "has no effect";
    if (signature.name.empty() || (!isRead && !isWritten) || isUnused) return row;
    EXPECT_NE(type, "") << signature.name << ": the type can't be told from its reader, write \"-> type\"";
    row.type = type;
    row.note += (isWritten || signature.note.empty() ? "" : " · ") + cell(signature.note);
    return row;
}

/// Members of which there is nothing to say but their type share a row.
std::string tableOf(const char* heads, const std::vector<Row>& rows) {
    std::string table;
    for (size_t i = 0; i < rows.size(); i++) {
        const Row& row = rows[i];
        const bool isPlain = row.note.empty() || row.note == "read only";
        const bool joins = i && isPlain && rows[i - 1].type == row.type && rows[i - 1].note == row.note;
        if (joins) table.resize(table.size() - Row{"", row.type, row.note}.text().size());
        table += (joins ? ", " : "| ") + row.text();
    }
    return table.empty() ? "" : "\n| " + std::string(heads) + " | |\n|---|---|---|\n" + table;
}

/// The members of the class that its base doesn't have in the same way.
std::string membersOf(const Entry& entry, const std::set<std::string>& common) {
    const ScriptClass& scriptClass = *entry.scriptClass;
    std::set<std::string> known;
    if (scriptClass.base)
        for (const ScriptProperty& property : scriptClass.base->properties)
            known.insert(rowOf(property).text());
    Texts shared, unused;
    std::vector<Row> properties, calls;
    for (const ScriptProperty& property : scriptClass.properties) {
        const Row row = rowOf(property);
        if (property.signature.name.empty() || known.contains(row.text())) continue;
        if (row.type.empty())
            unused.push_back(row.name);
        else if (common.contains(row.text()))
            shared.push_back(row.name);
        else
            properties.push_back(row);
    }
    const std::string name = scriptClass.name;
    if (entry.origin.find("`new ") != std::string::npos && scriptClass.constructorArguments.length() > 0)
        calls.push_back(rowOf({scriptClass.constructorArguments, {}}, entry, "new " + name));
    for (const ScriptMethod& method : scriptClass.methods) calls.push_back(rowOf(method, entry));
    for (const ScriptMethod& method : scriptClass.statics) calls.push_back(rowOf(method, entry, name + "."));
    std::string text;
    if (!shared.empty()) text += "\nAs [many objects](#what-many-objects-have): " + joined(shared) + "\n";
    if (!unused.empty()) text += "\nWithout effect: " + joined(unused) + "\n";
    return text + tableOf("property | holds", properties) + tableOf("call | gives", calls);
}

/// In the order of their origins.
std::vector<Entry> entriesOf(const std::map<const ScriptClass*, Texts>& origins) {
    std::vector<Entry> entries;
    for (const auto& [scriptClass, texts] : origins) entries.push_back({scriptClass, joined(texts)});
    std::ranges::sort(entries, {}, &Entry::origin);
    return entries;
}

using Chapter = std::pair<const char*, std::vector<Entry>>;

/// What many classes have in the same way: one row at most for each name.
std::set<std::string> commonRows(const auto& chapters) {
    std::map<std::string, std::map<std::string, int>> rowsByName;
    for (const Chapter& chapter : chapters)
        for (const Entry& entry : chapter.second)
            for (const ScriptProperty& property : entry.scriptClass->properties)
                if (const Row row = rowOf(property); !row.type.empty()) rowsByName[row.name][row.text()]++;
    std::set<std::string> common;
    for (const auto& [name, rows] : rowsByName) {
        const auto most = std::ranges::max_element(rows, {}, [](const auto& row) { return row.second; });
        if (most->second >= 12) common.insert(most->first);
    }
    return common;
}

std::string scriptReference() {
    std::map<const ScriptClass*, Texts> controls, constructed;
    for (const ScriptTable& table : allScriptTables())
        for (const ControlRow& row : table.controls)
            if (row.scriptClass) controls[row.scriptClass].push_back("`" + tagOf(row.tag, row.type) + ">`");
    for (const ScriptTable& table : allScriptTables()) {
        for (const ScriptClass* scriptClass : table.classes) {
            auto& origins = controls.contains(scriptClass) ? controls : constructed;
            origins[scriptClass].push_back("`new " + std::string(scriptClass->name) + "`");
        }
    }
    const Chapter chapters[] = {{"On every page", {std::begin(onEveryPage), std::end(onEveryPage)}},
                                {"Made with new", entriesOf(constructed)},
                                {"Elements", entriesOf(controls)},
                                {"Handed out by others", {std::begin(handedOut), std::end(handedOut)}}};
    const std::set<std::string> common = commonRows(chapters);
    std::string text, table;
    for (const std::string& row : common) table += "| " + row;
    std::map<std::string, std::string> described;  // by name and members: where
    for (const auto& [title, entries] : chapters) {
        text += "\n## " + std::string(title) + "\n";
        for (const Entry& entry : entries) {
            const std::string name = entry.scriptClass->name, members = membersOf(entry, common);
            const ScriptClass* base = entry.scriptClass->base;
            std::string& first = described[name + members];
            text += "\n### " + name + "\n\n" + entry.origin;
            if (!first.empty()) text += ": as " + first;
            if (base) text += std::string(first.empty() ? "; with" : ", and") + " all of " + base->name;
            text += "\n" + (first.empty() ? members : "");
            if (first.empty()) first = entry.origin;
        }
    }
    return "# Script objects\n\n"
           "<!-- Written from the binder's tables: UPDATE_DOCS=1 build/sanitize/tests/test_docs -->\n\n"
           "Every class with all its members. [Scripts](scripts.md) tells what they are for. A property "
           "without "
           "effect is accepted, but the client neither fills nor reads it.\n\n"
           "In a call `name?` may be left out, `names[]` is an array, `done(path)` a function and what it "
           "gets, "
           "`{url, data?}` an object with these members, and `ignored` may be anything. A call with another "
           "number of arguments is told in the [log](surprises.md#where-to-look). The links lead to a page "
           "that "
           "uses the method.\n\n"
           "## What many objects have\n\n| property | holds | |\n|---|---|---|\n" +
           table + text;
}

TEST(Reference, ScriptObjectsAreThoseOfTheBinder) {
    const std::string path = sourcePath("/docs/authors/script-objects.md"), reference = scriptReference();
    if (getenv("UPDATE_DOCS")) NSFileManager::writeFile(path, reference);
    EXPECT_TRUE(read(path) == reference) << "stale: run this test with UPDATE_DOCS=1";

    for (const auto& file : fs::recursive_directory_iterator(sourcePath("/src/html"))) {
        if (file.path().extension() != ".cpp") continue;
        for (const std::string& name :
             found(read(file.path()), R"re(ScriptClass [\w:]+\{\s*\.name = "(\w+)")re"))
            EXPECT_TRUE(reference.find("### " + name + "\n") != std::string::npos)
                << name << " belongs into one of the lists of this test";
    }
}

TEST(Reference, EveryTagAndCommandIsDescribed) {
    const std::string tags = read(sourcePath("/docs/authors/tags.md"));
    for (const ViewTable& table : allViewTables()) {
        for (const ViewRow& row : table) {
            const std::string tag = tagOf(row.tag, row.type) + ">";
            EXPECT_TRUE(row.tag == TagText || tags.find(tag) != std::string::npos) << tag;
        }
    }
    const std::string links = read(sourcePath("/docs/authors/links.md"));
    const Texts commands =
        found(read(sourcePath("/src/logic/CommandTable.cpp")), R"re(\{Command::\w+, "([^"]+)")re");
    EXPECT_FALSE(commands.empty());
    for (const std::string& command : commands)
        EXPECT_TRUE(links.find("`" + command) != std::string::npos) << command;
}

TEST(Reference, LinksLeadToFiles) {
    for (const auto& file : fs::recursive_directory_iterator(sourcePath("/docs"))) {
        if (file.path().extension() != ".md") continue;
        for (const std::string& link : found(read(file.path()), R"re(\](?:\(|: )([\w@./-]+\.\w+)[#)\n])re"))
            EXPECT_TRUE(fs::exists(file.path().parent_path() / link)) << link << " in " << file.path();
    }
}

}  // namespace
