#include "os/json/JsonObject.h"

namespace {
JRef<String*> textOf(const JsonNode* node) {
    return node ? newString(node->text) : new String();
}
}  // namespace

bool JsonObject::parse(const char* text) {
    root_ = JsonNode::parse(text ? text : "");
    return root_.has_value();
}

bool JsonObject::has(const JRef<String*>& key) const {
    return root_ && root_->find(cText(key));
}

JsonNode::Kind JsonObject::kindOf(const char* key) const {
    const JsonNode* member = root_ ? root_->find(key) : nullptr;
    return member ? member->kind : JsonNode::Null;
}

JRef<String*> JsonObject::getStr(const char* key) const {
    return textOf(root_ ? root_->find(key ? key : "") : nullptr);
}

std::unique_ptr<JsonObject> JsonObject::getJsonObject(const char* key) const {
    const JsonNode* member = root_ ? root_->find(key ? key : "") : nullptr;
    if (!member) return nullptr;
    auto copy = std::make_unique<JsonObject>();
    copy->parse(member->write().c_str());
    return copy;
}

bool JsonObject::put(const JRef<String*>& key, const JRef<String*>& value) {
    if (!root_ || root_->kind != JsonNode::Object) return false;
    root_->children.push_back({JsonNode::Text, cText(value), cText(key), {}});
    return true;
}

bool JsonObject::put(const JRef<String*>& key, int value) {
    return put(key, newString(std::to_string(value)));
}

bool JsonObject::put(const JRef<String*>& key, const JsonObject& value) {
    std::optional<JsonNode> copy = value.copyOfObject();
    if (!copy || !root_ || root_->kind != JsonNode::Object) return false;
    copy->label = cText(key);
    root_->children.push_back(std::move(*copy));
    return true;
}

void JsonObject::remove(const JRef<String*>& key) {
    if (root_)
        std::erase_if(root_->children, [&](const JsonNode& member) { return member.isCalled(cText(key)); });
}

/// Written and read back, so that texts which make no document are refused here.
std::optional<JsonNode> JsonObject::copyOfObject() const {
    return root_ ? JsonNode::parse(root_->write()) : std::nullopt;
}

JRef<String*> JsonObject::toString() const {
    return root_ ? newString(root_->write()) : new String();
}

JRef<ArrayList*> JsonObject::keys() const {
    const JRef<ArrayList*> labels = new ArrayList();
    if (!root_) return labels;
    for (const JsonNode& member : root_->children) labels->addElement(newString(member.label));
    return labels;
}

JRef<HashMap*> JsonObject::getAllData() const {
    const JRef<HashMap*> data = new HashMap();
    if (!root_) return data;
    for (const JsonNode& member : root_->children) data->put(newString(member.label), textOf(&member));
    return data;
}
