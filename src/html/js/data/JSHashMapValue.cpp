#include "html/js/data/JSHashMapValue.h"

#include "html/js/data/JSDateValue.h"
#include "html/js/data/JSJsonValue.h"
#include "html/js/engine/ScriptElements.h"
#include "os/base/Integer.h"

namespace {

/// Stands for a container inside another one. Scripts can only ask whether it is there, so it needn't be
/// kept: there are no rings then, and no chains too long to be freed.
class NestedContainer : public Object {
  public:
    explicit NestedContainer(Object* container) : container_(container), hash_(container->hashCode()) {}
    int hashCode() override { return hash_; }
    bool equals(const Object& other) override {
        const auto* nested = dynamic_cast<const NestedContainer*>(&other);
        return nested && container_ && nested->container_ == container_.get();
    }

  private:
    WeakRef<Object> container_;
    int hash_;
};

/// What a container stores for a script value: its text, but an element or another object of ours as itself;
/// nothing for undefined and null.
JRef<Object*> stored(ScriptArgument value) {
    if (value.isUndefined() || value.isNull()) return nullptr;
    auto* const native = value.native<Object>();
    if (dynamic_cast<JSArrayListValue*>(native) || dynamic_cast<JSHashMapValue*>(native))
        return new NestedContainer(native);
    const bool isText = !native || dynamic_cast<JSDateValue*>(native) || dynamic_cast<JSJsonValue*>(native);
    if (isText) return value.text();
    return native;
}

/// Lists look numbers up as numbers, which no stored text equals: a number is found again only as a text.
JRef<Object*> lookedUp(ScriptArgument value) {
    return value.isNumber() ? JRef<Object*>(new Integer(Integer::parseInt(*value.text()))) : stored(value);
}

std::string textOf(Object* element) {
    auto* text = dynamic_cast<String*>(element);
    return text ? text->str() : std::string();
}

std::string joined(ArrayList& elements) {
    std::string text;
    for (int i = 0; i < elements.length(); i++) text += (i ? "," : "") + textOf(elements.at<Object*>(i));
    return text;
}

/// All keys, or all values.
template <const HashMap::Line& (HashMap::*line)()>
ScriptValue textsOf(JSHashMapValue& value) {
    const HashMap::Line& all = (value.map.*line)();
    return ScriptElements::of(
        all.elements.data(), all.elements.size(),
        [&all](size_t i) { return ScriptValue(textOf(all.elements[i])); }, nullptr, all.state);
}

void put(JSHashMapValue& value, ScriptCall& call) {
    const JRef<Object*> key = stored(call[0]), element = stored(call[1]);
    if (key && element) value.map.put(key, element);
}

int index(ScriptArgument value) {
    return Integer::parseInt(*value.text());
}

std::string elementAt(JSArrayListValue& value, ScriptCall& call) {
    const int at = std::max(0, index(call[0]));
    return at < value.list.length() ? textOf(value.list.at<Object*>(at)) : "IndexOutOfBoundsException";
}

void addElement(JSArrayListValue& value, ScriptCall& call) {
    if (const JRef<Object*> element = stored(call[0])) value.list.addElement(element);
}

void insertElementAt(JSArrayListValue& value, ScriptCall& call) {
    const int at = index(call[1]);
    const JRef<Object*> element = stored(call[0]);
    if (element && at >= 0 && at <= value.list.length()) value.list.insert(element, at);
}

void setElementAt(JSArrayListValue& value, ScriptCall& call) {
    const int at = index(call[1]);
    const JRef<Object*> element = stored(call[0]);
    if (element && at >= 0 && at < value.list.length()) value.list.setElementAt(element, at);
}

void removeElementAt(JSArrayListValue& value, ScriptCall& call) {
    const int at = index(call[0]);
    if (at >= 0 && at < value.list.length()) value.list.removeAt(at);
}

/// A list of this length is refused rather than made.
constexpr int LongestList = 1000000;

}  // namespace

const ScriptClass JSHashMapValue::hashMapClass_{
    .name = "HashMap",
    .construct = [](ScriptCall&) { return new JSHashMapValue; },
    .methods = {{"containsKey(key) -> boolean",
                 [](JSHashMapValue& value, ScriptCall& call) {
                     const JRef<Object*> key = stored(call[0]);
                     return key && value.map.containsKey(key);
                 }},
                {"elements() -> text[]", textsOf<&HashMap::valueLine>},
                {"contains(value) -> boolean",
                 [](JSHashMapValue& value, ScriptCall& call) {
                     const JRef<Object*> element = stored(call[0]);
                     return element && value.map.contains(element);
                 }},
                {"get(key) -> text",
                 [](JSHashMapValue& value, ScriptCall& call) {
                     const JRef<Object*> key = stored(call[0]);
                     return textOf(key ? value.map.get(key).get() : nullptr);
                 }},
                {"keys() -> text[]", textsOf<&HashMap::keyLine>},
                {"put(key, value)", put},
                {"isEmpty() -> boolean", [](JSHashMapValue& value) { return value.map.isEmpty(); }},
                {"clear()", [](JSHashMapValue& value) { value.map.clear(); }},
                {"remove(key) -> text // what it was",
                 [](JSHashMapValue& value, ScriptCall& call) {
                     const JRef<Object*> key = stored(call[0]);
                     return textOf(key ? value.map.remove(key).get() : nullptr);
                 }},
                {"size() -> text", [](JSHashMapValue& value) { return std::to_string(value.map.size()); }},
                {"toString() -> text // the values with commas",
                 [](JSHashMapValue& value) {
                     ArrayList all;
                     value.map.elements(all);
                     return joined(all);
                 }}},
};

const ScriptClass JSArrayListValue::arrayListClass_{
    .name = "ArrayList",
    .construct = [](ScriptCall&) { return new JSArrayListValue; },
    .methods = {{"addElement(value)", addElement},
                {"capacity() -> text",
                 [](JSArrayListValue& value) { return std::to_string(value.list.capacity()); }},
                {"contains(value) -> boolean // finds no number, as indexOf: write list.contains(String(7))",
                 [](JSArrayListValue& value, ScriptCall& call) {
                     const JRef<Object*> element = lookedUp(call[0]);
                     return element && value.list.contains(element);
                 }},
                {"elementAt(index) -> text // 'IndexOutOfBoundsException' behind the end", elementAt},
                {"ensureCapacity(count) -> true",
                 [](JSArrayListValue& value, ScriptCall& call) {
                     value.list.ensureCapacity(std::min(index(call[0]), LongestList));
                     return true;
                 }},
                {"indexOf(value) -> text",
                 [](JSArrayListValue& value, ScriptCall& call) {
                     const JRef<Object*> element = lookedUp(call[0]);
                     return std::to_string(element ? value.list.indexOf(element) : -1);
                 }},
                {"insertElementAt(value, index) // list.insertElementAt('first', 0)", insertElementAt},
                {"isEmpty() -> boolean", [](JSArrayListValue& value) { return value.list.isEmpty(); }},
                {"clear()", [](JSArrayListValue& value) { value.list.clear(); }},
                {"remove(ignored...) // does nothing: use removeElementAt", [](JSArrayListValue&) {}},
                {"removeElementAt(index)", removeElementAt},
                {"setElementAt(value, index)", setElementAt},
                {"size() -> text",
                 [](JSArrayListValue& value) { return std::to_string(value.list.length()); }},
                {"setSize(count)",
                 [](JSArrayListValue& value, ScriptCall& call) {
                     value.list.setSize(std::clamp(index(call[0]), 0, LongestList));
                 }},
                {"lastIndexOf(value) -> text",
                 [](JSArrayListValue& value, ScriptCall& call) {
                     const JRef<Object*> element = lookedUp(call[0]);
                     return std::to_string(element ? value.list.lastIndexOf(element) : -1);
                 }},
                {"toString() -> text // the values with commas",
                 [](JSArrayListValue& value) { return joined(value.list); }}},
};
