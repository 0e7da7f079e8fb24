// A JSON object that the engine builds or reads. Texts go in and come out as they stand in the document:
// whoever puts free text passes it through escapeJson first.
#pragma once

#include <memory>
#include <optional>

#include "os/base/ArrayList.h"
#include "os/base/HashMap.h"
#include "os/base/JRef.h"
#include "os/base/String.h"
#include "os/json/JsonNode.h"

class JsonObject {
  public:
    JsonObject() : JsonObject(JsonNode::Object) {}
    virtual ~JsonObject() = default;

    /// Replaces the content. False for text that is no complete document; the object then takes no members.
    bool parse(const char* text);
    bool parse(const JRef<String*>& text) { return parse(cText(text)); }

    bool has(const JRef<String*>& key) const;
    /// Null for a missing member, too.
    JsonNode::Kind kindOf(const char* key) const;
    /// The text of the first member with that key; empty for a missing one and for all but texts and numbers.
    JRef<String*> getStr(const JRef<String*>& key) const { return getStr(cText(key)); }
    JRef<String*> getStr(const char* key) const;
    /// A copy of the member; none when there is no such member, and without content when it is no object.
    std::unique_ptr<JsonObject> getJsonObject(const JRef<String*>& key) const {
        return getJsonObject(cText(key));
    }
    std::unique_ptr<JsonObject> getJsonObject(const char* key) const;

    /// Appends a member; an earlier one with that key stays and is still the one that getStr finds.
    bool put(const JRef<String*>& key, const JRef<String*>& value);
    /// Written as a text: "5".
    bool put(const JRef<String*>& key, int value);
    /// A copy of the other object; false when that has no content or is an array.
    bool put(const JRef<String*>& key, const JsonObject& value);

    void remove(const JRef<String*>& key);

    JRef<String*> toString() const;
    /// Strings in the order of the members, repeated ones included.
    JRef<ArrayList*> keys() const;
    /// From each key to its text; of repeated keys the last one counts.
    JRef<HashMap*> getAllData() const;

    /// None for an array and for what would not be readable again.
    std::optional<JsonNode> copyOfObject() const;

  protected:
    explicit JsonObject(JsonNode::Kind kind) : root_(JsonNode{kind, {}, {}, {}}) {}
    std::optional<JsonNode> root_;  // none after text that could not be read
};
