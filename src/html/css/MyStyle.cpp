#include "html/css/MyStyle.h"

#include <string_view>
#include <unordered_map>
#include <vector>

#include "html/css/StyleData.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "os/base/Integer.h"

namespace {
constexpr size_t MostKeptResults = 2048;  // of texts that a page may write anew for each element
constexpr std::string_view PlainText = "text";

struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class T>
using TextTable = std::unordered_map<std::string, T, TextHash, std::equal_to<>>;

using RuleIndexes = std::vector<int>;

struct IndexesHash {
    size_t operator()(const RuleIndexes& indexes) const {
        size_t hash = indexes.size();
        for (const int index : indexes) hash = hash * 1000003 + static_cast<size_t>(index);
        return hash;
    }
};

/// What the selectors see of an element.
struct Subject {
    std::vector<std::string_view> tags;  // a text run counts as all inline tags around it, outermost first
    std::vector<std::string_view> classes;
    std::string_view id;
    const AttributeSet* attributes = nullptr;

    bool hasTag(std::string_view tag) const { return std::find(tags.begin(), tags.end(), tag) != tags.end(); }
    bool hasClass(std::string_view name) const {
        return std::find(classes.begin(), classes.end(), name) != classes.end();
    }
};

std::string_view text(const JRef<String*>& value) {
    return value ? std::string_view(value->str()) : std::string_view();
}

std::vector<std::string_view> splitAtBlanks(std::string_view text) {
    std::vector<std::string_view> words;
    while (!(text = trimmedStyleText(text)).empty()) {
        const size_t end = std::min(text.find_first_of(" \t\r\n"), text.size());
        words.push_back(text.substr(0, end));
        text.remove_prefix(end);
    }
    return words;
}

/// The tag names of an element: its own, or those of the inline tags around a text run.
void addTags(const Element& element, const AttributeSet& attributes, std::vector<std::string_view>& tags) {
    if (element.tagId != TagText) {
        tags.push_back(text(element.getName()));
        return;
    }
    const JRef<AttributeFont*> font = attributes.getAttribute_Font();
    const int count = font && font->tagIds ? font->tagIds->length() : 0;
    for (int i = 0; i < count; ++i)
        tags.push_back(HtmlConst::TagIdToName(font->tagIds->at<Integer*>(i)->intValue()));
    if (count == 0) tags.push_back(PlainText);
}

bool holds(const StyleSelector::Attribute& wanted, const AttributeSet* attributes) {
    if (!attributes || !attributes->containsAttribute(wanted.id)) return false;
    return wanted.anyValue || attributes->getAttribute_Str(wanted.id, "")->str() == wanted.value;
}

bool fits(const StyleSelector& selector, const Subject& subject) {
    if (!selector.tag.empty() && !subject.hasTag(selector.tag)) return false;
    if (!selector.id.empty() && selector.id != subject.id) return false;
    for (const std::string& name : selector.classes) {
        if (!subject.hasClass(name)) return false;
    }
    for (const StyleSelector::Attribute& attribute : selector.attributes) {
        if (!holds(attribute, subject.attributes)) return false;
    }
    return true;
}
}  // namespace

struct MyStyle::Sheet {
    std::vector<StyleRule> rules;
    // Each rule stands in the one table that its most telling condition belongs to.
    TextTable<RuleIndexes> byTag;        // "" holds those for every tag
    TextTable<RuleIndexes> byAttribute;  // by tag, "" again for every tag
    TextTable<RuleIndexes> byClass;
    TextTable<RuleIndexes> byId;
    bool hasAttributeRules = false;  // then tag, class and id don't tell the whole result

    mutable TextTable<StyleMap> results;  // by tag, classes and id
    mutable std::unordered_map<RuleIndexes, StyleMap, IndexesHash> combined;
    // Kept to save their allocations.
    mutable std::string key;
    mutable std::vector<std::string_view> tags;

    void append(const StyleRule& rule) {
        const StyleSelector& selector = rule.selector;
        const int index = static_cast<int>(rules.size());
        switch (selector.rank()) {
            case StyleSelector::ByTag:
                byTag[selector.tag].push_back(index);
                break;
            case StyleSelector::ByAttribute:
                byAttribute[selector.tag].push_back(index);
                break;
            case StyleSelector::ByClass:
                byClass[selector.classes[0]].push_back(index);
                break;
            case StyleSelector::ById:
                byId[selector.id].push_back(index);
                break;
        }
        hasAttributeRules |= !selector.attributes.empty();
        rules.push_back(rule);
        results.clear();
        combined.clear();
    }

    void collect(const TextTable<RuleIndexes>& table, std::string_view name, const Subject& subject,
                 RuleIndexes& into) const {
        const auto found = table.find(name);
        if (found == table.end()) return;
        for (const int index : found->second) {
            if (fits(rules[index].selector, subject)) into.push_back(index);
        }
    }

    /// The class rules, in the order of the sheet.
    void collectClasses(const Subject& subject, RuleIndexes& into) const {
        const size_t first = into.size();
        for (const std::string_view name : subject.classes) collect(byClass, name, subject, into);
        std::sort(into.begin() + first, into.end());
        into.erase(std::unique(into.begin() + first, into.end()), into.end());
    }

    /// Every tag means every element: a text that no inline tag holds takes what its block has.
    void collectTags(const TextTable<RuleIndexes>& table, const Subject& subject, RuleIndexes& into) const {
        if (subject.tags[0] != PlainText) collect(table, "", subject, into);
        for (const std::string_view tag : subject.tags) collect(table, tag, subject, into);
    }

    StyleMap match(const Subject& subject) const {
        RuleIndexes indexes;
        collectTags(byTag, subject, indexes);
        const size_t first = indexes.size();
        collectTags(byAttribute, subject, indexes);
        std::sort(indexes.begin() + first, indexes.end());
        collectClasses(subject, indexes);
        if (!subject.id.empty()) collect(byId, subject.id, subject, indexes);
        return combine(indexes);
    }

    StyleMap combine(const RuleIndexes& indexes) const {
        if (indexes.empty()) return {};
        StyleMap& result = combined[indexes];
        if (result.isEmpty()) {
            for (const int index : indexes) result.add(rules[index].properties);
        }
        return result;
    }
};

MyStyle::MyStyle() : sheet_(std::make_unique<Sheet>()) {}
MyStyle::~MyStyle() = default;

void MyStyle::loadCSS(const JRef<String*>& text, StyleFaults* faults) {
    if (!text) return;
    for (const StyleRule& rule : readStyleRules(text->str(), faults)) sheet_->append(rule);
}

void MyStyle::add(const MyStyle* other) {
    if (!other) return;
    const std::vector<StyleRule> rules = other->sheet_->rules;
    for (const StyleRule& rule : rules) sheet_->append(rule);
}

void MyStyle::clear() {
    sheet_ = std::make_unique<Sheet>();
}

StyleMap MyStyle::match(const Element& element) const {
    if (sheet_->rules.empty()) return {};
    const JRef<AttributeSet*> attributes = element.getAttributes();
    const JRef<String*> classNames = attributes->getAttribute_Str(AttrClass, "");
    const JRef<String*> id = attributes->getAttribute_Str(AttrId, "");
    Subject subject;
    subject.attributes = attributes.get();
    std::vector<std::string_view>& tags = sheet_->tags;
    tags.clear();
    addTags(element, *attributes, tags);
    if (!sheet_->byId.empty() && sheet_->byId.contains(text(id))) subject.id = text(id);

    std::string& key = sheet_->key;
    key.clear();
    for (const std::string_view tag : tags) key.append(tag) += ' ';
    key.append(1, '\n').append(text(classNames)).append(1, '\n').append(subject.id);
    if (!sheet_->hasAttributeRules) {
        const auto known = sheet_->results.find(std::string_view(key));
        if (known != sheet_->results.end()) return known->second;
    }
    subject.tags = tags;
    subject.classes = splitAtBlanks(text(classNames));
    const StyleMap result = sheet_->match(subject);
    if (!sheet_->hasAttributeRules && sheet_->results.size() < MostKeptResults) sheet_->results[key] = result;
    return result;
}

StyleMap MyStyle::matchClasses(const Element& element, const JRef<String*>& classNames) const {
    const JRef<AttributeSet*> attributes = element.getAttributes();
    const JRef<String*> id = attributes->getAttribute_Str(AttrId, "");
    Subject subject;
    subject.attributes = attributes.get();
    subject.classes = splitAtBlanks(text(classNames));
    subject.id = text(id);
    addTags(element, *attributes, subject.tags);
    RuleIndexes indexes;
    sheet_->collectClasses(subject, indexes);
    return sheet_->combine(indexes);
}

StyleMap MyStyle::getPropertyFromClass(const JRef<String*>& selector) const {
    StyleMap properties;
    if (!selector || !selector->startsWith(".")) return properties;
    const auto found = sheet_->byClass.find(text(selector).substr(1));
    if (found == sheet_->byClass.end()) return properties;
    for (const int index : found->second) {
        const StyleSelector& rule = sheet_->rules[index].selector;
        if (rule.tag.empty() && rule.classes.size() == 1 && rule.attributes.empty()) {
            properties.add(sheet_->rules[index].properties);
        }
    }
    return properties;
}

StyleMap MyStyle::parseDeclarations(const JRef<String*>& declarations) {
    if (isEmpty(declarations)) return {};
    static TextTable<StyleMap> known;
    const auto found = known.find(text(declarations));
    if (found != known.end()) return found->second;
    if (known.size() >= MostKeptResults) known.clear();
    return known[declarations->str()] = readDeclarations(text(declarations));
}

StyleMap MyStyle::layered(const StyleMap& below, const StyleMap& above) {
    if (above.isEmpty()) return below;
    if (below.isEmpty()) return above;
    // The maps in a result keep the addresses that the key is made of.
    struct Layers {
        StyleMap below, above, result;
    };
    struct PairHash {
        size_t operator()(const std::pair<const void*, const void*>& pair) const {
            return reinterpret_cast<size_t>(pair.first) * 31 + reinterpret_cast<size_t>(pair.second);
        }
    };
    static std::unordered_map<std::pair<const void*, const void*>, Layers, PairHash> known;
    const auto key = std::make_pair(below.data(), above.data());
    const auto found = known.find(key);
    if (found != known.end()) return found->second.result;
    if (known.size() >= MostKeptResults) known.clear();
    StyleMap result = below;
    result.add(above);
    known[key] = {below, above, result};
    return result;
}
