#include "os/base/String.h"

#include <strings.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "os/base/ByteBuffer.h"
#include "os/base/ByteStream.h"
#include "os/base/Numbers.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {
const char* orEmpty(const char* text) {
    return text ? text : "";
}

JRef<String*> shared(std::string text) {
    return new String(text);
}

/// The text up to its first zero byte, which is all that comparisons see.
std::string_view cView(const std::string& text) {
    return text.c_str();
}
}  // namespace

String::String(const char* text) : text_(orEmpty(text)) {}

String::String(const char* buffer, int offset, int count) {
    if (buffer && count > 0) text_.assign(buffer + offset, count);
}

String::String(const unsigned short* utf16) {
    if (!utf16) return;
    std::u16string_view units(reinterpret_cast<const char16_t*>(utf16));
    text_ = utf8FromUtf16(units);
}

String::String(const String& other) : Object(other), text_(other.text_) {}

String::String(const std::string& text) : text_(text) {}

String::String(const NSData& data) {
    if (isValidUtf8(data.view())) text_ = data.view();
}

String::~String() = default;

const std::string& String::GetNSString(bool) const {
    static const std::string none;
    if (validUtf8_ < 0) validUtf8_ = isValidUtf8(text_);
    return validUtf8_ ? text_ : none;
}

const unsigned short* String::getJunichars() {
    if (!utf16_) utf16_ = std::make_unique<std::u16string>(utf16FromUtf8(text_));
    return reinterpret_cast<const unsigned short*>(utf16_->c_str());
}

int String::getJunicharLen() {
    getJunichars();
    return static_cast<int>(utf16_->size());
}

int String::NSLength() {
    return getJunicharLen();
}

int String::hashCode() {
    if (hash_ == 0) {
        unsigned sum = 0;
        for (const char c : text_) sum += static_cast<signed char>(c);
        hash_ = static_cast<int>(sum);
    }
    return hash_;
}

bool String::equals(const Object& other) {
    return other.getClass() == ClassIdString && compareTo(static_cast<const String&>(other)) == 0;
}

int String::compareTo(const String& other) const {
    return this == &other ? 0 : std::strcmp(c_str(), other.c_str());
}
int String::compareTo(const JRef<String*>& other) const {
    return other ? compareTo(*other) : 1;
}
bool String::equals(const JRef<String*>& other) const {
    return other && compareTo(*other) == 0;
}
bool String::equals(const char* other) const {
    return std::strcmp(c_str(), orEmpty(other)) == 0;
}

bool String::equalsIgnoreCase(const String& other) const {
    return length() == other.length() && equalsIgnoreCase(other.c_str());
}
bool String::equalsIgnoreCase(const JRef<String*>& other) const {
    return other && equalsIgnoreCase(*other);
}
bool String::equalsIgnoreCase(const char* other) const {
    return equalsIgnoringCase(cView(text_), orEmpty(other));
}

bool String::startsWith(const String& prefix) const {
    return startsWith(prefix.c_str());
}
bool String::startsWith(const JRef<String*>& prefix) const {
    return !prefix || startsWith(prefix->c_str());
}
bool String::startsWith(const char* prefix) const {
    return text_.starts_with(orEmpty(prefix));
}
bool String::endsWith(const String& suffix) const {
    return text_.ends_with(suffix.text_);
}
bool String::endsWith(const char* suffix) const {
    return text_.ends_with(orEmpty(suffix));
}

int String::indexOf(int ch, int from) const {
    if (from >= length()) return -1;
    const size_t at = text_.find(static_cast<char>(ch), std::max(from, 0));
    return at == std::string::npos ? -1 : static_cast<int>(at);
}

namespace {
int indexIn(const std::string& all, std::string_view text, int from) {
    if (from >= static_cast<int>(all.size())) return -1;
    if (text.empty()) return static_cast<int>(all.size());
    const size_t at = all.find(text, std::max(from, 0));
    return at == std::string::npos ? -1 : static_cast<int>(at);
}
}  // namespace

int String::indexOf(const String& text, int from) const {
    return indexIn(text_, text.text_, from);
}
int String::indexOf(const JRef<String*>& text, int from) const {
    return text ? indexOf(*text, from) : -1;
}
int String::indexOf(const char* text, int from) const {
    return text ? indexIn(text_, text, from) : -1;
}

int String::lastIndexOf(int ch) const {
    const size_t at = text_.rfind(static_cast<char>(ch));
    return at == std::string::npos ? -1 : static_cast<int>(at);
}
int String::lastIndexOf(const char* text) const {
    const size_t at = text_.rfind(orEmpty(text));
    return at == std::string::npos ? -1 : static_cast<int>(at);
}

int String::lastIndexOflgnorecase(const String& text) const {
    if (text.length() == 0) return -1;
    const auto at = std::search(text_.begin(), text_.end(), text.text_.begin(), text.text_.end(),
                                [](char x, char y) { return toLower(x) == toLower(y); });
    return at == text_.end() ? -1 : static_cast<int>(at - text_.begin());
}
int String::lastIndexOflgnorecase(const JRef<String*>& text) const {
    return text ? lastIndexOflgnorecase(*text) : -1;
}

JRef<String*> String::substring(int begin, int end) const {
    if (end == -1) end = length();
    return begin < 0 || end > length() || end < begin ? new String()
                                                      : new String(c_str(), begin, end - begin);
}

JRef<String*> String::substr(int position, int count) const {
    const bool inside = position >= 0 && position < length() && count >= 0 && count <= length() - position;
    return inside ? new String(c_str(), position, count) : new String();
}

JRef<String*> String::subNSStr(int position, int count) const {
    const std::u16string units = utf16FromUtf8(text_);
    const int total = static_cast<int>(units.size());
    if (position < 0 || position >= total || count < 0 || count > total - position) return new String();
    return shared(utf8FromUtf16(std::u16string_view(units).substr(position, count)));
}

JRef<String*> String::toLowerCase() const {
    JRef<String*> copy = new String(*this);
    for (char& c : copy->text_) c = toLower(c);
    return copy;
}

JRef<String*> String::toUpperCase() const {
    JRef<String*> copy = new String(*this);
    for (char& c : copy->text_) c = toUpper(c);
    return copy;
}

JRef<String*> String::replace(char from, char to) const {
    JRef<String*> copy = new String(*this);
    std::replace(copy->text_.begin(), copy->text_.end(), from, to);
    return copy;
}

JRef<String*> String::trim() {
    const std::string_view rest = trimmed(text_);
    if (rest.size() == text_.size() && isShared()) return this;
    return new String(rest.data(), 0, static_cast<int>(rest.size()));
}

JRef<ByteStream*> String::toByteStream() const {
    return new ByteStream(c_str());
}

JRef<ByteBuffer*> String::getBytes(CharSet) const {
    return new ByteBuffer(c_str(), static_cast<int>(std::strlen(c_str())));
}

JRef<String*> String::nullString() {
    static const JRef<String*> empty = new String();
    return empty;
}

int String::parseToInt(int defaultValue) const {
    if (text_.empty()) return defaultValue;
    for (size_t i = 0; i < text_.size(); ++i) {
        const bool innerPoint = text_[i] == '.' && i > 0 && isDigit(text_[i - 1]) && i + 1 < text_.size();
        if (!isDigit(text_[i]) && !innerPoint) return defaultValue;
    }
    return readInt(c_str(), defaultValue);
}

long String::parseToLong(long defaultValue) const {
    const bool number = !text_.empty() && std::all_of(text_.begin(), text_.end(), isDigit);
    return number ? readLong(c_str(), defaultValue) : defaultValue;
}

float String::parseToFloat(float defaultValue) const {
    const bool number = !text_.empty() && std::all_of(text_.begin(), text_.end(),
                                                      [](char c) { return isDigit(c) || c == '.'; });
    return number ? static_cast<float>(readDouble(text_)) : defaultValue;
}
