// Base64 with the standard alphabet. Reading skips white space, stops at the first other character and takes
// an unfinished last group only when "=" ends it.
#pragma once

#include <string>
#include <string_view>

class Base64 {
  public:
    /// With line breaks a line feed follows every 72 characters.
    static std::string encode(std::string_view bytes, bool lineBreaks = false);
    static std::string decode(std::string_view text);
};
