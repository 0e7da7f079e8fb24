// Reading the members of a command and writing those of its answer. What can't be read throws a std::string
// that says why.
#pragma once

#include <string>

#include "os/json/JsonNode.h"
#include "platform/base/CGGeometry.h"

namespace Commands {

const JsonNode& member(const JsonNode& command, const char* label);
std::string text(const JsonNode& value);
std::string text(const JsonNode& command, const char* label);
double number(const JsonNode& value);
double number(const JsonNode& command, const char* label);
bool flag(const JsonNode& value);
/// From "x" and "y".
CGPoint point(const JsonNode& command);
/// From a list of two numbers.
CGPoint point(const JsonNode& command, const char* label);

JsonNode textNode(std::string label, const std::string& text);
JsonNode numberNode(std::string label, double number);
JsonNode numbersNode(std::string label, std::initializer_list<double> numbers);
JsonNode flagNode(std::string label, bool flag);
/// "frame": [x, y, width, height]
JsonNode frameNode(const CGRect& frame);

}  // namespace Commands
