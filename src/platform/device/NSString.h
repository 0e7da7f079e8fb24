// What the platform does with texts beyond std::string: lengths and ranges in UTF-16 units, upper and lower
// case of all languages, encodings and percent escapes. All texts are UTF-8.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace NSString {

/// The bytes as text, or none when they aren't UTF-8.
std::optional<std::string> fromUtf8(std::string_view bytes);

/// In UTF-16 units: a character outside the basic plane counts 2.
int length(std::string_view text);
/// A range in UTF-16 units, cut to the text; a negative length reaches to the end.
std::string substring(std::string_view text, int from, int length = -1);

/// Without blanks and line breaks of any language at both ends.
std::string trim(std::string_view text);
std::string lowercase(std::string_view text);
std::string uppercase(std::string_view text);

/// The number at the text's beginning, else 0.
int intValue(std::string_view text);
long long longLongValue(std::string_view text);
double doubleValue(std::string_view text);

/// Replaces each "%@" (and "%1$@", "%2$@" ...) by the next (that) argument; "%%" gives "%".
std::string format(std::string_view pattern, std::initializer_list<std::string> arguments);
std::string format(std::string_view pattern, const std::vector<std::string>& arguments);

/// Escapes read as UTF-8; "+" stays. None when what comes out isn't UTF-8.
std::optional<std::string> removePercentEscapes(std::string_view text);
enum Encoding { Utf8, Gb18030 };
/// Escapes all that can't stand in an address, "%" included, and the characters of `also`; those of `leave`
/// stay.
std::string addPercentEscapes(std::string_view text, Encoding encoding = Utf8, std::string_view also = {},
                              std::string_view leave = {});

/// Bytes of another encoding by its name ("gb18030", "iso-8859-1"); none when name or bytes are wrong.
std::optional<std::string> decode(std::string_view bytes, const std::string& encoding);
/// Bytes whose encoding nobody names.
std::string decode(std::string_view bytes);
std::optional<std::string> encode(std::string_view text, const std::string& encoding);

}  // namespace NSString
