// One rule of a style sheet, and the reader that makes rules of a style text.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "html/css/StyleMap.h"

/// Conditions on one element. All that are given must hold.
struct StyleSelector {
    struct Attribute {
        int id;
        std::string value;
        bool anyValue;
    };
    std::string tag;  // empty: every tag
    std::string id;
    std::vector<std::string> classes;
    std::vector<Attribute> attributes;

    /// Rules are laid over each other in this order.
    enum Rank { ByTag, ByAttribute, ByClass, ById };
    Rank rank() const {
        if (!id.empty()) return ById;
        if (!classes.empty()) return ByClass;
        return attributes.empty() ? ByTag : ByAttribute;
    }
};

struct StyleRule {
    StyleSelector selector;
    StyleMap properties;
};

/// Something in a style text that has no effect, for its author.
struct StyleFault {
    int line;  // of the text, from 1
    std::string text;
};
using StyleFaults = std::vector<StyleFault>;

/// The rules of a style text in their order, a comma list as one rule for each selector. A rule whose
/// selector names more than one element ("div p", "a:hover") is left out.
std::vector<StyleRule> readStyleRules(std::string_view sheet, StyleFaults* faults = nullptr);

/// "color:red; margin:4dp" as a map; names in lower case.
StyleMap readDeclarations(std::string_view text, StyleFaults* faults = nullptr);
