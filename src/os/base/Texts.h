// Between the engine's texts and plain C++ ones.
#pragma once

#include <string>
#include <string_view>

#include "os/base/String.h"

/// The text of a String or ByteStream, the decimal number of an Integer, else nothing.
std::string textOf(const Object* object);

/// With every occurrence replaced, from left to right.
std::string replaced(std::string text, std::string_view find, std::string_view with);

inline JRef<String*> newString(std::string_view text) {
    return new String(text.data(), 0, static_cast<int>(text.size()));
}
