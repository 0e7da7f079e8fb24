#include "driver/Commands.h"

#include <cstdlib>

namespace Commands {

const JsonNode& member(const JsonNode& command, const char* label) {
    const JsonNode* found = command.find(label);
    if (!found) throw std::string(label) + " is missing";
    return *found;
}

std::string text(const JsonNode& value) {
    return unescapeJson(value.text);
}

std::string text(const JsonNode& command, const char* label) {
    return text(member(command, label));
}

double number(const JsonNode& value) {
    if (value.kind != JsonNode::Number) throw value.label + " is no number";
    return std::atof(value.text.c_str());
}

double number(const JsonNode& command, const char* label) {
    return number(member(command, label));
}

bool flag(const JsonNode& value) {
    if (value.kind != JsonNode::True && value.kind != JsonNode::False)
        throw value.label + " is neither true nor false";
    return value.kind == JsonNode::True;
}

CGPoint point(const JsonNode& command) {
    return {number(command, "x"), number(command, "y")};
}

CGPoint point(const JsonNode& command, const char* label) {
    const JsonNode& value = member(command, label);
    if (value.children.size() != 2) throw std::string(label) + " is no point";
    return {std::atof(value.children[0].text.c_str()), std::atof(value.children[1].text.c_str())};
}

JsonNode textNode(std::string label, const std::string& text) {
    return {JsonNode::Text, escapeJson(text), std::move(label), {}};
}

JsonNode numberNode(std::string label, double number) {
    const auto whole = static_cast<long>(number);
    return {JsonNode::Number,
            static_cast<double>(whole) == number ? std::to_string(whole) : std::to_string(number),
            std::move(label),
            {}};
}

JsonNode numbersNode(std::string label, std::initializer_list<double> numbers) {
    JsonNode list{JsonNode::Array, {}, std::move(label), {}};
    for (const double one : numbers) list.children.push_back(numberNode("", one));
    return list;
}

JsonNode flagNode(std::string label, bool flag) {
    return {flag ? JsonNode::True : JsonNode::False, {}, std::move(label), {}};
}

JsonNode frameNode(const CGRect& frame) {
    return numbersNode("frame", {frame.origin.x, frame.origin.y, frame.size.width, frame.size.height});
}

}  // namespace Commands
