#include "os/base/ByteBuffer.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "os/base/GrowingBytes.h"
#include "os/base/Numbers.h"
#include "os/base/String.h"

ByteBuffer::ByteBuffer(int capacity) {
    resizeZeroed(bytes_, capacity_, std::max(capacity, 1));
}

ByteBuffer::ByteBuffer(const char* data, int count) : ByteBuffer(std::max(count, 0) + 16) {
    append(data, 0, count);
}

ByteBuffer::~ByteBuffer() {
    std::free(bytes_);
}

bool ByteBuffer::ensureCapacity(int needed) {
    growZeroed(bytes_, capacity_, needed);
    return true;
}

ByteBuffer& ByteBuffer::append(const char* data, int offset, int count) {
    if (!data || count <= 0) return *this;
    ensureCapacity(length_ + count + 1);
    std::memcpy(bytes_ + length_, data + offset, count);
    length_ += count;
    return *this;
}
ByteBuffer& ByteBuffer::append(const char* text) {
    return append(text, 0, text ? static_cast<int>(std::strlen(text)) : 0);
}
ByteBuffer& ByteBuffer::append(int value) {
    return append(std::to_string(value).c_str());
}
ByteBuffer& ByteBuffer::append(const String& text) {
    return append(text.c_str(), 0, text.length());
}
ByteBuffer& ByteBuffer::append(const JRef<String*>& text) {
    return text ? append(*text) : *this;
}

JRef<String*> ByteBuffer::toString() const {
    return new String(bytes_);
}

int ByteBuffer::ParseToInt(int defaultValue) const {
    const bool number =
        length_ > 0 && std::all_of(bytes_, bytes_ + length_, [](char c) { return c >= '0' && c <= '9'; });
    return number ? readInt(bytes_, defaultValue) : defaultValue;
}
