// Reading the answers of servers, which write a value now as a text and now as a number.
#pragma once

#include "os/json/JsonNode.h"

/// A member that is a text, with its escapes read, or a number, as it is written. Empty for any other.
inline std::string memberText(const JsonNode& object, std::string_view label) {
    const JsonNode* member = object.find(label);
    return member ? unescapeJson(member->text) : std::string();
}
