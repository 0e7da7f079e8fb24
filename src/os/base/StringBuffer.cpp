#include "os/base/StringBuffer.h"

#include <cstdlib>
#include <cstring>
#include <string_view>

#include "os/base/GrowingBytes.h"
#include "os/base/String.h"

StringBuffer::StringBuffer(int capacity) {
    resizeZeroed(bytes_, capacity_, capacity);
}

StringBuffer::~StringBuffer() {
    std::free(bytes_);
}

bool StringBuffer::ensureCapacity(int needed) {
    growZeroed(bytes_, capacity_, needed);
    return true;
}

StringBuffer& StringBuffer::append(const char* text, int offset, int count) {
    if (!text || count <= 0) return *this;
    ensureCapacity(length_ + count + 1);
    std::memcpy(bytes_ + length_, text + offset, count);
    length_ += count;
    bytes_[length_] = 0;
    return *this;
}
StringBuffer& StringBuffer::append(const char* text) {
    return append(text, 0, text ? static_cast<int>(std::strlen(text)) : 0);
}
StringBuffer& StringBuffer::append(char ch) {
    return append(&ch, 0, 1);
}
StringBuffer& StringBuffer::append(bool value) {
    ensureCapacity(length_ + 10);
    return append(value ? "true" : "false");
}
StringBuffer& StringBuffer::append(int value) {
    return append(std::to_string(value).c_str());
}
StringBuffer& StringBuffer::append(const String& text) {
    return append(text.c_str(), 0, text.length());
}
StringBuffer& StringBuffer::append(const JRef<String*>& text) {
    return text ? append(*text) : *this;
}

JRef<String*> StringBuffer::toString() const {
    return new String(bytes_, 0, length_);
}

bool StringBuffer::equals(const char* text) const {
    return std::strcmp(getBuf(), text ? text : "") == 0;
}

void StringBuffer::setLength(int length) {
    if (length < 0) return;
    if (length > length_) {
        ensureCapacity(length + 1);
        std::memset(bytes_ + length_, 0, length + 1 - length_);
    }
    length_ = length;
}

void StringBuffer::clear() {
    if (length_ == 0) return;
    std::free(bytes_);
    bytes_ = nullptr;
    length_ = capacity_ = 0;
}

void StringBuffer::replace(const char* find, const char* with) {
    const std::string_view sought = find ? find : "", content = getBuf();
    size_t at = sought.empty() ? content.npos : content.find(sought);
    if (at == content.npos) return;
    std::string result;
    size_t from = 0;
    for (; at != content.npos; at = content.find(sought, from)) {
        result.append(content, from, at - from).append(with ? with : "");
        from = at + sought.size();
    }
    result.append(content, from);
    clear();
    append(result.c_str());
}
