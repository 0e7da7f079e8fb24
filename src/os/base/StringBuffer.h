// A growable text: what the markup tokenizer and others assemble texts in, piece by piece.
#pragma once

#include <string>

#include "os/base/JRef.h"
#include "os/base/Object.h"

class String;

class StringBuffer : public Object {
  public:
    StringBuffer() : StringBuffer(16) {}
    explicit StringBuffer(int capacity);
    ~StringBuffer() override;

    bool ensureCapacity(int needed);
    int capacity() const { return capacity_; }
    int length() const { return length_; }
    StringBuffer& append(const char* text, int offset, int count);
    StringBuffer& append(const char* text);
    StringBuffer& append(char ch);
    StringBuffer& append(bool value);
    StringBuffer& append(int value);
    StringBuffer& append(const String& text);
    StringBuffer& append(const JRef<String*>& text);
    StringBuffer& operator+=(const char* text) { return append(text); }
    JRef<String*> toString() const;
    const char* getBuf() const { return bytes_ ? bytes_ : ""; }
    bool equals(const char* text) const;
    using Object::equals;
    /// Shrinking keeps the bytes behind the new length until an append overwrites them.
    void setLength(int length);
    /// Frees the storage.
    void clear();
    void replace(const char* find, const char* with);

  private:
    char* bytes_ = nullptr;
    int length_ = 0;
    int capacity_ = 0;
};
