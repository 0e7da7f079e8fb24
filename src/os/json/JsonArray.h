// A JSON array of objects.
#pragma once

#include "os/json/JsonObject.h"

class JsonArray : public JsonObject {
  public:
    JsonArray() : JsonObject(JsonNode::Array) {}
    using JsonObject::put;
    /// Appends a copy; false when the object has no content.
    bool put(const JsonObject* object);
};
