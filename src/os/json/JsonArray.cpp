#include "os/json/JsonArray.h"

bool JsonArray::put(const JsonObject* object) {
    std::optional<JsonNode> copy = object ? object->copyOfObject() : std::nullopt;
    if (!copy || !root_ || root_->kind != JsonNode::Array) return false;
    root_->children.push_back(std::move(*copy));
    return true;
}
