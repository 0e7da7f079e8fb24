// Small operations on texts that every part of the engine shares: splitting, numbers, versions, checks of
// what a user typed. Positions and lengths are bytes; letters and digits are ASCII.
#pragma once

#include <optional>
#include <string>

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

namespace Utils {

// ---- Splitting. The four forms differ, and pages rely on how.

/// The next piece begins one byte after the start of a separator, whatever its length: "a${b" at "${" gives
/// "a" and "{b". An empty last piece counts. A text without the separator is the one piece.
JRef<ArrayList*> splitStr(const JRef<String*>& text, const char* separator);
/// Pieces begin after the separator; an empty last piece is dropped.
JRef<ArrayList*> splitString(const JRef<String*>& text, const char* separator);
/// Appends the pieces between the separators; an empty last piece is dropped.
void splitTextWithchar(const JRef<String*>& text, char separator, ArrayList& into);
/// Appends the lines, with four spaces for each tab and no carriage returns; a text without a line feed is
/// appended as it is.
void splitTextLines(const JRef<String*>& text, ArrayList& into);
/// What stands between the first start marker and the end marker after it, or the default.
JRef<String*> getMiddleString(const JRef<String*>& text, const JRef<String*>& start, const JRef<String*>& end,
                              const char* defaultValue);
JRef<String*> getMiddleString(const JRef<String*>& text, const char* start, const char* end,
                              const char* defaultValue);
/// What stands in the first element of that name, where markup isn't well formed and can't be parsed: many
/// programs put a "<" into it as it is.
JRef<String*> textOfElement(const JRef<String*>& markup, const std::string& name);

// ---- Numbers

/// The part before the first "." when it has only digits and "-", else the default.
int parseToInt(const JRef<String*>& text, int defaultValue);
/// Only digits, and points when they are allowed. An empty text counts as a number.
bool IsNumber(const JRef<String*>& text, bool dotsAllowed);
bool isNumber(const JRef<String*>& text);
/// The number at the start of the text; the default only for an empty one.
double strToDouble(const JRef<String*>& text, double defaultValue);
/// Bytes that are no digits count 0, so "0x1F" is 31.
int hexToInt32(const JRef<String*>& text);
/// "512Byte", "1.5KB", "3.0MB".
JRef<String*> parseFileSizeToString(int64_t size);
/// Both bounds can come out; their order doesn't matter.
int random(int from, int to);

// ---- Versions

/// -1, 0 or 1. Numbers between points are compared; with equal ones the longer version is the newer. "null"
/// counts as empty, in the caller's text too.
int compareVersion(JRef<String*>& a, JRef<String*>& b);
/// Whether the system has at least this version.
bool isCurrentVersionValid(float leastVersion);

// ---- What a user typed. An empty text passes.

bool IsValidateEmail(const JRef<String*>& text);
bool IsValidatePhoneNumber(const JRef<String*>& text);
bool IsValidateNumber(const JRef<String*>& text);
bool IsValidateEnglish(const JRef<String*>& text);
/// Whether any of the characters stands in the text.
bool isContainSpecialCharacter(const JRef<ByteStream*>& text, const char* characters);
/// Whether a host name or a dotted address stands anywhere in the text.
bool isTrueIp(const JRef<String*>& text);

// ---- Texts of the platform

std::string charToNSString(const char* text);
std::string intToNSString(int value);
std::string boolToNSString(bool value);
int nsstringToInt(const std::optional<std::string>& text, int defaultValue);
JRef<String*> nsstringToString(const std::optional<std::string>& text, const char* defaultValue);
/// Exactly "true" and "false" count.
bool nsstringToBool(const std::optional<std::string>& text, bool defaultValue);

}  // namespace Utils
