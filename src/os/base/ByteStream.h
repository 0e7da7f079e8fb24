// The engine's mutable byte string: request parameters, file contents, database values and built texts.
// The content is always followed by a zero byte. Positions are bytes, -1 means not found.
#pragma once

#include <memory>
#include <string>
#include <utility>

#include "os/base/JRef.h"
#include "os/base/Object.h"

class String;

class ByteStream : public Object {
  public:
    ByteStream();
    ByteStream(const char* text);
    ByteStream(const char* buffer, int offset, int count);
    explicit ByteStream(const JRef<String*>& text);
    ByteStream(const ByteStream& other);
    explicit ByteStream(const JRef<ByteStream*>& other);
    explicit ByteStream(int capacity);
    ~ByteStream() override;

    int getLength() const { return length_; }
    int capacity() const { return capacity_; }
    const char* c_str() const { return bytes_; }
    signed char charAt(int index) const { return static_cast<signed char>(bytes_[index]); }
    signed char operator[](int index) const { return charAt(index); }
    /// The text as the platform layer takes it: empty when the bytes are not valid UTF-8.
    std::string GetNSString() const;
    const unsigned short* getJunichars();
    int getJunicharLen();

    ByteStream& append(const ByteStream& other);
    ByteStream& append(const JRef<ByteStream*>& other);
    ByteStream& append(const char* text);
    ByteStream& operator+=(const char* text) { return append(text); }
    ByteStream& append(const char* buffer, int count);
    ByteStream& append(const JRef<String*>& text);
    ByteStream& operator+=(const JRef<String*>& text) { return append(text); }
    ByteStream& append(const std::string& text);
    ByteStream& append(int value);
    ByteStream& append(long value);
    /// One decimal: 12.345 gives "12.3".
    ByteStream& append(double value);
    ByteStream& append(char ch);
    ByteStream& appendzero(int count);
    ByteStream& appendFormat(const char* format, ...) __attribute__((format(printf, 2, 3)));

    void memReplace(const char* find, const char* with);
    void replace(char from, char to);
    void makeLower();
    void clear();
    void trimStart();
    void trimEnd();
    void trim();
    ByteStream& operator=(const char* text);
    ByteStream& operator=(const ByteStream& other);
    void swap(ByteStream& other);

    int hashCode() override;
    bool equals(const ByteStream& other) const;
    bool equals(const ByteStream& other) { return std::as_const(*this).equals(other); }
    bool equals(const Object& other) override;
    bool equalsIgnoreCase(const ByteStream& other) const;
    /// 1 when the content equals the text, else 0: not an ordering.
    int compareTo(const char* text) const;
    bool operator==(const char* text) const { return compareTo(text) == 1; }
    bool startsWith(const ByteStream& prefix) const;
    bool startsWith(const JRef<ByteStream*>& prefix) const;
    bool startsWith(const char* prefix) const;
    bool endsWith(const ByteStream& suffix) const;
    bool endsWith(const char* suffix) const;
    int indexOf(const char* text, int from = 0) const;
    int indexOf(char ch, int from = 0) const;
    int indexOf(const ByteStream& text, int from = 0) const;
    int lastIndexOf(char ch) const;
    int lastIndexOf(const ByteStream& text) const;
    int lastIndexOf(const char* text) const;

    JRef<ByteStream*> subByteStream(int start) const;
    JRef<ByteStream*> subByteStream(int start, int count) const;
    JRef<String*> toString() const;

    /// Read like atoi, atol and atof; the default only for an empty stream.
    int parseToInt(int defaultValue) const;
    long parseToLong(long defaultValue) const;
    double parseToDouble(double defaultValue) const;

  private:
    /// Takes new, zeroed storage and answers the old one, which the caller frees.
    char* allocate(int capacity);
    /// Forgets the hash and the UTF-16 copy of the old content.
    void changed();

    char* bytes_ = nullptr;
    int length_ = 0;
    int capacity_ = 0;
    int hash_ = 0;  // 0: not computed yet
    std::unique_ptr<std::u16string> utf16_;
};
