#include "os/base/ByteStream.h"

#include <algorithm>
#include <climits>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <new>
#include <string_view>
#include <utility>

#include "os/base/Numbers.h"
#include "os/base/String.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {
constexpr int SmallestCapacity = 2;
const char* orEmpty(const char* text) {
    return text ? text : "";
}
int lengthOf(const char* text) {
    return text ? static_cast<int>(std::strlen(text)) : 0;
}
bool isBlank(char c) {
    return c == ' ' || c == '\t' || c == '\n' || c == '\f' || c == '\r';
}
std::string_view view(const ByteStream& stream) {
    return {stream.c_str(), size_t(stream.getLength())};
}
}  // namespace

char* ByteStream::allocate(int capacity) {
    char* fresh = static_cast<char*>(std::calloc(capacity, 1));
    if (!fresh) throw std::bad_alloc();
    capacity_ = capacity;
    return std::exchange(bytes_, fresh);
}

void ByteStream::changed() {
    hash_ = 0;
    utf16_.reset();
}

ByteStream::ByteStream() {
    allocate(SmallestCapacity);
}

ByteStream::ByteStream(const char* text) {
    allocate(text ? lengthOf(text) + 16 : SmallestCapacity);
    append(text);
}

ByteStream::ByteStream(const char* buffer, int offset, int count) {
    const bool any = buffer && count > 0;
    allocate(any ? count + 8 : SmallestCapacity);
    if (any) append(buffer + offset, count);
}

ByteStream::ByteStream(const JRef<String*>& text) {
    allocate(text ? lengthOf(text->c_str()) + 1 : SmallestCapacity);
    if (text) append(text->c_str());
}

ByteStream::ByteStream(const ByteStream& other) : Object(other) {
    allocate(other.capacity_);
    append(other);
}

ByteStream::ByteStream(const JRef<ByteStream*>& other) {
    allocate(other ? other->capacity_ : SmallestCapacity);
    append(other);
}

ByteStream::ByteStream(int capacity) {
    allocate(capacity >= 1 && capacity <= 1024 ? capacity : SmallestCapacity);
}

ByteStream::~ByteStream() {
    std::free(bytes_);
}

std::string ByteStream::GetNSString() const {
    return isValidUtf8(bytes_) ? std::string(bytes_) : std::string();
}

const unsigned short* ByteStream::getJunichars() {
    if (!utf16_) utf16_ = std::make_unique<std::u16string>(utf16FromUtf8(bytes_));
    return reinterpret_cast<const unsigned short*>(utf16_->c_str());
}

int ByteStream::getJunicharLen() {
    getJunichars();
    return static_cast<int>(utf16_->size());
}

ByteStream& ByteStream::append(const char* buffer, int count) {
    if (!buffer || count <= 0) return *this;
    if (count > INT_MAX / 2 - length_) throw std::bad_alloc();
    const int needed = length_ + count;
    char* old = nullptr;
    if (needed >= capacity_) {
        old = allocate(needed * 2);  // kept for now: a stream may be appended to itself
        std::memcpy(bytes_, old, length_);
    }
    std::memcpy(bytes_ + length_, buffer, count);
    std::free(old);
    length_ = needed;
    changed();
    return *this;
}

ByteStream& ByteStream::append(const ByteStream& other) {
    return append(other.bytes_, other.length_);
}
ByteStream& ByteStream::append(const JRef<ByteStream*>& other) {
    return other ? append(*other) : *this;
}
ByteStream& ByteStream::append(const char* text) {
    return append(text, lengthOf(text));
}
ByteStream& ByteStream::append(const JRef<String*>& text) {
    return text ? append(text->c_str(), text->length()) : *this;
}
ByteStream& ByteStream::append(const std::string& text) {
    return append(text.data(), static_cast<int>(text.size()));
}
ByteStream& ByteStream::append(int value) {
    return append(std::to_string(value));
}
ByteStream& ByteStream::append(long value) {
    return append(std::to_string(value));
}
ByteStream& ByteStream::append(double value) {
    return append(fixedDecimals(value, 1));
}
ByteStream& ByteStream::append(char ch) {
    return ch ? append(&ch, 1) : *this;
}
ByteStream& ByteStream::appendzero(int count) {
    return count == 1 || count == 2 ? append("\0\0", count) : *this;
}

ByteStream& ByteStream::appendFormat(const char* format, ...) {
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    std::string text(std::max(0, std::vsnprintf(nullptr, 0, format, arguments)), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return append(text);
}

void ByteStream::memReplace(const char* find, const char* with) {
    const std::string_view sought = orEmpty(find), content = bytes_;
    size_t at = sought.empty() ? content.npos : content.find(sought);
    if (at == content.npos) return;
    std::string result;
    size_t from = 0;
    for (; at != content.npos; at = content.find(sought, from)) {
        result.append(content, from, at - from).append(orEmpty(with));
        from = at + sought.size();
    }
    result.append(view(*this).substr(from));
    clear();
    append(result);
}

void ByteStream::replace(char from, char to) {
    std::replace(bytes_, bytes_ + length_, from, to);
    changed();
}

void ByteStream::makeLower() {
    std::transform(bytes_, bytes_ + length_, bytes_, toLower);
    changed();
}

void ByteStream::clear() {
    std::memset(bytes_, 0, length_);
    length_ = 0;
    changed();
}

void ByteStream::trimStart() {
    const int start = static_cast<int>(std::find_if_not(bytes_, bytes_ + length_, isBlank) - bytes_);
    if (start == 0) return;
    std::memmove(bytes_, bytes_ + start, length_ - start);
    std::memset(bytes_ + length_ - start, 0, start);
    length_ -= start;
    changed();
}

void ByteStream::trimEnd() {
    while (length_ > 0 && (isBlank(bytes_[length_ - 1]) || bytes_[length_ - 1] == 0)) bytes_[--length_] = 0;
    changed();
}

void ByteStream::trim() {
    trimStart();
    trimEnd();
}

ByteStream& ByteStream::operator=(const char* text) {
    if (text == bytes_) return *this;
    const std::string copy = orEmpty(text);  // the text may be a part of the old content
    clear();
    return append(copy);
}

ByteStream& ByteStream::operator=(const ByteStream& other) {
    if (this == &other) return *this;
    clear();
    return append(other);
}

void ByteStream::swap(ByteStream& other) {
    const std::string mine(view(*this));
    *this = other;
    other.clear();
    other.append(mine);
}

int ByteStream::hashCode() {
    if (hash_ == 0) {
        unsigned sum = 0;
        for (int i = 0; i < length_; ++i) sum += static_cast<signed char>(bytes_[i]);
        hash_ = static_cast<int>(sum);
    }
    return hash_;
}

bool ByteStream::equals(const ByteStream& other) const {
    return std::strcmp(bytes_, other.bytes_) == 0;
}

bool ByteStream::equals(const Object& other) {
    const auto* stream = dynamic_cast<const ByteStream*>(&other);
    return stream && equals(*stream);
}

bool ByteStream::equalsIgnoreCase(const ByteStream& other) const {
    return length_ == other.length_ && equalsIgnoringCase(bytes_, other.bytes_);
}

int ByteStream::compareTo(const char* text) const {
    return std::strcmp(bytes_, orEmpty(text)) == 0;
}

bool ByteStream::startsWith(const ByteStream& prefix) const {
    return view(*this).starts_with(view(prefix));
}
bool ByteStream::startsWith(const JRef<ByteStream*>& prefix) const {
    return !prefix || startsWith(*prefix);
}
bool ByteStream::startsWith(const char* prefix) const {
    return view(*this).starts_with(orEmpty(prefix));
}
bool ByteStream::endsWith(const ByteStream& suffix) const {
    return view(*this).ends_with(view(suffix));
}
bool ByteStream::endsWith(const char* suffix) const {
    return view(*this).ends_with(orEmpty(suffix));
}

int ByteStream::indexOf(const char* text, int from) const {
    if (from >= length_ || !text) return -1;
    const size_t at = std::string_view(bytes_).find(text, std::max(from, 0));
    return at == std::string_view::npos ? -1 : static_cast<int>(at);
}
int ByteStream::indexOf(char ch, int from) const {
    const char text[] = {ch, 0};
    return indexOf(text, from);
}
int ByteStream::indexOf(const ByteStream& text, int from) const {
    return indexOf(text.bytes_, from);
}

int ByteStream::lastIndexOf(char ch) const {
    const size_t at = std::string_view(bytes_).rfind(ch);
    return at == std::string_view::npos ? -1 : static_cast<int>(at);
}
int ByteStream::lastIndexOf(const ByteStream& text) const {
    const size_t at = view(*this).rfind(view(text));
    return at == std::string_view::npos ? -1 : static_cast<int>(at);
}
int ByteStream::lastIndexOf(const char* text) const {
    return lastIndexOf(ByteStream(text));
}

JRef<ByteStream*> ByteStream::subByteStream(int start) const {
    return subByteStream(start, length_);
}
JRef<ByteStream*> ByteStream::subByteStream(int start, int count) const {
    if (start < 0 || start >= length_) return new ByteStream();
    return new ByteStream(bytes_, start, std::min(count, length_ - start));
}

JRef<String*> ByteStream::toString() const {
    return new String(bytes_, 0, length_);
}

int ByteStream::parseToInt(int defaultValue) const {
    return length_ == 0 ? defaultValue : readInt(bytes_, defaultValue);
}
long ByteStream::parseToLong(long defaultValue) const {
    return length_ == 0 ? defaultValue : readLong(bytes_, defaultValue);
}
double ByteStream::parseToDouble(double defaultValue) const {
    return length_ == 0 ? defaultValue : readDouble(bytes_);
}
