#include "html/js/data/JSJsonValue.h"

#include "html/js/engine/ScriptErrors.h"
#include "os/json/JsonNode.h"

// The engine's trees keep texts as they stand in a document. Scripts pass and get plain texts.
static JRef<String*> escaped(ScriptArgument text) {
    return newString(escapeJson(text.text()->str()));
}

/// A copy: changes don't reach the tree that it was taken from. Null when there is no such member.
template <class Value>
static ScriptValue child(JSJsonValue& json, const ScriptClass& ofClass, ScriptCall& call) {
    std::unique_ptr<JsonObject> copy = json.tree->getJsonObject(escaped(call[0]));
    return copy ? ofClass.of(new Value(std::move(copy))) : nullptr;
}

static std::vector<ScriptMethod> withSharedMethods(std::vector<ScriptMethod> methods) {
    methods.insert(methods.end(),
                   {{"parse(text) -> boolean // reads objects only: for a list use JSON.parse. After a text "
                     "that it can't read, also an empty one, take a new object",
                     [](JSJsonValue& json, ScriptCall& call) { return json.tree->parse(call[0].text()); }},
                    {"get(name) -> text // empty for what is neither a text nor a number",
                     [](JSJsonValue& json, ScriptCall& call) {
                         return unescapeJson(json.tree->getStr(escaped(call[0]))->str());
                     }},
                    {"has(name) -> boolean",
                     [](JSJsonValue& json, ScriptCall& call) { return json.tree->has(escaped(call[0])); }},
                    {"toString() -> text", [](JSJsonValue& json) { return json.tree->toString(); }}});
    return methods;
}

const ScriptClass JSJsonValue::jsonClass_{
    .name = "Json",
    .construct = [](ScriptCall&) { return new JSJsonValue(std::make_unique<JsonObject>()); },
    .methods = withSharedMethods(
        {{"put(name, text) -> boolean",
          [](JSJsonValue& json, ScriptCall& call) {
              const JRef<String*> name = escaped(call[0]);
              json.tree->remove(name);  // or get() would go on finding the old text
              return json.tree->put(name, escaped(call[1]));
          }},
         {"getchildObject(name) -> Json or null // a copy of an object inside",
          [](JSJsonValue& json, ScriptCall& call) { return child<JSJsonValue>(json, jsonClass_, call); }}}),
};

const ScriptClass JSJsonArray::jsonArrayClass_{
    .name = "JsonArray",
    .construct = [](ScriptCall&) { return new JSJsonArray(std::make_unique<JsonArray>()); },
    .methods =
        withSharedMethods({{"put(json) -> boolean // adds a copy at the end: toString() writes the list",
                            [](JSJsonArray& array, ScriptCall& call) {
                                auto* tree = dynamic_cast<JsonArray*>(array.tree.get());
                                auto* element = dynamic_cast<JSJsonValue*>(call[0].native<Object>());
                                if (!element)
                                    noteScriptFault("A JsonArray takes only a Json, made by new Json()");
                                return tree && element && tree->put(element->tree.get());
                            }},
                           {"getchildObject(name) -> JsonArray or null // a copy",
                            [](JSJsonArray& array, ScriptCall& call) {
                                return child<JSJsonArray>(array, jsonArrayClass_, call);
                            }}}),
};
