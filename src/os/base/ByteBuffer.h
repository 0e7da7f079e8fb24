// A growable array of bytes, always followed by at least one zero byte.
#pragma once

#include "os/base/JRef.h"
#include "os/base/Object.h"

class String;

class ByteBuffer : public Object {
  public:
    ByteBuffer() : ByteBuffer(16) {}
    explicit ByteBuffer(int capacity);
    ByteBuffer(const char* data, int count);
    ~ByteBuffer() override;

    bool ensureCapacity(int needed);
    int capacity() const { return capacity_; }
    int length() const { return length_; }
    ByteBuffer& append(const char* data, int offset, int count);
    ByteBuffer& append(const char* text);
    ByteBuffer& append(int value);
    ByteBuffer& append(const String& text);
    ByteBuffer& append(const JRef<String*>& text);
    /// The bytes up to the first zero byte.
    JRef<String*> toString() const;
    const char* getBuf() const { return bytes_; }
    /// Digits only; anything else gives the default.
    int ParseToInt(int defaultValue) const;

  private:
    char* bytes_ = nullptr;
    int length_ = 0;
    int capacity_ = 0;
};
