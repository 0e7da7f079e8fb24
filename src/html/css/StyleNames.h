// The styles that there are, to tell authors of those that there aren't.
#pragma once

#include <string>
#include <string_view>

/// The name is in lower case.
bool isStyle(std::string_view name);
/// Why a declaration has no effect in any element; empty when it may have one. The name is in lower case.
std::string styleFault(std::string_view name, std::string_view value);
