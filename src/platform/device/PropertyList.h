// Values of settings files and of the dictionaries that pass between the platform and the client: texts,
// numbers, dates, bytes, lists and dictionaries. Dictionaries keep the order of their entries, because
// some readers take the first that fits. Files are XML and written atomically.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "platform/base/NSData.h"
#include "platform/loop/NSDate.h"

class PropertyList {
  public:
    using Array = std::vector<PropertyList>;
    using Entry = std::pair<std::string, PropertyList>;
    using Dictionary = std::vector<Entry>;

    /// No value at all.
    PropertyList() = default;
    PropertyList(const char* text) : value_(std::string(text)) {}
    PropertyList(std::string text) : value_(std::move(text)) {}
    PropertyList(bool flag) : value_(flag) {}
    PropertyList(int number) : value_(int64_t(number)) {}
    PropertyList(int64_t number) : value_(number) {}
    PropertyList(double number) : value_(number) {}
    PropertyList(NSDate date) : value_(date) {}
    PropertyList(NSData data) : value_(std::move(data)) {}
    PropertyList(Array list) : value_(std::move(list)) {}
    static PropertyList dictionary(Dictionary entries = {});

    bool isNone() const { return value_.index() == 0; }
    explicit operator bool() const { return !isNone(); }
    bool isText() const { return std::holds_alternative<std::string>(value_); }
    bool isBool() const { return std::holds_alternative<bool>(value_); }
    bool isReal() const { return std::holds_alternative<double>(value_); }
    bool isNumber() const { return std::holds_alternative<int64_t>(value_) || isReal(); }
    bool isDate() const { return std::holds_alternative<NSDate>(value_); }
    bool isData() const { return std::holds_alternative<NSData>(value_); }
    bool isArray() const { return std::holds_alternative<Array>(value_); }
    bool isDictionary() const { return std::holds_alternative<Dictionary>(value_); }

    /// The text, or a number or flag written as one ("1", "0"); empty for anything else.
    std::string text() const;
    /// Numbers, flags and texts that begin with a number; else 0.
    int64_t integer() const;
    double real() const;
    /// A flag, a number other than 0, or the texts "true", "yes" and "1" in any case.
    bool boolean() const;
    std::optional<NSDate> date() const;
    NSData data() const;

    // ---- arrays; anything else is an empty one
    const Array& array() const;
    void append(PropertyList value);  // turns none into an array

    // ---- dictionaries; anything else is an empty one
    const Dictionary& entries() const;
    /// The value of the first entry with this key, else none.
    const PropertyList& operator[](std::string_view key) const;
    bool has(std::string_view key) const;
    /// Replaces the value in its place or adds the entry at the end; turns none into a dictionary.
    void set(std::string_view key, PropertyList value);
    void remove(std::string_view key);

    bool operator==(const PropertyList& other) const;

    // ---- files
    /// None when the bytes are no property list.
    static PropertyList parse(std::string_view xml);
    static PropertyList read(const std::string& path);
    /// None unless the file's root is a dictionary.
    static PropertyList readDictionary(const std::string& path);
    std::string toXml() const;
    /// Writes the whole file or leaves the old one untouched.
    bool write(const std::string& path) const;

  private:
    std::variant<std::monostate, std::string, bool, int64_t, double, NSDate, NSData, Array, Dictionary>
        value_;
};
