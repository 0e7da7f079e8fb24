#include "html/js/controls/lists/JSListValue.h"

#include "html/HtmlPage.h"
#include "html/js/dom/ElementRows.h"
#include "html/js/dom/JSElementValue.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/lists/ListView.h"
#include "os/utils/Text.h"

using enum ScriptProperty::Access;

// ---- The list

const ScriptClass JSListValue::listClass_{
    .name = "listview",
    .base = &JSElementValue::elementClass_,
    .properties =
        {ElementRows::id(0),
         {"objName", 1, ReadOnly, "list"},
         {"onscrollbottom // the script that runs when the list is pulled up at its end", 2, Enumerable,
          [](ListView& list) { return list.pullStrips().bottom.script; },
          [](ListView& list, ScriptArgument text) { list.pullStrips().bottom.script = text.text(); }},
         {"onscrolltop // the same for pulling down at its start", 3, Enumerable,
          [](ListView& list) { return list.pullStrips().top.script; },
          [](ListView& list, ScriptArgument text) { list.pullStrips().top.script = text.text(); }},
         {"clickIndex // of the chosen row, see getSelectedIndex of a dataprovider", 4, Enumerable,
          [](ListView& list) { return list.getClickIndex(); },
          [](ListView& list, ScriptArgument row) { list.setClickIndex(Utils::parseToInt(row.text(), -1)); }}},
    .methods = {{"getDataProvider() -> dataprovider",
                 [](ListView& list) {
                     if (!list.hasTemplate())
                         noteScriptFault(
                             "The list shows no items: it has no child with data-role=\"listitem\"");
                     return JSDataProviderValue::dataProviderClass_.of(&list);
                 }},
                {"setHeaderShow(isShown) // the strip above the rows",
                 [](ListView& list, ScriptArgument value) {
                     list.setHeaderShow(value.text()->equalsIgnoreCase("true"));
                 }},
                {"setFooterShow(isShown) // the strip below them",
                 [](ListView& list, ScriptArgument value) {
                     list.setFooterShow(value.text()->equalsIgnoreCase("true"));
                 }},
                {"setDisplay(isShown)",
                 [](ListView& list, ScriptArgument value) {
                     list.setDisplay(!value.text()->equalsIgnoreCase("false"));
                 }}},
};

// ---- The data provider

namespace {

/// Global functions that pages call too. Numbers become texts and arrays inside an item objects. What is
/// undefined is left out, and so are functions. A quote that a page has escaped itself stays as it is.
constexpr const char* Converters = R"js((function (global) {
  function quoted(value) {
    return '"' + String(value).replace(/\\"|["\\\x00-\x1f]/g, function (found) {
      return found.length > 1 ? found : "\\u" + ("000" + found.charCodeAt(0).toString(16)).slice(-4);
    }) + '"';
  }
  function fmt(value) {
    if (typeof value == "object" && value !== null) return json2str(value);
    return typeof value == "string" || typeof value == "number" ? quoted(value) : value;
  }
  function json2str(object) {
    var members = [];
    for (var name in object)
      if (object[name] !== undefined && typeof object[name] != "function") members.push(quoted(name) + ":" + fmt(object[name]));
    return "{" + members.join(",") + "}";
  }
  if (!("fmt" in global)) global.fmt = fmt;
  if (!("json2str" in global)) global.json2str = json2str;
  function all(array) {
    var items = [];
    for (var i = 0; i < array.length; i++) {
      var text = json2str(array[i]);
      // An object of which nothing is known is a row still.
      items.push(text == "{}" && array[i] instanceof Object ? '{"listitem":{}}' : text);
    }
    return "[" + items.join(",") + "]";
  }
  if (!("JsonArrayToString" in global)) global.JsonArrayToString = all;
  all.ofOne = json2str;
  Object.defineProperty(global, "items as text", {value: all});
})(this);)js";

/// The first argument as the text of an item, or of several; empty when there is none.
JRef<String*> converted(ScriptCall& call, bool isOne) {
    const JRef<JScript*> script = call.script();
    if (!script || call[0].isUndefined() || call[0].isNull()) return String::nullString();
    const JRef<String*> name = newString("items as text");  // a page may have functions of the other names
    if (!script->globalFunction(name)) script->parseScript(newString(Converters));
    const ScriptObject ofAll = script->globalFunction(name);
    ScriptValue text;
    (isOne ? ofAll.function("ofOne") : ofAll).call({call[0].value()}, &text);
    return newString(text.text());
}

/// Tells the author of a text that holds no items.
bool told(bool isTaken, const JRef<String*>& text) {
    if (!isTaken && !text->equals("[]"))
        noteScriptFault("The list can't read this item: it needs objects such as {title: {text: \"Tea\"}}");
    return isTaken;
}

/// The second argument; the end of the list for one that is missing or lies outside.
int indexOrEnd(const ListView& list, ScriptCall& call) {
    const int index = call[1].integer(-1);
    return index < 0 || index > list.getCount() ? list.getCount() : index;
}

bool addItemObj(ListView& list, ScriptCall& call) {
    const JRef<String*> text = converted(call, true);
    return told(list.addItem(text, indexOrEnd(list, call)), text);
}

bool addItemObjs(ListView& list, ScriptCall& call) {
    const JRef<String*> text = converted(call, false);
    return told(list.addItems(text, indexOrEnd(list, call)), text);
}

ScriptValue getValue(ListView& list, ScriptCall& call) {
    if (call.count() != 3) return call.fail();
    const JRef<String*> value =
        list.getAttrValue(Utils::parseToInt(call[0].text(), -1), call[1].text(), call[2].text());
    if (!value)
        noteScriptFault("The list has no \"" + call[1].text()->str() + "\" in its row " +
                        call[0].text()->str());
    return value ? value : String::nullString();
}

ScriptValue setValue(ListView& list, ScriptCall& call) {
    if (call.count() != 4) return call.fail();
    if (!list.setAttrValue(Utils::parseToInt(call[0].text(), -1), call[1].text(), call[2].text(),
                           call[3].text()))
        noteScriptFault("The list's item has no \"" + call[1].text()->str() + "\" with a \"" +
                        call[2].text()->str() + "\" that could be changed");
    return {};
}

bool clear(ListView& list) {
    list.clear();
    return true;
}

void setTimeout(ListView& list, ScriptCall& call) {
    if (call.count() > 0) list.setTimeout(call[0].integer(-1));
}

ScriptValue itemOrNull(const JRef<View*>& row) {
    return row ? JSListItemObjValue::itemClass_.of(row) : nullptr;
}

}  // namespace

const ScriptClass JSDataProviderValue::dataProviderClass_{
    .name = "dataprovider",
    .properties = {{"objName", 0, ReadOnly, "listdata"}},
    .methods = {{"appendItem(json) -> boolean // the texts of the item's JSON: "
                 "appendItem(JSON.stringify({listitem: {listid: '7'}, title: {text: 'Tea'}}))",
                 [](ListView& list, ScriptArgument text) {
                     return told(list.appendItem(text.text()), text.text());
                 }},
                {"appendItems(json) -> boolean // a JSON array of them",
                 [](ListView& list, ScriptArgument text) {
                     return told(list.appendItems(text.text()), text.text());
                 }},
                {"addItem(json, index?) -> boolean",
                 [](ListView& list, ScriptCall& call) {
                     return told(list.addItem(call[0].text(), indexOrEnd(list, call)), call[0].text());
                 }},
                {"addItems(json, index) -> boolean",
                 [](ListView& list, ScriptCall& call) {
                     return told(list.addItems(call[0].text(), call[1].integer(-1)), call[0].text());
                 }},
                {"removeItem(index) -> boolean",
                 [](ListView& list, ScriptArgument index) { return list.removeItem(index.integer(-1)); }},
                {"clear() -> true", clear},
                {"refreshData() // shows what has changed", [](ListView& list) { list.refreshData(); }},
                {"getCount() -> number", [](ListView& list) { return list.getCount(); }},
                {"getValue(index, key, attribute) -> text // data.getValue(0, 'sign', 'src'); empty for "
                 "the text of a <font>: keep a number that you count up yourself",
                 getValue},
                {"setValue(index, key, attribute, text) // data.setValue(0, 'title', 'text', 'Tea'); "
                 "data.refreshData(). Changes only what the item came with: give each one title: {text: ''}",
                 setValue},
                {"setTimeout(milliseconds) // how long a pulled list may stay refreshing", setTimeout},
                {"getSelectedIndex() -> number // in a handler of something in a row, or of a menu "
                 "opened there, that row: -1 if it has gone, or was filled anew with other texts or "
                 "without a listid. Else, as in the callback of a question, the one that a finger "
                 "came down on last, also to scroll: -1 after one has been added or removed",
                 [](ListView& list) { return list.getClickIndex(); }},
                {"getSelectedItem() -> item or null",
                 [](ListView& list) { return itemOrNull(list.getSelectedItem()); }},
                {"getItemById(id) -> item or null",
                 [](ListView& list, ScriptArgument id) { return itemOrNull(list.getItemById(id.text())); }},
                {"getSelectedId() -> text", [](ListView& list) { return list.getSelectedId(); }},
                {"removeItemById(id) -> boolean",
                 [](ListView& list, ScriptCall& call) {
                     return call.count() > 0 && list.removeItemById(call[0].text());
                 }},
                {"addItemObjs(objects[], index?) -> boolean", addItemObjs},
                {"appendItemObjs(objects[]) -> boolean",
                 [](ListView& list, ScriptCall& call) {
                     const JRef<String*> text = converted(call, false);
                     return told(list.appendItems(text), text);
                 }},
                {"addItemObj(object, index?) -> boolean // the ids of the template, where "
                 "text fills a <font>: data.addItemObj({listitem: {listid: '7'}, title: {text: 'Tea'}})",
                 addItemObj},
                {"appendItemObj(object) -> boolean",
                 [](ListView& list, ScriptCall& call) {
                     const JRef<String*> text = converted(call, true);
                     return told(list.appendItem(text), text);
                 }}},
};

// ---- An item

namespace {

bool isChecked(View& row) {
    const CheckBoxView* box = ListView::firstCheckBoxOf(row);
    return box && box->getChecked();
}

void setChecked(View& row, ScriptArgument value) {
    const bool isWanted = !value.text()->equals("false");
    if (CheckBoxView* box = ListView::firstCheckBoxOf(row)) box->setChecked(isWanted);
}

JRef<String*> valueOfBox(View& row) {
    const CheckBoxView* box = ListView::firstCheckBoxOf(row);
    return box ? box->getAttribute(AttrValue) : nullptr;
}

void setValueOfBox(View& row, ScriptArgument value) {
    const JRef<String*> text = value.text();
    CheckBoxView* box = ListView::firstCheckBoxOf(row);
    if (!box) return;
    box->value = text;
    box->attributes->setAttribute(AttrValue, text);
}

}  // namespace

const ScriptClass JSListItemObjValue::itemClass_{
    .name = "item",
    .properties = {{"id // its listid", 0, ReadOnly, [](View& row) { return row.getAttribute(AttrListid); }},
                   {"objName", 1, ReadOnly, "item"},
                   {"href", 2, ReadOnly, [](View& row) { return row.getAttribute(AttrHref); }},
                   {"checked", 3, Enumerable, isChecked, setChecked},
                   {"value // of its check box", 4, Enumerable, valueOfBox, setValueOfBox}},
};
