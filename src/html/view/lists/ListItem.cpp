#include "html/view/lists/ListItem.h"

#include "html/view/lists/ListRow.h"
#include "markup/Element.h"

namespace {
bool isItem(const JsonNode& node) {
    return node.kind == JsonNode::Object && !node.children.empty();
}
}  // namespace

ListItem::ListItem(std::string text) : text_(std::move(text)) {
    text_.shrink_to_fit();
}

ListItem::~ListItem() {
    dropRow();
}

JRef<ListItem*> ListItem::parserStrToJson(const std::string& text) {
    const std::optional<JsonNode> record = JsonNode::parse(text);
    return record && isItem(*record) ? new ListItem(text) : nullptr;
}

std::vector<JRef<ListItem*>> ListItem::parseArray(const std::string& text) {
    std::vector<JRef<ListItem*>> items;
    std::string written;
    const bool areItems = JsonNode::takeElements(text, [&](const JsonNode& record) {
        written.clear();
        record.writeTo(written);
        items.emplace_back(new ListItem(written));
        return isItem(record);
    });
    return areItems ? std::move(items) : std::vector<JRef<ListItem*>>();
}

JsonNode ListItem::record() const {
    return JsonNode::parse(text_).value_or(JsonNode());
}

std::string ListItem::valueOf(const std::string& key, const std::string& attribute) const {
    if (text_.find(attribute) == std::string::npos) return "";  // searches go through all items
    const JsonNode whole = record();
    const JsonNode* attributes = whole.find(key);
    return attributes ? attributes->textOf(attribute) : "";
}

const std::string& ListItem::id() const {
    if (!id_) id_ = std::make_unique<std::string>(valueOf(RootKey, "listid"));
    return *id_;
}

const ListItem::Entries& ListItem::entered() const {
    static const Entries none;
    return entered_ ? *entered_ : none;
}

void ListItem::setEntered(Entries entries) {
    entered_ = entries.empty() ? nullptr : std::make_unique<Entries>(std::move(entries));
}

bool ListItem::isChecked() const {
    const String checked(valueOf("checkid", "checked"));
    return checked.equalsIgnoreCase("true") || checked.equalsIgnoreCase("yes") ||
           checked.parseToFloat(0) != 0;
}

std::optional<std::string> ListItem::textWith(const std::string& key, const std::string& attribute,
                                              const std::string& value) const {
    JsonNode whole = record();
    for (JsonNode& attributes : whole.children) {
        if (attributes.kind != JsonNode::Object || unescapeJson(attributes.label) != key) continue;
        for (JsonNode& member : attributes.children) {
            if (member.label != attribute) continue;
            member = {JsonNode::Text, escapeJson(value), attribute, {}};
            return whole.write();
        }
    }
    return std::nullopt;
}

const JRef<ListItem*>& ListItem::remembered() {
    if (!likeness) likeness = new ListItem(text_);
    return likeness;
}

void ListItem::takePlaceOf(const ListItem& former) {
    if (former.height > 0) height = former.height;  // the best guess until its row is shown; 0 is none
    likeness = former.likeness;
    if (!likeness) return;
    likeness->text_ = text_;
    likeness->id_ = nullptr;
}

void ListItem::dropRow() {
    if (!row) return;
    row->removeView();
    row->parent = nullptr;
    row->content().element->parent = nullptr;  // a script may hold a part of it longer than the list lives
    row = nullptr;
}
