// The styles that there are, to tell authors of those that there aren't.
#pragma once

#include <string>
#include <string_view>

/// The name is in lower case.
bool isStyle(std::string_view name);
/// Why a declaration has no effect in any element; empty when it may have one. The name is in lower case.
std::string styleFault(std::string_view name, std::string_view value);
/// Whether the value is a colour or size that can't be read, such as "rgba(...)", "#eee" or "50vw": what
/// stands before it holds then, as on the web.
bool isUnreadMeasure(std::string_view name, std::string_view value);
