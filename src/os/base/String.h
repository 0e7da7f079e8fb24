// The engine's text: UTF-8 bytes that never change after construction, so hash and UTF-16 copy are made
// once. Positions and lengths are bytes unless a function says otherwise; -1 means not found.
#pragma once

#include <memory>
#include <string>

#include "os/base/JRef.h"
#include "os/base/Object.h"
#include "platform/base/NSData.h"

class ByteBuffer;
class ByteStream;

/// The character set that String::getBytes is asked for; both give the same bytes.
enum CharSet { CharSetDefault = 0, CharSetUtf8 = 1 };

class String : public Object {
  public:
    String() = default;
    String(const char* text);
    /// The count bytes at buffer + offset, zero bytes included.
    String(const char* buffer, int offset, int count);
    explicit String(const unsigned short* utf16);
    String(const String& other);
    String(const std::string& text);
    String(const NSData& data);
    ~String() override;

    const char* c_str() const { return text_.c_str(); }
    const char* getJbytes() const { return text_.c_str(); }
    int length() const { return static_cast<int>(text_.size()); }
    /// The text as the platform layer takes it: empty when the bytes are not valid UTF-8. The flag is kept
    /// for callers; nothing needs caching.
    const std::string& GetNSString(bool cache = false) const;
    /// The same bytes, whether they are valid UTF-8 or not.
    const std::string& str() const { return text_; }
    int getJunicharLen();
    int NSLength();
    const unsigned short* getJunichars();

    int hashCode() override;
    bool equals(const Object& other) override;
    int getClass() const override { return ClassIdString; }

    int compareTo(const String& other) const;
    int compareTo(const JRef<String*>& other) const;
    bool equals(const JRef<String*>& other) const;
    bool equals(const char* other) const;
    bool operator==(const char* other) const { return equals(other); }
    bool equalsIgnoreCase(const String& other) const;
    bool equalsIgnoreCase(const JRef<String*>& other) const;
    bool equalsIgnoreCase(const char* other) const;
    bool startsWith(const String& prefix) const;
    bool startsWith(const JRef<String*>& prefix) const;
    bool startsWith(const char* prefix) const;
    bool endsWith(const String& suffix) const;
    bool endsWith(const char* suffix) const;

    int indexOf(int ch, int from = 0) const;
    int indexOf(const String& text, int from = 0) const;
    int indexOf(const JRef<String*>& text, int from = 0) const;
    int indexOf(const char* text, int from = 0) const;
    int lastIndexOf(int ch) const;
    int lastIndexOf(const char* text) const;
    /// The first (not the last) occurrence, ignoring ASCII case.
    int lastIndexOflgnorecase(const String& text) const;
    int lastIndexOflgnorecase(const JRef<String*>& text) const;

    /// From begin up to end; an end of -1 is the length. Impossible ranges give the empty string.
    JRef<String*> substring(int begin, int end = -1) const;
    JRef<String*> substr(int position, int count) const;
    /// Counted in UTF-16 units.
    JRef<String*> subNSStr(int position, int count) const;
    JRef<String*> toLowerCase() const;
    JRef<String*> toUpperCase() const;
    JRef<String*> replace(char from, char to) const;
    /// Without Unicode white space and line ends at both ends; the same object when empty.
    JRef<String*> trim();
    JRef<ByteStream*> toByteStream() const;
    JRef<ByteBuffer*> getBytes(CharSet charSet = CharSetUtf8) const;

    /// The shared empty string.
    static JRef<String*> nullString();

    int parseToInt(int defaultValue) const;
    long parseToLong(long defaultValue) const;
    float parseToFloat(float defaultValue) const;

  private:
    int hash_ = 0;  // 0: not computed yet
    std::string text_;
    mutable signed char validUtf8_ = -1;  // -1: not looked yet
    std::unique_ptr<std::u16string> utf16_;
};

/// A new string object, ready to be stored or returned.
inline JRef<String*> newString(const std::string& text) {
    return new String(text);
}
inline JRef<String*> newString(const char* text) {
    return new String(text);
}
/// Whether there is no text: a missing reference or an empty one.
inline bool isEmpty(const JRef<String*>& text) {
    return !text || text->length() == 0;
}
/// The C text of a reference that may be missing.
inline const char* cText(const JRef<String*>& text) {
    return text ? text->c_str() : "";
}
